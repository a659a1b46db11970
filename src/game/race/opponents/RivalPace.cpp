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

void RivalPace::Begin(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  Ref<AISteeringNode> start = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  _road.Foresee(start, player.Handling()->TopSpeedBase(), engine::Magnitude(player.Handling()->velocity()));
  if (!_road.IsForeseen()) return;

  const auto& rivals = GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc();
  const float before = float(std::ranges::find(rivals, &car, &Ref<DriftCar>::Get) - rivals.begin()),
              others = float(rivals.size() - 1);
  const auto& its = tuning.strength;
  _strength = its.usual + its.chance * (2 * RandomNorv::Value() - 1) + its.perParity * car.AIParityValue;
  _strength -=
      its.lessPerOther * others + its.lessEach * before + its.lessForBeginners * (1 - its.beyondFirst.At(float(player.PI())));
  _strength -= its.lessForHeadStart * _road.TimeTo(car.HeadStartProgress) / _road.TimeToEnd();
  _paceOfPlayer = tuning.player.usual;
  _playerIsAt = _road.TimeTo(player.TrackProgressVal());
  _isAt = _road.TimeTo(car.TrackProgressVal());
  _untilItChanges = tuning.company.attacksFor + RandomNorv::Value() * tuning.company.restsFor;
}

float RivalPace::In(const DriftCar& car, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Begin(car);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  TakeMeasureOfPlayer();
  ChangeItsMind();
  const float way = car.TrackProgressVal(), ahead = _road.TimeTo(way) - _playerIsAt, toGo = _road.TimeToEnd() - _playerIsAt;
  return MakeUp(_strength * LikePlayer() * (1 + hurry) * ForCompany(ahead, toGo), way);
}

void RivalPace::TakeMeasureOfPlayer() {
  const auto& his = tuning.player;
  const DriftCar& player = *GameEngine::PlayerCar();
  const float way = player.TrackProgressVal(), passed = Timers::GameDT();
  const float gained = _road.TimeTo(way) - std::exchange(_playerIsAt, _road.TimeTo(way));
  if (way < his.from || player.TrackProgressP() > his.until || passed <= 0) return;
  _seen += passed;
  const float pace = std::max(gained / passed, his.crash * _paceOfPlayer);
  _paceOfPlayer += (pace - _paceOfPlayer) * passed / (his.seconds + _seen);
}

float RivalPace::LikePlayer() const {
  const float better = _paceOfPlayer / tuning.player.usual - 1;
  return 1 + better * (better > 0 ? tuning.player.followsBetter : tuning.player.followsWorse);
}

void RivalPace::ChangeItsMind() {
  const auto& company = tuning.company;
  if ((_untilItChanges -= Timers::GameDT()) > 0) return;
  _attacks = !_attacks;
  _untilItChanges = (_attacks ? company.attacksFor : company.restsFor) * (1 + company.chance * (2 * RandomNorv::Value() - 1));
}

// s before the player; s that he still has to go
float RivalPace::ForCompany(float ahead, float toGo) const {
  const auto& company = tuning.company;
  const float lacks = (_attacks ? company.inFront : -company.behind) - ahead, near = company.until.At(toGo);
  return 1 + Clamp(lacks * company.perSecond, -company.mostSlower, company.mostFaster) * near - company.lessAtLast * (1 - near);
}

// What walls, traffic and bends took from it, but for the worst of it.
float RivalPace::MakeUp(float pace, float way) {
  const auto& its = tuning.mistakes;
  const float gained = _road.TimeTo(way) - std::exchange(_isAt, _road.TimeTo(way));
  if (way > its.from) _lacks = Clamp(_lacks + pace * Timers::GameDT() - gained, -its.mostGained, its.mostLost);
  return pace * (1 + std::min(_lacks / its.seconds, its.mostFaster));
}

}  // namespace KovraEngine
