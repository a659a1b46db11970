// The tyres hold a car sideways with two forces. The drift force lets it slide while it steers; the passive force ends the slide as
// soon as it drives straight on. Both are: sideways speed × speed × grip × weight of the wheel. The drift force has another factor,
// DriftGripWeight. Forces are for a mass of 1. Drift, steering, stats and speed ratio range from 0 to 1.
#include "core/Timers.h"
#include "game/audio/CarAudio.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- grip of a wheel, in each physics step

// Returns true in every other step of a rival: to save time, its wheels then reapply the forces of the previous step. Wrecks are
// excluded, since they turn too fast for old forces. Tankers are excluded, since their stronger grip would make them sway at high
// speed.
bool DriftHandling::ReusesGrip() const { return !IsPlayer() && !DidCrash() && !isBigVehicle && CurrentFrameOffset % 2 == 0; }

// Applies the forces of the last step to a wheel again. DragCompensation of each wheel already includes the previous wheels, so the
// sum for rivals is higher than the real cost. Their handling is tuned for the additional thrust.
void DriftHandling::ReapplyWheelFriction(int index) {
  _dragCompensationVec += _carForces[index].DragCompensation;
  _carForces[index].ApplyForces(*carRB, AtCenterOfMassHeight(_wheelData[index].ContactPoint));
}

void DriftHandling::ApplyWheelFriction(int index) {
  const WheelGrip wheel = GripOfWheel(index);
  SlowWheelDown(index, wheel.alignment);

  const Vector3 driftForce = DriftForce(index, wheel);
  PushWheel(index, WithoutBrakingPart(driftForce, wheel.alignment));
  AddDriftCost(index, wheel, driftForce);

  if (DidCrash()) _clampedTurnAngle = _knockFrictionLoss = 0;  // a wreck has no driver
  PushWheel(index, WithoutBrakingPart(PassiveForce(wheel), wheel.alignment));
  if (DidCrash()) PushWreck(index, wheel.sidewaysSpeed);

  constexpr float brakingShare = .035f;  // a drift brakes the car a little: this share of its force keeps the braking part
  PushWheel(index, driftForce * brakingShare);
}

DriftHandling::WheelGrip DriftHandling::GripOfWheel(int index) const {
  constexpr float frontWeight = .2f, rearWeight = .4f;
  constexpr float knockLoss = 10;       // a full knock divides the grip by 11
  constexpr float suddenSteerLoss = 6;  // a sudden change by a sixth of full lock costs all stability
  const float steeringChange = std::abs(_clampedTurnAngle - _passiveSteerMatchEased);
  return {.weight = index < rearLeft ? frontWeight : rearWeight,
      .alignment = Dot(VelocityNormal(), _TransformForward),
      .sidewaysSpeed = Dot(_TransformRight, velocity()),
      .knockDivisor = _knockFrictionLoss > 0 ? knockLoss * _knockFrictionLoss + 1 : 1,
      .steerStability = Clamp01(1 - suddenSteerLoss * steeringChange)};
}

// Brakes the car if the driver does, and if it moves backwards.
void DriftHandling::SlowWheelDown(int index, float alignment) {
  // Shares of the velocity that each wheel takes per second. The brakes take 1.3 × .1 of it; one factor of .13 would be rounded
  // differently, and races would no longer run exactly as before.
  constexpr float brakeDrag = 1.3f, brakeDragFactor = .1f;
  constexpr float reverseDrag = .016f;
  if (IsBraking()) {
    const float brakeStrength = Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1);  // fades in the last second of braking
    PushWheel(index, velocity() * (-brakeStrength * brakeDrag * brakeDragFactor));
  }
  if (alignment < 0) PushWheel(index, velocity() * (-reverseDrag * alignment * alignment));
}

// Returns the sideways force that lets the car drift.
Vector3 DriftHandling::DriftForce(int index, const WheelGrip& wheel) const {
  const float grip = DriftGrip(wheel.alignment) / wheel.knockDivisor;
  Vector3 force = _TransformRight * (-wheel.sidewaysSpeed * grip * _rbVelMag * wheel.weight * DriftGripWeight());

  // A car that hardly steers is held by the passive force instead, unless the computer drives it.
  constexpr float smallSteer = .3f, minGripAtSmallSteer = .25f;
  const float steerRatio = std::abs(_clampedTurnAngle) / smallSteer;
  if (!NavigatorHasControl() && steerRatio < 1) force *= Clamp(steerRatio * steerRatio, minGripAtSmallSteer, 1);

  constexpr float minGripAtSuddenSteer = .75f;
  force *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(wheel.steerStability + minGripAtSuddenSteer);

  // Wrecks get a small push along the world's axes instead, wherever they slide. What stops them is PushWreck.
  constexpr float minWreckPush = .1f, maxWreckPush = 1;  // m/s²
  return DidCrash() ? glm::clamp(force, Vector3(minWreckPush), Vector3(maxWreckPush)) : force;
}

// Returns the sideways force that holds the car while it is hardly steered.
Vector3 DriftHandling::PassiveForce(const WheelGrip& wheel) const {
  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  float steerStability = wheel.steerStability;
  if (DidCrash()) {
    constexpr float minWreckGrip = .1f;
    passiveGrip = std::max(passiveGrip, minWreckGrip);
    steerStability = 1;
  }
  const float tolerance = tuning.passiveFrictionTolerance.Evaluate(std::abs(_clampedTurnAngle));
  const float airGrip = _airBourneFrictionState;
  const float acceleration = steerStability * -wheel.sidewaysSpeed * _rbVelMag * passiveGrip * wheel.weight * tolerance * airGrip *
      airGrip / wheel.knockDivisor;
  const Vector3 force = _TransformRight * acceleration;
  return IsPlayer() ? force : force * Clamp01(_car->TimeSinceLastHitByPlayer());  // a rammed rival slides for a second
}

// Removes the braking part of the grip force for the player's car. Tyres push a car at right angles to its heading, which also
// slows it down: a bend would cost a quarter of the speed within half a second. The more the car turns sideways, the less is
// removed.
Vector3 DriftHandling::WithoutBrakingPart(Vector3 grip, float alignment) const {
  if (!IsPlayer() || DidCrash() || alignment < 0) return grip;
  return grip - VelocityNormal() * (Dot(grip, VelocityNormal()) * alignment);
}

// Adds the cost of a wheel's drift force to _dragCompensationVec, the sum for all wheels. RecoverStraightLineSpeed returns some of
// it as thrust.
void DriftHandling::AddDriftCost(int index, const WheelGrip& wheel, Vector3 driftForce) {
  constexpr float cost = 50, costFactor = 1.2f;  // multiplied separately, since races depend on the rounding
  _dragCompensationVec += driftForce * (cost * _airBourneFrictionState * wheel.weight * costFactor * (1 - _driftP));
  _carForces[index].DragCompensation = _dragCompensationVec;
}

// Lets a wreck slide to a halt.
void DriftHandling::PushWreck(int index, float sidewaysSpeed) {
  constexpr float sidewaysGrip = .2f;
  constexpr float drag = .1f;  // share of the velocity that each wheel takes per second
  // Limit at which four wheels stop the whole sideways speed in one step
  const float maxStoppingRate = 1 / (4 * engine::Clock::delta);
  const float stoppingRate = std::min(_rbVelMag * sidewaysGrip, maxStoppingRate);
  PushWheel(index, _TransformRight * (-sidewaysSpeed * stoppingRate));
  PushWheel(index, velocity() * -drag);
}

// Applies a force to a wheel and records it for ReapplyWheelFriction.
void DriftHandling::PushWheel(int index, Vector3 force) {
  const Vector3 point = AtCenterOfMassHeight(_wheelData[index].ContactPoint);
  _carForces[index].AddForce(force * carRB->Mass());
  carRB->AddForceAtPosition(force * carRB->Mass(), point);
}

// Moves a point to the height of the centre of mass. Grip and drive forces at road level would overturn cars in bends.
Vector3 DriftHandling::AtCenterOfMassHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

// ---- changes of the grip

// Moves the smoothed steering towards the real steering: the more wheels touch the ground, the faster. The tyres lose grip while
// the two differ.
void DriftHandling::FollowSteering(float step) {
  constexpr float smallSteer = .1f;
  constexpr float slowEasing = .5f, fastEasing = 20;  // shares of the difference, per second and wheel
  const float easing = std::abs(_clampedTurnAngle) > smallSteer ? slowEasing : fastEasing;
  _passiveSteerMatchEased += (_clampedTurnAngle - _passiveSteerMatchEased) * Clamp01(step * easing);
}

void DriftHandling::RecoverFromKnock(float step) {
  constexpr float recovery = .33f;  // share of the grip that returns per s after a collision
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - recovery * step, 0.f);
}

// Reduces the grip in the air, ever faster, and restores it within half a second after the landing.
void DriftHandling::UpdateAirborneGrip(float delta) {
  constexpr float returnRate = 2;          // per s
  constexpr float fadeAcceleration = .1f;  // in the air, the loss of grip per frame (1/60 s) rises by this much each second
  if (_isTouchingGround) {
    _airBourneFrictionState += returnRate * delta;
    _airBourneFrictionStateRate = 0;
  } else {
    _airBourneFrictionState -= _airBourneFrictionStateRate * Timers::GameDP();
    _airBourneFrictionStateRate += fadeAcceleration * delta;
  }
  _airBourneFrictionState = Clamp01(_airBourneFrictionState);
}

// ---- braking and standing

void DriftHandling::ApplyManualBrakes() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (IsBoosting()) {  // braking forfeits the rest of the boost, but not what the meter has gained since the boost began
    const float gainedLevel = BoostMeter();
    EndBoost({.resetMeter = true});
    RefillBoost(gainedLevel);
  } else if (Ref<KovraAudio::CarAudio> audio = _car->Audio(); audio && IsPlayer()) audio->Brake();
  _manualBrakeBuffer = PARAM_maxBrakeForce;
}

// While the race isn't running, keeps a stationary car from creeping sideways. It may still roll forwards and backwards.
void DriftHandling::PreventCreeping() {
  constexpr float maxSpeed = 1;  // m/s
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::paused || DidCrash()) return;
  if (race->IsCarEngineEnabled() || engine::Magnitude(velocity()) >= maxSpeed) {
    _lastPosition.reset();
    return;
  }

  if (!_lastPosition) _lastPosition = _TransformPosition;
  const Vector3 offset = _TransformPosition - *_lastPosition;
  const Vector3 longitudinalOffset = offset - _TransformRight * Dot(_TransformRight, offset);
  if (longitudinalOffset == offset) return;  // the car hasn't moved sideways
  _TransformPosition = *_lastPosition + longitudinalOffset;
  object->Transform()->SetPosition(_TransformPosition);
}

}  // namespace KovraEngine
