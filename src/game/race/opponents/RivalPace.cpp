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
  _strength *= 1 - _road.TimeTo(car.HeadStartProgress) / _road.TimeToEnd();  // or nobody would catch it
  _paceOfPlayer = tuning.player.atFirst;
  _playerIsAt = _road.TimeTo(player.TrackProgressVal());
  _earned = _road.TimeTo(car.TrackProgressVal()) - _playerIsAt;
  _untilItChanges = tuning.company.inFrontFor;
}

float RivalPace::In(const DriftCar& car, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Begin(car);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  const float gained = WatchPlayer();
  const float lead = _road.TimeTo(car.TrackProgressVal()) - _playerIsAt;
  ChangeItsMind(lead);
  const float pace = _strength * std::max(_paceOfPlayer, tuning.player.least);
  if (gained < putBack) _earned = lead;
  else _earned += pace * Timers::GameDT() - gained;
  return pace * (1 + hurry) * (1 + ForCompany(lead));
}

// The share by which it is faster, so that it comes where it wants to be.
float RivalPace::ForCompany(float lead) const {
  const auto& company = tuning.company;
  if (_playerIsAt < company.start) return company.atStart;
  if (_road.TimeToEnd() - _playerIsAt < company.finish) return company.atFinish;
  const bool isJustBehind = lead <= 0 && lead > -company.outOfSight, isInSight = lead < company.outOfSight;
  return Clamp((WantedLead() - lead) * company.perSecond, isInSight ? -company.mostSlowerInSight : -company.mostSlower,
      isJustBehind ? company.mostFasterBehind : company.mostFaster);
}

// s of the road's clock that he has gained since the last frame
float RivalPace::WatchPlayer() {
  const auto& his = tuning.player;
  const float way = GameEngine::PlayerCar()->TrackProgressVal(), passed = Timers::GameDT();
  const float gained = _road.TimeTo(way) - std::exchange(_playerIsAt, _road.TimeTo(way));
  if (way > his.from && passed > 0)
    _paceOfPlayer += Clamp(gained / passed - _paceOfPlayer, -his.mostOfMoment, his.mostOfMoment) * passed / his.seconds;
  return gained;
}

// An attack lasts until it has been in front for a while, or a boost brings the player past.
void RivalPace::ChangeItsMind(float lead) {
  const auto& company = tuning.company;
  if (_attacks && lead < 0) return;
  const bool isOvertaken = _attacks && GameEngine::PlayerCar()->Handling()->IsBoosting();
  if ((_untilItChanges -= Timers::GameDT()) > 0 && !isOvertaken) return;
  _attacks = !_attacks;
  const float rests = isOvertaken ? company.restsWhenOvertaken : company.restsFor;
  _untilItChanges = (_attacks ? company.inFrontFor : rests) * (1 + company.chance * (2 * RandomNorv::Value() - 1));
}

void RivalPace::GiveUpAttack(float seconds, float lost) {
  _attacks = false;
  _untilItChanges = seconds;
  _earned -= lost;
}

// s before the player
float RivalPace::WantedLead() const {
  const auto& company = tuning.company;
  const float seen = company.most * _earned / (company.half + std::abs(_earned));
  const float near = company.until.At(_road.TimeToEnd() - _playerIsAt);
  return near * (_attacks ? std::max(seen, 0.f) + company.inFront : seen - company.behind) + (1 - near) * _earned;
}

}  // namespace KovraEngine
