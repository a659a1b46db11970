#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Vector3;

namespace KovraEngine {

// Push multiplies accelerations by the car's mass. Drift, stats and speed ratio range from 0 to 1, steering from -1 to 1.

// Applies the forces that drive the car forwards. point: between the rear wheels that touch the ground; weight: 0.5 for each.
void DriftHandling::ApplyWheelTorque(Vector3 point, float weight, float step) {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  if (IsBraking() || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  const bool hasRoadAhead = IsPlayer() || !_car->Navigator() || _car->Navigator()->HasAtleastThreeNodesAhead();
  if (!hasRoadAhead) return SetVelocity(engine::Vector3Zero);  // a rival waits until more road is built

  // The drive is changed first, since all pushes below depend on it.
  Thrust thrust = ThrustAt(point, weight);
  if (_carType == eCarType::Muscle) ApplyMuscleLaunch(thrust, step);
  const bool isBelowTopSpeed = _rbVelMag < TopSpeed();
  constexpr float fullGear = .95f;                // gear speed from which the drive is kept between a minimum and 1
  constexpr float minDrivePerAcceleration = .3f;  // minimum of the drive for a full acceleration stat
  if (isBelowTopSpeed && _gearSpeedRaw > fullGear) thrust.drive = Clamp(thrust.drive, minDrivePerAcceleration * _accel_statP, 1);

  if (isBelowTopSpeed) Push(thrust, thrust.direction * thrust.Reduce(AccelerationPower()));
  PushInTopGear(thrust);
  PushUphill(thrust);
  PushRival(thrust);
  RecoverStraightLineSpeed(thrust, step);
  ApplyBoostForce(thrust.point, thrust.direction, weight, step);
}

DriftHandling::Thrust DriftHandling::ThrustAt(Vector3 point, float weight) const {
  // On slopes, the thrust also points upwards.
  constexpr float uphillLift = 7.5f, maxUphillLift = .5f;
  Thrust thrust{.point = AtCenterOfMassHeight(point), .direction = _TransformForward, .weight = weight};
  const float uphill = _TransformForward.y;
  if (uphill > 0) thrust.direction.y = Clamp(uphillLift * uphill, 0, maxUphillLift);

  // Half of the drive depends on the car's own top speed, the other half on one that is common to all cars.
  constexpr float commonTopSpeed = 75, commonSpeedWeight = .5f;
  const float speedRatio = _currentSpeedRatio, commonSpeedRatio = Clamp01(_rbVelMag / commonTopSpeed);
  thrust.drive = tuning.rbAccelCurve.Evaluate(speedRatio + (commonSpeedRatio - speedRatio) * commonSpeedWeight);
  thrust.gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);

  constexpr float steerLoss = .5f, driftLoss = .75f;
  constexpr float lossSavedByHandling = .9f;  // share of driftLoss that a car with a full handling stat avoids
  const float lost = driftLoss * _driftP;
  const float saved = lossSavedByHandling * _handling_statP * driftLoss * _driftP;  // keep this order: races depend on the rounding
  thrust.factor = (1 - lost + saved) * (1 - steerLoss * std::abs(_clampedTurnAngle));
  return thrust;
}

// acceleration: m/s²
void DriftHandling::Push(const Thrust& thrust, Vector3 acceleration) {
  carRB->AddForceAtPosition(acceleration * carRB->Mass(), thrust.point);
}

// Lets the car exceed its top speed while it hardly drifts.
void DriftHandling::PushInTopGear(Thrust thrust) {
  constexpr float maxDrift = .25f;
  constexpr float extraDrive = .1f;  // added, since hardly any drive is left at the top speed
  constexpr float factorOfRival = .2f;
  const float maxSpeed = TopSpeed() + _topGearLevel * _topGearPower, straightness = 1 - _driftP;
  if (_rbVelMag >= maxSpeed || _driftP >= maxDrift) return;
  thrust.drive += extraDrive;
  const float acceleration = thrust.Reduce((IsPlayer() ? 1 : factorOfRival) * _topGearLevel * _topGearPower);
  Push(thrust, thrust.direction * (acceleration * straightness * straightness));
}

// Helps a rival to catch up: see ApplySpeedModifiers.
void DriftHandling::PushRival(const Thrust& thrust) {
  constexpr float push = 10;  // m/s² for each unit of _aiSpeedBoost
  constexpr float maxSpeedRatio = 1.1f;
  if (_aiSpeedBoost > 0 && _rbVelMag < maxSpeedRatio * TopSpeed())
    Push(thrust, thrust.direction * (_aiSpeedBoost * (1 - _driftP) * push));
}

// ---- hills

// Makes up for some of the speed that a hill costs.
void DriftHandling::PushUphill(const Thrust& thrust) {
  constexpr float factor = 100, extraFactorWhenSlow = 175;  // the push is this multiple of the car's acceleration, times `scale`
  constexpr float scale = .03f;                             // at 1, cars would take off
  constexpr float muscleFactor = 1.25f;
  constexpr Vector3 lift(0, .25f, 0);  // is added to the direction
  const float uphill = _TransformForward.y, slowness = 1 - _currentSpeedRatio;
  if (_numContactWheels != 4 || uphill <= 0 || _rbVelMag >= std::min(TopSpeed(), _straightLineSpeed + 1)) return;
  const float ownScale = scale * (_carType == eCarType::Muscle ? muscleFactor : 1);
  const float acceleration = ownScale * AccelerationPower() * Clamp01(thrust.drive) * thrust.weight * uphill * thrust.gear *
      slowness * (slowness * extraFactorWhenSlow + factor);
  Push(thrust, (thrust.direction + lift) * acceleration);
  StartOnSlope(thrust);
}

// Gives slow cars an additional push on a slope.
void DriftHandling::StartOnSlope(const Thrust& thrust) {
  constexpr float push = 75;            // m/s²
  constexpr float maxSpeedRatio = .4f;  // share of the top speed at which the push has faded to 0
  constexpr float pushPerSlope = 2.5f;  // the push is full where the road rises by 24 degrees, and grows further on steeper roads
  const float steepness = pushPerSlope * _TransformForward.y;
  const float slowness = 1 - Clamp01(_currentSpeedRatio / maxSpeedRatio);
  Push(thrust, thrust.direction * (steepness * slowness * slowness * push * thrust.factor));
}

// ---- start of muscle cars

// Gives muscle cars a faster start, in which the nose lifts.
void DriftHandling::ApplyMuscleLaunch(Thrust& thrust, float step) {
  constexpr float launch = .03f;  // scales the effect: at 1, a car would reach 59 m/s within a second
  constexpr float maxDrift = .25f;
  constexpr float buildUpRate = .33f;  // per s
  const float drift = _driftP;
  _muscleAccelBonusBuffer = drift < maxDrift ? Clamp01(_muscleAccelBonusBuffer + buildUpRate * step) : 0;

  const float startShare = 1 - 2 * _currentSpeedRatio;  // 1 at a standstill, 0 at half the top speed
  if (startShare > 0) thrust.gear += startShare * startShare * (1 - thrust.gear) * launch;

  constexpr float commonTopSpeed = 75;                      // m/s
  constexpr float baseDrive = 8, drivePerAcceleration = 5;  // many times the usual drive, but only the share `launch` is applied
  constexpr float retainedByHandling = .25f;                // share of the loss by a drift that full handling avoids
  const float slowness = 1 - Clamp01(_rbVelMag / commonTopSpeed);
  float straightness = (1 - drift) * (1 - drift);
  straightness += _handling_statP * (1 - straightness) * retainedByHandling;
  const float fullLaunchDrive = drivePerAcceleration * _accel_statP + baseDrive;
  thrust.drive += straightness * slowness * slowness * (fullLaunchDrive - thrust.drive) * launch;
  if (IsPlayer()) LiftNose(thrust.drive);
}

// Presses the nose up and the tail down while a muscle car starts. UpdateNoseLift limits this to the beginning of the race.
void DriftHandling::LiftNose(float drive) {
  constexpr float forcePerDrive = 45, maxForce = 13;  // m/s²
  constexpr float lift = .2f;                         // scales the effect: at 1, the nose would rise by 16 degrees
  constexpr float factorWhenLevel = 1.25f;            // fades on slopes
  constexpr float tailForceRatio = .25f;              // the tail is pressed down with this share of the force
  constexpr float leverArm = 2;                       // m
  const float straightness = 1 - _driftP;
  const float levelness = 1 - Clamp01(2 * std::abs(_TransformForward.y));  // 0 on slopes of 30 degrees or more
  const float fullForce = Clamp(_muscleAccelBonusBuffer * drive * forcePerDrive * straightness * straightness, 0, maxForce);
  const float noseForce = fullForce * lift * levelness * factorWhenLevel * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  const Vector3 lever = _TransformForward * leverArm;
  carRB->AddForceAtPosition(_TransformUp * (mass * noseForce), _TransformPosition + lever);
  carRB->AddForceAtPosition(_TransformUp * (-mass * noseForce * tailForceRatio), _TransformPosition - lever);
}

// ---- regaining speed after a drift

// Returns the speed in m/s that a car doesn't regain after a drift. Good handling reduces this loss.
float DriftHandling::SpeedLostByDrift() const {
  constexpr float usualLoss = 10, lossOfClassic = 15, lossOfMuscle = 12, lossSavedByHandling = 9.5f;
  constexpr float factorOfSport = .25f, factorOfHyper = .6f;
  float loss = usualLoss;
  if (_carType == eCarType::Classic) loss = lossOfClassic;
  else if (_carType == eCarType::Muscle) loss = lossOfMuscle;
  const float handling = _handling_statP, savedShare = handling + handling * (1 - handling);  // rises quickly at first
  loss -= lossSavedByHandling * savedShare;
  if (_carType == eCarType::Sport) return loss * factorOfSport;
  return _carType == eCarType::Hyper ? loss * factorOfHyper : loss;
}

// Accelerates the car after a drift, so that it regains most of the speed that the drift has cost.
void DriftHandling::RecoverStraightLineSpeed(const Thrust& thrust, float step) {
  const float handling = _handling_statP, speedRatio = _currentSpeedRatio, airGrip = _airBourneFrictionState;

  // Sport cars even gain speed by drifting.
  constexpr float sportGain = 2.1f;  // m/s per step of 1/50 s, times drift × (1 - drift), which is at most a quarter
  if (_carType == eCarType::Sport && _straightLineSpeed < TopSpeed())
    _straightLineSpeed += sportGain * handling * Timers::GameFixedDP() * _driftP * (1 - _driftP);

  constexpr float minAlignment = -.25f;  // cosine of the angle between heading and velocity
  const Vector3 velocityDirection = VelocityNormal();
  const bool movesBackwards = Dot(velocityDirection, _TransformForward) <= minAlignment;
  if (movesBackwards) return;

  // The speed that the car still has to regain
  constexpr float maxDeficit = 1.5f;  // m/s; a larger deficit has no additional effect
  const float deficit = Clamp(_straightLineSpeed - SpeedLostByDrift() - _rbVelMag, 0, maxDeficit);

  // The push has the direction of the velocity, turned by up to 9 % towards the nose if the car is slow.
  constexpr float noseShare = .9f, noseShareFactor = .1f;
  const float noseWeight = (1 - speedRatio) * noseShare * noseShareFactor;
  const Vector3 direction = engine::Normalized(velocityDirection + (_TransformForward - velocityDirection) * noseWeight);

  // The less grip the tyres have, the weaker the push.
  const float slipAngle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(velocityDirection), DzMath::Heading(_TransformForward)));
  // 1 up to 22.5 degrees, 0 at 45. Beyond, it is negative: a car that has nearly spun round is braked.
  const float slipFactor = 1 - Clamp01(slipAngle - DzMath::R22) / DzMath::R22;
  const float grip = slipFactor * thrust.weight * airGrip * airGrip;

  const float strength = 2 + .6f * handling;          // m/s² for each m/s of the deficit
  const float returnedShare = .25f + .1f * handling;  // of what the drift has cost, see AddDriftCost
  const float driftCost = engine::Magnitude(_dragCompensationVec);
  const float push = grip * strength * speedRatio * driftCost * returnedShare * deficit * (thrust.gear * thrust.drive);
  const float maxPush = deficit / step;  // makes up for the whole deficit in one step; with more, the speed would oscillate
  carRB->AddForceAtPosition(direction * (carRB->Mass() * std::min(push, maxPush)), thrust.point);
}

}  // namespace KovraEngine
