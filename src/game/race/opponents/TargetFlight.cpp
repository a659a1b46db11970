#include "game/race/opponents/TargetFlight.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr auto flightTuning = TakedownTargetTuning().flight;

// Roads without an end grow as one drives, so it looks ahead anew now and then.
void TargetFlight::Watch(const DriftCar& car, float delta) {
  constexpr float interval = 2, settles = 200, atStart = 0;  // s; m over which the pace comes to what the road asks for; m/s
  _health = car.HealthP();
  const float startled = GameEngine::PlayerCar()->Handling()->IsBoosting() ? 1 : 0, most = delta / flightTuning.startles;
  _startled += engine::Clamp(startled - _startled, -most, most);
  const float lead = car.TrackProgressVal() - GameEngine::PlayerCar()->TrackProgressVal();
  const bool isChased = lead > 0 && lead < flightTuning.chasedFrom && !car.HasBeenHitByPlayer();
  _chased = isChased ? _chased + delta : 0;
  engine::Ref<AISteeringNode> from = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if ((_untilForeseen -= delta) > 0 || !from) return;
  _untilForeseen = interval;
  const float start = from->trackProgressValue - settles;
  while (from->prevNode && from->trackProgressValue > start && from->prevNode->trackProgressValue < from->trackProgressValue)
    from = from->prevNode;
  _road = {};
  _road.Foresee(from, GameEngine::PlayerCar()->Handling()->TopSpeedBase(), atStart);
}

float TargetFlight::Pace() const {
  const float less = flightTuning.lessWhenHurt * (1 - _health) + flightTuning.lessWhenCareless * flightTuning.careless.At(_chased);
  if (LevelGoalCheck::NumTakedowns() == 0) return flightTuning.first - less;
  return flightTuning.pace - less - flightTuning.lessForBeginners * Beginner(GameEngine::PlayerCar()->PI());
}

// In races without an end the clock alone makes a hunt hard.
float TargetFlight::SpeedAt(float way, float tooFar) const {
  const float least = GameEngine::PlayerCar()->Handling()->VelocityMagnitude() - flightTuning.slower;
  if (!_road.IsForeseen() || LevelGoalCheck::RequiredTakedowns() == 0) return least;
  const float waits = flightTuning.perMetre * std::max(tooFar, 0.f);
  const float wanted = _road.SpeedAt(way) * engine::Lerp(Pace(), flightTuning.startled, _startled) - waits;
  return std::min(std::max(wanted, least), flightTuning.fastest);
}

}  // namespace KovraEngine
