#include "game/race/opponents/RivalPace.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverForm.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraEngine {

static constexpr RaceRivalPace tuning;

void RivalPace::Begin(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  Ref<AISteeringNode> start = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  while (start && start->prevNode && start->prevNode->trackProgressValue < start->trackProgressValue) start = start->prevNode;
  _road.Foresee(start, player.Handling()->TopSpeedBase(), engine::Magnitude(player.Handling()->velocity()));
  if (!_road.IsForeseen()) return;
  _playerBegan = _road.TimeTo(player.TrackProgressVal());
  _began = Timers::GameTime();

  const auto& its = tuning.strength;
  const auto& rivals = GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc();
  const float before = float(std::ranges::find(rivals, &car, &Ref<DriftCar>::Get) - rivals.begin());
  const float easier = its.lessForBeginners * Beginner(player.PI());
  _strength = its.perParity * car.AIParityValue - its.less - its.lessEach * before - easier;
  _usual = DriverForm::Usual();
  _isPlayerNew = !DriverForm::IsKnown();
  _quickness = RandomNorv::Value() * tuning.start.most;
}

float RivalPace::In(const DriftCar& car, float hurry) {
  if (!_road.IsForeseen() && GameEngine::Instance()->IsCarEngineEnabled()) Begin(car);  // they may set out at speed
  if (!_road.IsForeseen()) return 0;
  const float lead = _road.TimeTo(car.TrackProgressVal()) - _road.TimeTo(GameEngine::PlayerCar()->TrackProgressVal());
  const float fresh = _quickness * std::max(1 - Raced() / tuning.start.seconds, 0.f);
  const float today = Raced() > tuning.strength.knowsAfter ? OfPlayer() : 0;
  return (std::max(_usual, today) + _strength) * (1 + hurry + fresh - tuning.unseen.slower * tuning.unseen.ahead.At(lead));
}

std::optional<float> RivalPace::FasterAtStart() const {
  return Raced() < tuning.start.seconds ? std::optional(_quickness * tuning.start.faster) : std::nullopt;
}

// Also while it lies wrecked, or he would seem to have driven faster.
float RivalPace::Raced() const { return Timers::GameTime() - _began; }

float RivalPace::OfPlayer() const {
  return _road.IsForeseen() ? (_road.TimeTo(GameEngine::PlayerCar()->TrackProgressVal()) - _playerBegan) / Raced() : 0;
}

}  // namespace KovraEngine
