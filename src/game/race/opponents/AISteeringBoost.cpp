// When AI drivers boost. The limits are tuning values. Speeds and boost levels are shares of the car's maximum; drift is 1 at
// 45 degrees.
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/race/opponents/AIEscort.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

// The comparison stays as it is, since "Value() < probability" would change races.
bool AISteering::Happens(float probability) { return RandomNorv::Value() > 1 - probability; }

// Starts a boost if one of the rules applies. Probabilities are per frame: .05 takes a third of a second on average at 60 frames
// per second, and two thirds at 30. At low frame rates, rivals therefore boost less often.
void AISteering::UseBoost() {
  DriftHandling& handling = *Car()->Handling();
  const bool isWallNear = VelProbeDanger() > .5f;  // a wall is less than 71 m ahead
  if (isWallNear && HasControl() && handling.IsBoosting()) handling.DisengageBoost();
  _timeSinceBoost += Timers::GameDT();
  if (!IsBoostAllowed()) return;

  const bool isRoadClear = VelProbeDanger() < .75f;  // no wall within 50 m
  const bool isRecommended = _nearestNode && _nearestNode->recommendAIBoost;
  const float speed = handling.CurrentSpeedRatio();
  const float drift = handling.DriftP();
  const float boostLevel = handling.BoostMeter();

  // All rules are checked, even after one has applied: each draws random numbers if its other conditions are met, and races depend
  // on their order. Further calls of TriggerBoost don't change a running boost.
  const auto boostIf = [&](bool shouldBoost) {
    if (!shouldBoost) return;
    handling.TriggerBoost();
    _timeSinceBoost = 0;
  };
  boostIf(CanSprint(handling) && Happens(.009f));
  // Slow cars boost to gain speed.
  boostIf(isRoadClear && speed < .7f && drift < .3f && boostLevel > .4f && Happens(.05f));
  // Very slow cars also boost with an almost empty tank, but rarely: after 40 s on average.
  const bool isAlmostEmpty = boostLevel > .15f && boostLevel < .33f;
  boostIf(isRoadClear && speed < .5f && drift < .1f && isAlmostEmpty && Happens(.005f) && Happens(.08f));
  // Where the track recommends a boost, no chance is involved.
  boostIf(isRecommended && drift < .1f && boostLevel > .8f);
}

bool AISteering::IsBoostAllowed() {
  constexpr float minPause = 5;        // s between two boosts of a driver
  constexpr float minProgress = .08f;  // share of the track; prevents boosts in the crowd after the start
  constexpr float maxDrift = .5f;
  const DriftCar& car = *Car();
  const DriftHandling& handling = *car.Handling();
  // Unlike HasControl(), _hasControl is false during a scripted sequence, in which the AI steers but doesn't boost.
  if (!_hasControl || _timeSinceBoost <= minPause || car.TrackProgressP() <= minProgress) return false;
  if (!handling.IsTouchingGround() || handling.DriftP() >= maxDrift) return false;

  const auto allows = [](const auto& logic) { return !logic || logic->CanBoost(); };
  return allows(car.ROLogic) && allows(car.TDLogic) && allows(car.EscortLogic);
}

// Returns true on a long clear road, where the steering target is far away, if the car heads straight along the track.
bool AISteering::CanSprint(const DriftHandling& handling) const {
  // The emptier the tank, the further away the target has to be: 45 m with a full tank, 64 m with half of it.
  constexpr float minDistance = 45;  // m
  const float boostLevel = handling.BoostP();
  const bool isTargetFar = engine::SqrMagnitude(_lerpedTargetPosition - CarPosition()) * boostLevel > minDistance * minDistance;

  // Tracks lead in the direction of +z, which is a yaw of 0. Headings slightly to the left never match, since their yaw is almost
  // 2π. This is intended: it halves the number of sprints.
  constexpr float maxYaw = .29452431f;  // radians (3/32 π, 17 degrees) to the right
  const bool headsAlongTrack = _velocityYaw < maxYaw;
  return isTargetFar && headsAlongTrack && boostLevel > .5f && handling.DriftP() < .3f && !handling.IsBoosting();
}

}  // namespace KovraEngine
