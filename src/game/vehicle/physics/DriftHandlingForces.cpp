#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr GripTuning gripTuning;
static constexpr DriveTuning driveTuning;
static constexpr RecoveryTuning recoveryTuning;

// Moves a point to the height of the centre of mass. Grip and drive forces at road level would overturn cars in bends.
Vector3 DriftHandling::AtCentreOfMassHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

void DriftHandling::AddForceAtPosition(Vector3 force, Vector3 position, int index) {
  _carForces[index].AddForce(force);
  carRB->AddForceAtPosition(force, position);
}

// ---- grip

// Lower and upper limit of the drift grip at the current speed.
DriftHandling::GripRange DriftHandling::GripAtSpeed() const {
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool heavyTraits = IsHeavy() && !(race->Level() && race->Level()->IgnoreClassFrictionTraits);
  const engine::Curve& least = heavyTraits ? tuning.LowSpeedFrictionFloorHeavy
      : IsLight()                          ? tuning.LowSpeedFrictionFloorLight
                                           : tuning.LowSpeedFrictionFloor;
  const float at = Clamp01(_rbVelMag / gripTuning.curveSpeed) * (1 - gripTuning.curveSpeedLostToHandling * _handling_statP);
  return {least.Evaluate(at), tuning.HighSpeedFrictionCeiling.Evaluate(at)};
}

// Grip factor: 1 while driving straight, less the further the car drifts, and rising again when it moves backwards.
float DriftHandling::GripFactorOfDrift(float ahead) const {
  const float from = (1 - Clamp01(_rbVelMag / gripTuning.slowSpeed)) * gripTuning.fadeLaterWhenSlow + gripTuning.fadeFrom;
  const float hold = 1 - Clamp01(_driftP - from) / (1 - from);
  return ahead < 0 ? hold + (1 - hold) * Clamp01(ahead * ahead) : hold;
}

// Grip of a wheel while drifting. steer: 0 to 1; ahead: cosine between heading and velocity, negative when moving backwards.
float DriftHandling::DriftGrip(float steer, float ahead) const {
  const float speed = _rbVelMag, drift = _driftP, pace = _currentSpeedRatio, handling = _handling_statP;
  const float landed = _airBourneFrictionState;
  float own = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) own /= 2;

  const auto [least, most] = GripAtSpeed();
  const float raised = own +
      (1 - Clamp01(drift - gripTuning.raiseLessFrom) / gripTuning.raiseLessOver) * landed * (Clamp(own, least, 1) - own) *
          (gripTuning.raise + gripTuning.raiseWhenSlow * (1 - pace));
  const float lower = _car->driverType == DriftCar::DRIVERTYPE::AI ? gripTuning.lowerForRivals : gripTuning.lower;
  const float lowered = raised +
      (1 - Clamp01(steer - gripTuning.lowerLessFrom)) * (Clamp(raised, 0, most) - raised) *
          (1 - gripTuning.lowerLostToHandling * handling) * lower;
  float grip = landed * landed * lowered + (1 - Clamp01(_gearSpeedRaw / gripTuning.gears)) * gripTuning.lowGearBonus;
  if (speed > gripTuning.fast)
    grip -= grip * gripTuning.fastLoss * Clamp01((speed - gripTuning.fastLossFrom) / gripTuning.fastLossOver);
  grip *= GripFactorOfDrift(ahead);
  return grip -
      (1 - pace) * (IsHeavy() ? gripTuning.slowLossOfHeavyCar : 1) * gripTuning.slowLoss * grip *
      (gripTuning.slowLossPerDrift * drift + gripTuning.slowLossBase);
}

// Weight of the drift grip, which grows with the drift.
float DriftHandling::DriftGripWeight(float steer) const {
  const float drift = _driftP;
  const float steered = Clamp01(gripTuning.fullSteer * steer) * Clamp01(gripTuning.fullSteer * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * steered : drift * drift;
  return sliding * gripTuning.drift + (IsPlayer() ? gripTuning.baseWeight : gripTuning.baseWeightOfRivals) +
      gripTuning.drift4Weight * drift * drift * drift * drift +
      gripTuning.spin * Clamp01(drift - gripTuning.spinFrom) / gripTuning.spinOver;
}

// Tyres push a car at right angles to its heading, which also slows it down: a bend would cost a quarter of the speed within half a
// second. For the player's car, this removes the braking part of the force. The more the car turns sideways, the less is removed.
Vector3 DriftHandling::WithoutBrakingPart(Vector3 grip, float ahead) const {
  if (!IsPlayer() || DidCrash() || ahead < 0) return grip;
  return grip - VelocityNormal() * (Dot(grip, VelocityNormal()) * ahead);
}

// Applies the sideways grip of one wheel, and the drag of braking and reversing.
void DriftHandling::ApplyWheelFriction(int index, bool reusesGrip) {
  const float weight = index < 2 ? .2f : .4f;  // front, rear
  const Vector3 point = AtCentreOfMassHeight(_wheelData[index].ContactPoint), way = velocity();
  CarForces& record = _carForces[index];
  if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());
  if (reusesGrip) {
    _dragCompensationVec += record.DragCompensation;
    record.ApplyForces(*carRB, point);
    return PreventCreeping();
  }
  const float mass = carRB->Mass(), speed = _rbVelMag, landed = _airBourneFrictionState;
  const bool isPlayer = IsPlayer(), isWreck = DidCrash();
  auto push = [&](Vector3 force) { AddForceAtPosition(force * mass, point, index); };
  if (IsBraking()) push(way * (-Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1) * gripTuning.brake * gripTuning.brake2));
  const float ahead = Dot(VelocityNormal(), _TransformForward);
  if (ahead < 0) push(way * (-gripTuning.backwards * ahead * ahead));

  const float sideways = Dot(_TransformRight, way);  // m/s
  const float turn = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float knocked = _knockFrictionLoss > 0 ? gripTuning.knock * _knockFrictionLoss + 1 : 1;
  // Drops when the steering changes suddenly.
  float follows = Clamp01(1 - gripTuning.suddenSteer * std::abs(_clampedTurnAngle - _passiveSteerMatchEased));

  Vector3 low = _TransformRight * (-sideways * (DriftGrip(steer, ahead) / knocked) * speed * weight * DriftGripWeight(steer));
  if (!NavigatorHasControl() && turn < gripTuning.littleSteer)
    low *= Clamp((turn / gripTuning.littleSteer) * (turn / gripTuning.littleSteer), gripTuning.minAtLittleSteer, 1);
  low *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(follows + gripTuning.minAtSuddenSteer);
  if (isWreck) low = glm::clamp(low, Vector3(gripTuning.minWreckGrip), Vector3(gripTuning.maxWreckGrip));
  push(WithoutBrakingPart(low, ahead));
  _dragCompensationVec += low * (gripTuning.cost * landed * weight * gripTuning.cost2 * (1 - _driftP));
  record.DragCompensation = _dragCompensationVec;

  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  if (isWreck) {
    _clampedTurnAngle = 0;
    _knockFrictionLoss = 0;
    passiveGrip = std::max(passiveGrip, gripTuning.wreckHighGrip);
    follows = 1;
  }
  const float tolerance = tuning.passiveFrictionTolerance.Evaluate(std::abs(_clampedTurnAngle));
  Vector3 high = _TransformRight * (follows * -sideways * speed * passiveGrip * weight * tolerance * landed * landed / knocked);
  if (!isPlayer) high *= Clamp01(_car->TimeSinceLastHitByPlayer());
  push(WithoutBrakingPart(high, ahead));
  if (isWreck) {
    const float most = 1 / (4 * engine::Clock::delta);  // limit at which four wheels stop the whole sideways speed in one step
    push(_TransformRight * (-sideways * std::min(speed * gripTuning.wreckSideways, most)));
    push(way * -gripTuning.wreck);
  }
  push(low * gripTuning.onTop);
  PreventCreeping();
}

// Outside the driving states, keeps a stationary car from creeping sideways. It may still roll forwards and backwards.
void DriftHandling::PreventCreeping() {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::paused || DidCrash()) return;
  if (race->IsCarEngineEnabled() || engine::Magnitude(velocity()) >= 1) {
    _lastPosition = engine::Vector3Zero;  // will be set again where the car stops
    return;
  }
  if (_lastPosition == engine::Vector3Zero) _lastPosition = _TransformPosition;
  const Vector3 offset = _TransformPosition - _lastPosition, along = offset - _TransformRight * Dot(_TransformRight, offset);
  if (along == offset) return;
  _TransformPosition = _lastPosition + along;
  object->Transform()->SetPosition(_TransformPosition);
}

// ---- drive

// Applies the forces that drive the car forwards. weight: 0.5 for each rear wheel that touches the ground.
void DriftHandling::ApplyWheelTorque(Vector3 wheelPosition, float weight, float step) {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  if (_manualBrakeBuffer > 0 || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  const bool isPlayer = IsPlayer();
  if (!isPlayer && _car->Navigator() && !_car->Navigator()->HasAtleastThreeNodesAhead()) return SetVelocity(engine::Vector3Zero);

  const float mass = carRB->Mass(), speed = _rbVelMag, drift = _driftP, pace = _currentSpeedRatio;
  const float top = TopSpeed(), uphill = _TransformForward.y;
  const Vector3 point = AtCentreOfMassHeight(wheelPosition);
  Vector3 direction = _TransformForward;
  if (uphill > 0) direction.y = Clamp(driveTuning.uphill * uphill, 0, driveTuning.maxUphill);
  auto push = [&](Vector3 force) { carRB->AddForceAtPosition(force * mass, point); };

  const float commonPace = Clamp01(speed / driveTuning.commonTopSpeed);
  float drive = tuning.rbAccelCurve.Evaluate(pace + (commonPace - pace) * driveTuning.commonPace);
  float gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);
  if (_carType == eCarType::Muscle) ApplyMuscleLaunch(drive, gear, step);
  // Reduced by drifting and steering.
  const float steady =
      ((1 - driveTuning.driftLoss * drift) + driveTuning.lossSpared * _handling_statP * driveTuning.driftLoss * drift) *
      (1 - driveTuning.steerLoss * std::abs(_clampedTurnAngle));
  if (speed < top) {
    if (_gearSpeedRaw > driveTuning.fullGear) drive = Clamp(drive, driveTuning.minPerAcceleration * _accel_statP, 1);
    push(direction * (AccelerationPower() * drive * weight * gear * steady));
  }
  if (speed < top + _topGearLevel * _topGearPower && drift < driveTuning.topGearMaxDrift)
    push(direction *
        ((isPlayer ? 1 : driveTuning.topGearOfRival) * _topGearLevel * _topGearPower * (drive + driveTuning.topGear) * weight *
            gear * steady * (1 - drift) * (1 - drift)));
  if (_numContactWheels == 4 && uphill > 0 && speed < top && speed < _straightLineSpeed + 1) {
    const float slope = driveTuning.climb * (_carType == eCarType::Muscle ? driveTuning.climbOfMuscle : 1);
    push((direction + Vector3(0, driveTuning.climbLift, 0)) *
        (slope * AccelerationPower() * Clamp01(drive) * weight * uphill * gear * (1 - pace) *
            ((1 - pace) * driveTuning.climbWhenSlow + driveTuning.climbBase)));
    const float slow = 1 - Clamp01(pace / driveTuning.hillStartMaxPace);
    push(direction * (driveTuning.hillStart * uphill * slow * slow * driveTuning.hillStart2 * steady));
  }
  if (_aiSpeedBoost > 0 && speed < driveTuning.rivalPushMaxPace * top)
    push(direction * (_aiSpeedBoost * (1 - drift) * driveTuning.rivalPush));
  RecoverStraightLineSpeed(point, weight, gear * drive, step);
  ApplyBoostForce(point, direction, weight, step);
}

// Gives muscle cars a faster start, in which the nose lifts.
void DriftHandling::ApplyMuscleLaunch(float& drive, float& gear, float step) {
  const float drift = _driftP, pace = _currentSpeedRatio, slow = 1 - Clamp01(_rbVelMag / driveTuning.commonTopSpeed);
  _muscleAccelBonusBuffer =
      drift < driveTuning.leapMaxDrift ? Clamp01(_muscleAccelBonusBuffer + driveTuning.leapBuildsUp * step) : 0;
  float straight = (1 - drift) * (1 - drift);
  straight += _handling_statP * (1 - straight) * driveTuning.leapRetainedByHandling;
  if (pace < .5f) gear += (1 - 2 * pace) * (1 - 2 * pace) * (1 - gear) * driveTuning.leap;
  drive +=
      straight * slow * slow * (driveTuning.leapPerAcceleration * _accel_statP + driveTuning.leapBase - drive) * driveTuning.leap;
  if (!IsPlayer()) return;
  const float nose = Clamp(_muscleAccelBonusBuffer * drive * driveTuning.nose * (1 - drift) * (1 - drift), 0, driveTuning.maxNose) *
      driveTuning.lift * (1 - Clamp01(2 * std::abs(_TransformForward.y))) * driveTuning.nose2 * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  carRB->AddForceAtPosition(_TransformUp * (mass * nose), _TransformPosition + _TransformForward * driveTuning.noseArm);
  carRB->AddForceAtPosition(
      _TransformUp * (-mass * nose * driveTuning.tail), _TransformPosition - _TransformForward * driveTuning.noseArm);
}

// Returns most of the speed that a drift has cost.
void DriftHandling::RecoverStraightLineSpeed(Vector3 point, float weight, float drive, float step) {
  const float handling = _handling_statP, drift = _driftP, pace = _currentSpeedRatio, landed = _airBourneFrictionState;
  float lost = (_carType == eCarType::Classic         ? recoveryTuning.lostByClassic
                       : _carType == eCarType::Muscle ? recoveryTuning.lostByMuscle
                                                      : recoveryTuning.lost) -
      recoveryTuning.savedByHandling * (handling + handling * (1 - handling));
  if (_carType == eCarType::Sport) {
    if (_straightLineSpeed < TopSpeed())
      _straightLineSpeed += recoveryTuning.sportGain * handling * Timers::GameFixedDP() * drift * (1 - drift);
    lost *= recoveryTuning.lostBySport;
  } else if (_carType == eCarType::Hyper) lost *= recoveryTuning.lostByHyper;

  const Vector3 way = VelocityNormal();
  if (Dot(way, _TransformForward) <= recoveryTuning.minAlignment) return;
  const float deficit = Clamp(_straightLineSpeed - lost - _rbVelMag, 0, recoveryTuning.most);
  const float slip =
      std::abs(DzMath::getShortestAngleDiff(std::atan2(way.z, way.x), std::atan2(_TransformForward.z, _TransformForward.x)));
  const float excess = Clamp01(slip - DzMath::R22);
  const Vector3 direction =
      engine::Normalized(way + (_TransformForward - way) * ((1 - pace) * recoveryTuning.towardsNose * recoveryTuning.towardsNose2));
  float push = (1 - excess / DzMath::R22) * weight * landed * landed *
      (recoveryTuning.strength + recoveryTuning.strengthPerHandling * handling) * pace * engine::Magnitude(_dragCompensationVec) *
      (recoveryTuning.share + recoveryTuning.sharePerHandling * handling) * deficit * drive;
  push = std::min(push, deficit / step);  // limited to the missing speed, which would otherwise oscillate
  carRB->AddForceAtPosition(direction * (carRB->Mass() * push), point);
}

}  // namespace KovraEngine
