/*
 * Works out how fast a fleeing car drives, from the pace of the road ahead, the progress of the
 * hunt and the car's own state. Watch has to run regularly: it stores health and the time hunted,
 * decides on spurts and renews the road's pace, and SpeedAt then combines these without needing
 * the car. Resistance is shared by all targets, since it depends only on the takedown count and
 * the player's car.
 */
#include "game/race/opponents/TargetFlight.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverForm.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr auto flightTuning = TakedownTargetTuning().flight;

float TargetFlight::Resistance() {
  const int required = LevelGoalCheck::RequiredTakedowns();
  if (required < 2) return 0;
  // With 5 takedowns required and 2 done this is 2 / 4 = .5, provided that untilHardest is no more
  // than 4. A higher untilHardest keeps short hunts from getting to full resistance.
  const float done = float(LevelGoalCheck::NumTakedowns()) / float(std::max(required - 1, flightTuning.untilHardest));
  return std::min(done, 1.f) * (1 - flightTuning.easierForBeginners * Beginner(GameEngine::PlayerCar()->PI()));
}

float TargetFlight::PlayersSkill() { return flightTuning.goodForm.At(DriverForm::Usual()); }
float TargetFlight::Resolve() { return Resistance() * PlayersSkill(); }

void TargetFlight::Watch(const DriftCar& car, bool isNext, float delta) {
  _health = car.HealthP();
  // Wears off as fast as it builds up. It is updated before WatchPlayer, which reads it through
  // Tired().
  _hunted = std::max(_hunted + (isNext ? delta : -delta), 0.f);
  WatchPlayer(car, isNext, delta);
  Foresee(car, delta);
}

void TargetFlight::WatchPlayer(const DriftCar& car, bool isNext, float delta) {
  const auto& tuning = flightTuning.spurt;
  const float lead = car.TrackProgressVal() - GameEngine::PlayerCar()->TrackProgressVal();
  _near = lead > 0 && lead < tuning.from && !car.HasBeenHitByPlayer() ? _near + delta : 0;
  _spurts -= delta;
  _untilRested -= delta;
  const int takedowns = LevelGoalCheck::NumTakedowns();
  // The count is only exchanged while the car is the next, so one that becomes the next after a
  // takedown still notices it, once.
  const bool sawOneGo = isNext && std::exchange(_takedowns, takedowns) != takedowns && !car.Handling()->isBigVehicle;
  const float flees = sawOneGo ? tuning.asOneGoes * Resistance() : 0;
  _beginsSpurt = flees > 0 || (_near > tuning.late && _untilRested <= 0 && Tired() < 1 && LevelGoalCheck::RequiredTakedowns() > 0);
  if (!_beginsSpurt) return;
  _spurts = std::max(flees, tuning.seconds);
  // The rest starts after the spurt and shrinks with the resistance: at 1, a new spurt may follow
  // at once. Fleeing after a takedown doesn't wait for it.
  _untilRested = _spurts + (car.takedownEvasionTimer > 0 ? tuning.rests : tuning.restsLater) * (1 - Resistance());
}

// Roads without an end grow as one drives, so it looks ahead anew now and then.
void TargetFlight::Foresee(const DriftCar& car, float delta) {
  constexpr float interval = 2, settles = 200, atStart = 0;  // s; m over which the pace comes to what the road asks for; m/s
  engine::Ref<AISteeringNode> from = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if ((_untilForeseen -= delta) > 0 || !from) return;
  _untilForeseen = interval;
  const float start = from->trackProgressValue - settles;
  // Goes back about 200 m, as the pace is worked out from a standstill and must have settled by
  // the time it reaches the car. Progress has to fall with each step, which ends the loop at the
  // start line of a closed track.
  while (from->prevNode && from->trackProgressValue > start && from->prevNode->trackProgressValue < from->trackProgressValue)
    from = from->prevNode;
  _road = {};
  _road.Foresee(from, GameEngine::PlayerCar()->Handling()->TopSpeedBase(), atStart);
}

float TargetFlight::Tired() const { return flightTuning.tires.At(_hunted); }
float TargetFlight::Pace() const {
  return engine::Lerp(flightTuning.first, flightTuning.last, Resistance()) -
      flightTuning.lessForBeginners * Beginner(GameEngine::PlayerCar()->PI()) - flightTuning.lessWhenHurt * (1 - _health) -
      flightTuning.lessWhenTired * Tired();
}

// In races without an end the clock alone makes a hunt hard.
float TargetFlight::SpeedAt(float way, float tooFar) const {
  const float least = GameEngine::PlayerCar()->Handling()->VelocityMagnitude() - flightTuning.slower;
  if (!_road.IsForeseen() || LevelGoalCheck::RequiredTakedowns() == 0) return least;
  const float waits = flightTuning.perMetre * std::max(tooFar, 0.f), spurt = Spurts() ? flightTuning.spurt.faster : 0;
  // The player's speed less a margin is the lower bound, but the cap is applied last and wins over
  // it. Say the road allows 50 m/s at a pace of .9 and the bound is 55: the 45 is raised to 55,
  // then cut to the cap if that is lower. A spurt raises the cap, too.
  return std::min(std::max(_road.SpeedAt(way) * Pace() - waits + spurt, least),
      flightTuning.fastest + flightTuning.fasterForLife * Resolve() + spurt);
}

}  // namespace KovraEngine
