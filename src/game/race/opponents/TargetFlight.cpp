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
void TargetFlight::Watch(const DriftCar& car, bool isHunted, float delta) {
  constexpr float interval = 2, settles = 200, atStart = 0;  // s; m over which the pace comes to what the road asks for; m/s
  if (isHunted) _hunted += delta;
  _health = car.HealthP();
  const float startled = GameEngine::PlayerCar()->Handling()->IsBoosting() ? 1 : 0, most = delta / flightTuning.startles;
  _startled += engine::Clamp(startled - _startled, -most, most);
  engine::Ref<AISteeringNode> from = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if ((_untilForeseen -= delta) > 0 || !from) return;
  _untilForeseen = interval;
  const float start = from->trackProgressValue - settles;
  while (from->prevNode && from->trackProgressValue > start && from->prevNode->trackProgressValue < from->trackProgressValue)
    from = from->prevNode;
  _road = {};
  _road.Foresee(from, GameEngine::PlayerCar()->Handling()->TopSpeedBase(), atStart);
}

// Without an end the clock alone makes a hunt hard.
float TargetFlight::Freshness() const {
  const int targets = LevelGoalCheck::RequiredTakedowns();
  if (targets == 0) return 0;
  const float lasts = std::min(flightTuning.fresh, flightTuning.freshTogether / float(targets));
  return 1 - engine::Clamp01((_hunted - lasts) / flightTuning.tires);
}

float TargetFlight::PaceOfFresh() const {
  const float hurt = flightTuning.lessWhenHurt * (1 - _health);
  if (LevelGoalCheck::NumTakedowns() == 0) return flightTuning.first - hurt;
  return flightTuning.pace - hurt - flightTuning.lessForBeginners * Beginner(GameEngine::PlayerCar()->PI());
}

float TargetFlight::SpeedAt(float way, float lead) const {
  const float players = GameEngine::PlayerCar()->Handling()->VelocityMagnitude(), tired = players - flightTuning.slower;
  if (!_road.IsForeseen()) return tired;
  const float pace = engine::Lerp(PaceOfFresh(), flightTuning.startled, _startled);
  const float away = engine::Clamp(lead - flightTuning.keeps, 0, flightTuning.longest);
  const float fresh = _road.SpeedAt(way) * pace - flightTuning.perMetre * away;
  return std::min(engine::Lerp(tired, std::max(fresh, tired), Freshness()), flightTuning.fastest);
}

}  // namespace KovraEngine
