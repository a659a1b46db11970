#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/opponents/AIEscort.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverTuning.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr DriverBoostTuning boostTuning;

// The comparison stays as it is, since "Value() < probability" would change races.
bool AISteering::Happens(float probability) { return RandomNorv::Value() > 1 - probability; }

// Starts a boost if one of the rules applies. All rules are checked, even after one has applied: each draws a random number, and
// races depend on their order. Further calls of TriggerBoost don't change a running boost.
void AISteering::UseBoost() {
  DriftHandling& handling = *Car()->Handling();
  const bool isInDanger = VelProbeDanger() > boostTuning.maxDangerWhileBoosting;
  if (isInDanger && HasControl() && handling.IsBoosting()) handling.DisengageBoost();

  _timeSinceBoost += Timers::GameDT();
  if (!IsBoostAllowed()) return;
  const float boostLevel = handling.BoostMeter();  // before the first rule, since boosting empties the tank
  const auto boostIf = [&](bool shouldBoost) {
    if (!shouldBoost) return;
    handling.TriggerBoost();
    _timeSinceBoost = 0;
  };
  boostIf(ShouldSprint(handling));
  boostIf(ShouldBoostWhenSlow(handling, boostLevel));
  boostIf(ShouldBoostWhenCrawling(handling, boostLevel));
  boostIf(IsBoostRecommended(handling, boostLevel));
}

bool AISteering::IsBoostAllowed() {
  const DriftCar& car = *Car();
  const DriftHandling& handling = *car.Handling();
  const auto allows = [](const auto& logic) { return !logic || logic->CanBoost(); };
  // Unlike HasControl(), _hasControl is false during a scripted sequence, in which the AI steers but doesn't boost.
  return _hasControl && _timeSinceBoost > boostTuning.minPause && car.TrackProgressP() > boostTuning.minProgress &&
      handling.IsTouchingGround() && handling.DriftP() < boostTuning.maxDrift && allows(car.ROLogic) && allows(car.TDLogic) &&
      allows(car.EscortLogic);
}

// Returns true if the car should boost on a long clear road.
bool AISteering::ShouldSprint(const DriftHandling& handling) const {
  const float boostLevel = handling.BoostP();
  const float squaredDistance = engine::SqrMagnitude(_lerpedTargetPosition - CarPosition());
  return squaredDistance * boostLevel > boostTuning.sprintMinSquaredDistance && _velocityYaw < boostTuning.sprintMaxYaw &&
      boostLevel > boostTuning.sprintMinBoostLevel && !handling.IsBoosting() && handling.DriftP() < boostTuning.sprintMaxDrift &&
      Happens(boostTuning.sprintProbability);
}

// Returns true if the car should boost to gain speed.
bool AISteering::ShouldBoostWhenSlow(const DriftHandling& handling, float boostLevel) const {
  return VelProbeDanger() < boostTuning.slowMaxDanger && handling.CurrentSpeedRatio() < boostTuning.slowMaxSpeed &&
      handling.DriftP() < boostTuning.slowMaxDrift && boostLevel > boostTuning.slowMinBoostLevel &&
      Happens(boostTuning.slowProbability);
}

// Returns true if a slow car should boost although its boost tank is almost empty.
bool AISteering::ShouldBoostWhenCrawling(const DriftHandling& handling, float boostLevel) const {
  return VelProbeDanger() < boostTuning.crawlMaxDanger && handling.CurrentSpeedRatio() < boostTuning.crawlMaxSpeed &&
      handling.DriftP() < boostTuning.crawlMaxDrift && boostLevel > boostTuning.crawlMinBoostLevel &&
      boostLevel < boostTuning.crawlMaxBoostLevel && Happens(boostTuning.crawlProbability) &&
      Happens(boostTuning.crawlSecondProbability);
}

// Returns true if the car should boost because the track recommends it here.
bool AISteering::IsBoostRecommended(const DriftHandling& handling, float boostLevel) const {
  return _nearestNode && _nearestNode->recommendAIBoost && handling.DriftP() < boostTuning.recommendedMaxDrift &&
      boostLevel > boostTuning.recommendedMinBoostLevel;
}

}  // namespace KovraEngine
