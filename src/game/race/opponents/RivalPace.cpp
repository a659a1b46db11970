#include "game/race/opponents/RivalPace.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref;

namespace KovraEngine {

static constexpr RaceRivalPace tuning;

void RivalPace::Plan(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  Ref<AISteeringNode> start = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  _road.Foresee(start, player.Handling()->TopSpeedBase(), engine::Magnitude(player.Handling()->velocity()));
  if (!_road.IsForeseen()) return;

  const auto& rivals = GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc();
  const float before = float(std::ranges::find(rivals, &car, &Ref<DriftCar>::Get) - rivals.begin()),
              others = float(rivals.size() - 1);
  const auto& plan = tuning.plan;
  float last = plan.last + plan.perParity * car.AIParityValue + plan.chance * (RandomNorv::Value() - .5f);
  last -= plan.perOther * others + plan.lastEach * before + plan.beginners * (1 - plan.beyondFirst.At(float(player.PI())));
  if (const float headStart = _road.TimeTo(car.HeadStartProgress); headStart > plan.comesInSight)
    _plannedLead = engine::Curve::Lines({{0, headStart}, {plan.headStartLasts, plan.comesInSight}, {1, last}});
  else _plannedLead = engine::Curve::Lines({{0, plan.first - plan.firstEach * before}, {1, last}});
  _mood = RandomNorv::Value() * DzMath::R360;
  _paceOfPlayer = tuning.watching.usual;
  _playerIsAt = _road.TimeTo(player.TrackProgressVal());
  _isDueAt = _road.TimeTo(car.TrackProgressVal());
}

void RivalPace::WatchPlayer() {
  const auto& watching = tuning.watching;
  const float way = GameEngine::PlayerCar()->TrackProgressVal(), passed = Timers::GameDT();
  const float gained = _road.TimeTo(way) - std::exchange(_playerIsAt, _road.TimeTo(way));
  if (way < watching.from || passed <= 0) return;
  _watched += passed;
  const float pace = std::max(gained / passed, watching.crash * _paceOfPlayer);
  _paceOfPlayer += (pace - _paceOfPlayer) * passed / (watching.seconds + _watched);
}

float RivalPace::In(const DriftCar& car, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Plan(car);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  WatchPlayer();
  const auto& company = tuning.company;
  const DriftCar& player = *GameEngine::PlayerCar();
  const float progress = player.TrackProgressP(), lead = car.TrackProgressVal() - player.TrackProgressVal();
  const float waits = company.waits * company.outOfSight.At(lead) * (1 - company.finish.At(progress));
  const float own = OwnPace(progress, company.mostSlower + waits) + hurry, isAt = _road.TimeTo(car.TrackProgressVal());
  FallDue(car, progress, isAt, own);

  const float lacks = _playerIsAt + ShownLead(car, _isDueAt - _playerIsAt, progress) - isAt;
  const auto within = [lacks](float seconds, float most) { return std::min(std::abs(lacks) / seconds, most); };
  if (lacks > 0) return own * (1 + within(company.catchesUp, company.mostFaster));
  return own * (1 - std::max(within(company.fallsBack, company.mostSlower), within(company.catchesUp, waits)));
}

// The player's, but for a share of what he does better than usual, and for what it means to win or lose on him.
float RivalPace::OwnPace(float progress, float mostSlower) const {
  constexpr float step = .01f;  // share of the track
  const float wins = (_plannedLead.Evaluate(progress + step) - _plannedLead.Evaluate(progress)) / step / _road.TimeToEnd();
  const auto& watching = tuning.watching;
  const float better = std::max(_paceOfPlayer - watching.usual, 0.f);
  const float follows = std::max(_paceOfPlayer - better * (1 - watching.followsBetter), watching.least);
  return follows * (1 + std::max(wins, -mostSlower));
}

void RivalPace::FallDue(const DriftCar& car, float progress, float isAt, float pace) {
  const bool hasHeadStart = car.HeadStartProgress > 0 && progress < tuning.plan.headStartLasts, isInCrowd = _watched == 0;
  if (isInCrowd) _isDueAt = isAt;
  else if (hasHeadStart) _isDueAt = _playerIsAt + _plannedLead.Evaluate(progress);
  else _isDueAt += pace * Timers::GameDT();
  const float mostLead = std::max(_plannedLead.Evaluate(progress), 0.f) + tuning.mostLead;
  if (progress < tuning.company.finish.from) _isDueAt = std::min(_isDueAt, _playerIsAt + mostLead);
  if (_isDueAt - isAt > tuning.ownMistakes) _isDueAt -= tuning.forgets * Timers::GameDT();
}

// s before the player that it shows itself, if it is due so many before him.
float RivalPace::ShownLead(const DriftCar& car, float due, float progress) const {
  constexpr float slow = 40;  // m/s
  const auto& company = tuning.company;
  const float mirror = company.mirror / std::max(car.Handling()->VelocityMagnitude(), slow);
  const float inSight = std::max(_plannedLead.Evaluate(progress), 0.f) + company.inSight;
  if (due < -mirror) due = -mirror + company.furtherBack * (due + mirror);
  if (due > inSight) due = inSight + std::min(company.furtherOn * (due - inSight), company.furthest);
  const float duel = std::sin(_watched / company.duelEach * DzMath::R360 + _mood) * company.duel;
  return due + duel * (1 - company.finish.At(progress));
}

}  // namespace KovraEngine
