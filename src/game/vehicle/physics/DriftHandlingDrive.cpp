// The thrust of the engine. Stats, drift and speed ratio range from 0 to 1, steering from -1 to 1.
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Vector3;

namespace KovraEngine {

static constexpr float commonTopSpeed = 75;  // m/s; the thrust of every car partly depends on this speed, not on its own top speed

// ---- drive

// Applies the thrust at a point between the rear wheels that touch the ground.
void DriftHandling::ApplyDriveForces(float step) {
  constexpr float weightOfWheel = .5f;
  const KovraEngine::WheelData &left = _wheelData[rearLeft], &right = _wheelData[rearRight];
  if (left.HasContact && right.HasContact) ApplyThrust((left.ContactPoint + right.ContactPoint) / 2.f, 2 * weightOfWheel, step);
  else if (left.HasContact) ApplyThrust(left.ContactPoint, weightOfWheel, step);
  else if (right.HasContact) ApplyThrust(right.ContactPoint, weightOfWheel, step);
}

void DriftHandling::ApplyThrust(Vector3 point, float weight, float step) {
  if (IsBraking() || IsWaitingForStart() || DidCrash()) return;
  const bool hasRoadAhead = IsPlayer() || !_car->Navigator() || _car->Navigator()->HasAtleastThreeNodesAhead();
  if (!hasRoadAhead) return SetVelocity(engine::Vector3Zero);  // a rival waits until more road is built

  Thrust thrust = ThrustAt(point, weight);
  if (_carType == eCarType::Muscle) {
    IncreaseMuscleThrust(thrust);
    if (IsPlayer()) LiftNose(thrust.drive, step);
  }

  const bool isBelowTopSpeed = _rbVelMag < TopSpeed();
  constexpr float fullGear = .95f;  // gear speed from which the drive has a minimum, so that the car still accelerates
  constexpr float minDrivePerAcceleration = .3f;  // this minimum for a full acceleration stat
  if (isBelowTopSpeed && _gearSpeedRaw > fullGear) thrust.drive = Clamp(thrust.drive, minDrivePerAcceleration * _accel_statP, 1);

  if (isBelowTopSpeed) Push(thrust, thrust.direction * thrust.AccelerationFrom(AccelerationPower()));
  PushInTopGear(thrust);
  PushUphill(thrust);
  PushRival(thrust);
  RecoverStraightLineSpeed(thrust, step);
  ApplyBoostForce(thrust.point, thrust.direction, weight, step);
}

DriftHandling::Thrust DriftHandling::ThrustAt(Vector3 point, float weight) const {
  Thrust thrust{.point = AtCenterOfMassHeight(point), .direction = _TransformForward, .weight = weight};

  // On slopes, the thrust points further upwards than the car.
  constexpr float uphillLift = 7.5f, maxUphillLift = .5f;
  const float uphill = _TransformForward.y;
  if (uphill > 0) thrust.direction.y = Clamp(uphillLift * uphill, 0, maxUphillLift);

  // Half of the drive depends on the car's own top speed, the other half on the common one.
  constexpr float commonSpeedWeight = .5f;
  const float speedRatio = _currentSpeedRatio;
  const float commonSpeedRatio = Clamp01(_rbVelMag / commonTopSpeed);
  thrust.drive = tuning.rbAccelCurve.Evaluate(speedRatio + (commonSpeedRatio - speedRatio) * commonSpeedWeight);
  thrust.gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);

  constexpr float steerLoss = .5f, driftLoss = .75f;
  constexpr float lossSavedByHandling = .9f;  // share of driftLoss that a car with a full handling stat avoids
  const float lost = driftLoss * _driftP;
  const float saved = lossSavedByHandling * _handling_statP * driftLoss * _driftP;  // keep this order: races depend on the rounding
  thrust.factor = (1 - lost + saved) * (1 - steerLoss * std::abs(_clampedTurnAngle));
  return thrust;
}

// Accelerates the car without regard to its mass. acceleration: m/s²
void DriftHandling::Push(const Thrust& thrust, Vector3 acceleration) {
  carRB->AddForceAtPosition(acceleration * carRB->Mass(), thrust.point);
}

// Lets the car exceed its top speed while it hardly drifts.
void DriftHandling::PushInTopGear(Thrust thrust) {
  constexpr float maxDrift = .25f;
  constexpr float extraDrive = .1f;  // added, since hardly any drive is left at the top speed
  constexpr float factorOfRival = .2f;
  const float maxSpeed = TopSpeed() + _topGearLevel * _topGearPower;
  if (_rbVelMag >= maxSpeed || _driftP >= maxDrift) return;

  thrust.drive += extraDrive;
  const float acceleration = thrust.AccelerationFrom((IsPlayer() ? 1 : factorOfRival) * _topGearLevel * _topGearPower);
  const float straightness = 1 - _driftP;
  Push(thrust, thrust.direction * (acceleration * straightness * straightness));
}

// Helps a rival to catch up: see ApplySpeedModifiers.
void DriftHandling::PushRival(const Thrust& thrust) {
  constexpr float push = 10;  // m/s² for each unit of _aiSpeedBoost
  constexpr float maxSpeedRatio = 1.1f;
  if (_aiSpeedBoost <= 0 || _rbVelMag >= maxSpeedRatio * TopSpeed()) return;
  Push(thrust, thrust.direction * (_aiSpeedBoost * (1 - _driftP) * push));
}

// ---- hills

// Makes up for some of the speed that a hill costs.
void DriftHandling::PushUphill(const Thrust& thrust) {
  const float uphill = _TransformForward.y;                             // sine of the slope
  const float maxSpeed = std::min(TopSpeed(), _straightLineSpeed + 1);  // limits the speed to about that before the hill
  if (_numContactWheels != 4 || uphill <= 0 || _rbVelMag >= maxSpeed) return;

  // The push is a multiple of the car's own acceleration. All multiples are reduced by `scale`; at 1, cars would take off.
  constexpr float multipleAtTopSpeed = 100, extraMultipleWhenSlow = 175;
  constexpr float scale = .03f, muscleFactor = 1.25f;
  constexpr Vector3 lift(0, .25f, 0);             // is added to the direction
  const float slowness = 1 - _currentSpeedRatio;  // 1 at a standstill, 0 at the top speed
  const float multiple = slowness * extraMultipleWhenSlow + multipleAtTopSpeed;
  const float ownScale = scale * (_carType == eCarType::Muscle ? muscleFactor : 1);
  const float acceleration =
      ownScale * AccelerationPower() * Clamp01(thrust.drive) * thrust.weight * uphill * thrust.gear * slowness * multiple;
  Push(thrust, (thrust.direction + lift) * acceleration);
  StartOnSlope(thrust);
}

// Gives slow cars an additional push on a slope. Called only under the conditions of PushUphill.
void DriftHandling::StartOnSlope(const Thrust& thrust) {
  constexpr float push = 75;            // m/s²
  constexpr float maxSpeedRatio = .4f;  // share of the top speed at which the push has faded to 0
  constexpr float pushPerSlope = 2.5f;  // the push is full where the road rises by 24 degrees, and grows further on steeper roads
  const float steepness = pushPerSlope * _TransformForward.y;
  const float slowness = 1 - Clamp01(_currentSpeedRatio / maxSpeedRatio);
  Push(thrust, thrust.direction * (steepness * slowness * slowness * push * thrust.factor));
}

// ---- start of muscle cars

// Gives muscle cars a faster start. The values below are many times the usual values, but only the share `launch` of them is
// applied.
void DriftHandling::IncreaseMuscleThrust(Thrust& thrust) const {
  constexpr float launch = .03f;                        // at 1, a car would reach 59 m/s within a second
  const float startShare = 1 - 2 * _currentSpeedRatio;  // 1 at a standstill, 0 at half the top speed
  if (startShare > 0) thrust.gear += startShare * startShare * (1 - thrust.gear) * launch;

  constexpr float baseDrive = 8, drivePerAcceleration = 5;
  constexpr float retainedByHandling = .25f;  // share of the loss by a drift that full handling avoids
  const float launchDrive = drivePerAcceleration * _accel_statP + baseDrive;
  const float slowness = 1 - Clamp01(_rbVelMag / commonTopSpeed);
  float straightness = (1 - _driftP) * (1 - _driftP);
  straightness += _handling_statP * (1 - straightness) * retainedByHandling;
  thrust.drive += straightness * slowness * slowness * (launchDrive - thrust.drive) * launch;
}

// Presses the nose up and the tail down while a muscle car starts. UpdateNoseLift limits this to the beginning of the race.
void DriftHandling::LiftNose(float drive, float step) {
  constexpr float maxDrift = .25f;
  constexpr float buildUpRate = .33f;  // per s
  _muscleAccelBonusBuffer = _driftP < maxDrift ? Clamp01(_muscleAccelBonusBuffer + buildUpRate * step) : 0;

  constexpr float forcePerDrive = 45, maxForce = 13;  // m/s²
  const float straightness = 1 - _driftP;
  const float fullForce = Clamp(_muscleAccelBonusBuffer * drive * forcePerDrive * straightness * straightness, 0, maxForce);

  constexpr float scale = .2f;  // at 1, the nose would rise by 16 degrees
  constexpr float factorOnLevelRoad = 1.25f;
  const float levelness = 1 - Clamp01(2 * std::abs(_TransformForward.y));  // 0 on slopes of 30 degrees or more
  const float noseForce = fullForce * scale * levelness * factorOnLevelRoad * Clamp01(_tiltBuffer);

  constexpr float tailForceRatio = .25f;  // the tail is pressed down with this share of the force
  constexpr float leverArm = 2;           // m
  const float mass = carRB->Mass();
  const Vector3 lever = _TransformForward * leverArm;
  carRB->AddForceAtPosition(_TransformUp * (mass * noseForce), _TransformPosition + lever);
  carRB->AddForceAtPosition(_TransformUp * (-mass * noseForce * tailForceRatio), _TransformPosition - lever);
}

// Muscle cars lift their nose only at the beginning of a race, and not after a sequence in which the computer drives. _tiltBuffer
// starts at 3, so the lift has its full strength for 8 s, and fades within 4 s.
void DriftHandling::UpdateNoseLift(float delta) {
  constexpr float fadeRate = .25f;  // per s
  _tiltBuffer = GameEngine::Instance()->CurrentScriptedSequenceHasAIControl() ? 0 : _tiltBuffer - fadeRate * delta;
}

}  // namespace KovraEngine
