#include "game/race/opponents/RivalPace.h"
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
static constexpr float putBack = -1;  // s that the player gains when a second chance puts all cars back

// s
static float MostEarned() {
  const auto& its = tuning.strength;
  return engine::Lerp(its.mostEarned, its.mostForBeginners, Beginner(GameEngine::PlayerCar()->PI()));
}

void RivalPace::Begin(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  Ref<AISteeringNode> start = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  _road.Foresee(start, player.Handling()->TopSpeedBase(), engine::Magnitude(player.Handling()->velocity()));
  if (!_road.IsForeseen()) return;

  const auto& rivals = GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc();
  const float before = float(std::ranges::find(rivals, &car, &Ref<DriftCar>::Get) - rivals.begin());
  const auto& its = tuning.strength;
  _strength = its.usual + its.perParity * car.AIParityValue;
  _strength -= its.lessEach * before + its.lessForBeginners * Beginner(player.PI());
  _playerIsAt = _road.TimeTo(player.TrackProgressVal());
  _earned = std::min(its.atFirst, MostEarned());
  _untilItChanges = tuning.company.inFrontFor;
}

float RivalPace::In(const DriftCar& car, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Begin(car);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  const float playerWas = std::exchange(_playerIsAt, _road.TimeTo(GameEngine::PlayerCar()->TrackProgressVal()));
  const float gained = _playerIsAt - playerWas, lead = _road.TimeTo(car.TrackProgressVal()) - _playerIsAt;
  const auto& its = tuning.strength;
  const float earns = (1 - its.suits) * (_strength * Timers::GameDT() - gained);
  _earned = gained < putBack ? lead : std::min(_earned + earns, MostEarned());
  _raced += Timers::GameDT();
  const float pace = _strength + its.suits * (_playerIsAt - _strength * _raced) / (_raced + its.doubts);
  ChangeItsMind(lead);
  _lacks = WantedLead() - lead;
  return pace * (1 + hurry) * (1 + ForCompany(lead));
}

// 1 on the way, 0 on the last stretch
float RivalPace::OnTheWay() const { return tuning.company.until.At(_road.TimeToEnd() - _playerIsAt); }

// The share by which it is faster, so that it comes where it wants to be. On the last stretch nobody holds back.
float RivalPace::ForCompany(float lead) const {
  const auto& company = tuning.company;
  if (_playerIsAt < company.start) return company.atStart;
  const bool isJustBehind = lead <= 0 && lead > -company.outOfSight, isInSight = lead < company.outOfSight;
  const float slower = OnTheWay() * (isInSight ? company.mostSlowerInSight : company.mostSlower);
  return Clamp(_lacks * company.perSecond, -slower, isJustBehind ? company.mostFasterBehind : company.mostFaster);
}

// An attack lasts until it has been in front for a while, or a boost brings the player past.
void RivalPace::ChangeItsMind(float lead) {
  const auto& company = tuning.company;
  if (_attacks && lead < 0) return;
  const bool isOvertaken = _attacks && GameEngine::PlayerCar()->Handling()->IsBoosting();
  if ((_untilItChanges -= Timers::GameDT()) > 0 && !isOvertaken) return;
  _attacks = !_attacks;
  _untilItChanges = (_attacks ? company.inFrontFor : company.restsFor) * (1 + company.chance * (2 * RandomNorv::Value() - 1));
}

bool RivalPace::Attacks() const { return _attacks && _lacks > tuning.attack.worth; }

void RivalPace::GiveUpAttack(float seconds, float lost) {
  _attacks = false;
  _untilItChanges = seconds;
  _earned -= lost;
}

// s before the player
float RivalPace::WantedLead() const {
  const auto& company = tuning.company;
  const float seen = company.most * _earned / (company.half + std::abs(_earned));
  const float onTheWay = _attacks ? std::max(seen, 0.f) + company.attacking : seen + company.resting;
  return engine::Lerp(company.atFinish * seen, onTheWay, OnTheWay());
}

}  // namespace KovraEngine
