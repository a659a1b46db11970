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

// Grip and drive act at the height of the centre of mass: at road level they would overturn every car in its first bend.
Vector3 DriftHandling::AtCentreHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

void DriftHandling::AddForceAtPosition(Vector3 force, Vector3 position, int index) {
  _carForces[index].AddForce(force);
  carRB->AddForceAtPosition(force, position);
}

// ---- grip

// The least and the most that a drift has at this speed.
DriftHandling::GripRange DriftHandling::GripAtSpeed() const {
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool heavyTraits = IsHeavy() && !(race->Level() && race->Level()->IgnoreClassFrictionTraits);
  const engine::Curve& least = heavyTraits ? tuning.LowSpeedFrictionFloorHeavy
      : IsLight()                          ? tuning.LowSpeedFrictionFloorLight
                                           : tuning.LowSpeedFrictionFloor;
  const float at = Clamp01(_rbVelMag / gripTuning.curveSpeed) * (1 - gripTuning.curveSpeedLostToHandling * _handling_statP);
  return {least.Evaluate(at), tuning.HighSpeedFrictionCeiling.Evaluate(at)};
}

// 1, and less the further the car slides; more again backwards.
float DriftHandling::HoldWhileSliding(float ahead) const {
  const float from = (1 - Clamp01(_rbVelMag / gripTuning.laterBelow)) * gripTuning.letsGoLater + gripTuning.letsGo;
  const float hold = 1 - Clamp01(_driftP - from) / (1 - from);
  return ahead < 0 ? hold + (1 - hold) * Clamp01(ahead * ahead) : hold;
}

// What a drift leaves of a wheel's grip. steer: as the driver steers, 0 to 1; ahead: 1 when it goes where it looks, below 0 backwards.
float DriftHandling::DriftGrip(float steer, float ahead) const {
  const float speed = _rbVelMag, drift = _driftP, pace = _currentSpeedRatio, handling = _handling_statP;
  const float landed = _airBourneFrictionState;
  float own = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) own /= 2;

  const auto [least, most] = GripAtSpeed();
  const float raised = own +
      (1 - Clamp01(drift - gripTuning.raiseLessFrom) / gripTuning.raiseLessOver) * landed * (Clamp(own, least, 1) - own) *
          (gripTuning.raise + gripTuning.raiseWhenSlow * (1 - pace));
  const float lower = _car->driverType == DriftCar::DRIVERTYPE::AI ? gripTuning.lowerOfRival : gripTuning.lower;
  const float lowered = raised +
      (1 - Clamp01(steer - gripTuning.lowerLessFrom)) * (Clamp(raised, 0, most) - raised) *
          (1 - gripTuning.lowerLostToHandling * handling) * lower;
  float grip = landed * landed * lowered + (1 - Clamp01(_gearSpeedRaw / gripTuning.gears)) * gripTuning.lowGear;
  if (speed > gripTuning.fast)
    grip -= grip * gripTuning.fastLoss * Clamp01((speed - gripTuning.fastLossFrom) / gripTuning.fastLossOver);
  grip *= HoldWhileSliding(ahead);
  return grip -
      (1 - pace) * (IsHeavy() ? gripTuning.slowLossOfHeavyCar : 1) * gripTuning.slowLoss * grip *
      (gripTuning.slowLossPerDrift * drift + gripTuning.slowLossAnyway);
}

// How much the drift's grip counts: the more, the further the car slides.
float DriftHandling::DriftGripWeight(float steer) const {
  const float drift = _driftP;
  const float steered = Clamp01(gripTuning.fullSteer * steer) * Clamp01(gripTuning.fullSteer * steer);
  const float sliding = IsPlayer() ? drift * drift * drift * steered : drift * drift;
  return sliding * gripTuning.drift + (IsPlayer() ? gripTuning.always : gripTuning.alwaysOfRival) +
      gripTuning.drift4 * drift * drift * drift * drift +
      gripTuning.spin * Clamp01(drift - gripTuning.spinFrom) / gripTuning.spinOver;
}

// Tyres push a car square to its nose. In a slide that also brakes it, and a bend would cost a quarter of the speed within half a
// second: so the player's turn it more than they brake it, until it goes broadside.
Vector3 DriftHandling::SparingSpeed(Vector3 grip, float ahead) const {
  if (!IsPlayer() || DidCrash() || ahead < 0) return grip;
  return grip - VelocityNormal() * (Dot(grip, VelocityNormal()) * ahead);
}

// The sideways grip of one wheel, and what brakes and reversing take.
void DriftHandling::ApplyWheelFriction(int index, bool repeatsGrip) {
  const float weight = index < 2 ? .2f : .4f;  // front, rear
  const Vector3 point = AtCentreHeight(_wheelData[index].ContactPoint), way = velocity();
  CarForces& record = _carForces[index];
  if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());
  if (repeatsGrip) {
    _dragCompensationVec += record.DragCompensation;
    record.ApplyForces(*carRB, point);
    return HoldStill();
  }
  const float mass = carRB->Mass(), speed = _rbVelMag, landed = _airBourneFrictionState;
  const bool isPlayer = IsPlayer(), isWreck = DidCrash();
  auto push = [&](Vector3 force) { AddForceAtPosition(force * mass, point, index); };
  if (IsBraking()) push(way * (-Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1) * gripTuning.brake * gripTuning.brakeToo));
  const float ahead = Dot(VelocityNormal(), _TransformForward);
  if (ahead < 0) push(way * (-gripTuning.backwards * ahead * ahead));

  const float sideways = Dot(_TransformRight, way);  // m/s
  const float turn = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float knocked = _knockFrictionLoss > 0 ? gripTuning.knock * _knockFrictionLoss + 1 : 1;
  float follows = Clamp01(1 - gripTuning.suddenSteer * std::abs(_clampedTurnAngle - _passiveSteerMatchEased));  // the wheel

  Vector3 low = _TransformRight * (-sideways * (DriftGrip(steer, ahead) / knocked) * speed * weight * DriftGripWeight(steer));
  if (!NavigatorHasControl() && turn < gripTuning.littleSteer)
    low *= Clamp((turn / gripTuning.littleSteer) * (turn / gripTuning.littleSteer), gripTuning.leastAtLittleSteer, 1);
  low *= GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(follows + gripTuning.leastAtSuddenSteer);
  if (isWreck) low = glm::clamp(low, Vector3(gripTuning.wreckLeast), Vector3(gripTuning.wreckMost));
  push(SparingSpeed(low, ahead));
  _dragCompensationVec += low * (gripTuning.cost * landed * weight * gripTuning.costToo * (1 - _driftP));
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
  push(SparingSpeed(high, ahead));
  if (isWreck) {
    const float most = 1 / (4 * engine::Clock::delta);  // with this, its wheels together take all of that speed in one step
    push(_TransformRight * (-sideways * std::min(speed * gripTuning.wreckSideways, most)));
    push(way * -gripTuning.wreck);
  }
  push(low * gripTuning.onTop);
  HoldStill();
}

// Outside the driving states a car that stands may roll to and fro, but not creep sideways.
void DriftHandling::HoldStill() {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::paused || DidCrash()) return;
  if (race->IsCarEngineEnabled() || engine::Magnitude(velocity()) >= 1) {
    _lastPosition = engine::Vector3Zero;  // it will come to rest elsewhere
    return;
  }
  if (_lastPosition == engine::Vector3Zero) _lastPosition = _TransformPosition;
  const Vector3 offset = _TransformPosition - _lastPosition, along = offset - _TransformRight * Dot(_TransformRight, offset);
  if (along == offset) return;
  _TransformPosition = _lastPosition + along;
  object->Transform()->SetPosition(_TransformPosition);
}

// ---- drive

// What drives the car on. weight: half for each rear wheel that touches the ground.
void DriftHandling::ApplyWheelTorque(Vector3 wheelPosition, float weight, float step) {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  if (_manualBrakeBuffer > 0 || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  const bool isPlayer = IsPlayer();
  if (!isPlayer && _car->Navigator() && !_car->Navigator()->HasAtleastThreeNodesAhead()) return SetVelocity(engine::Vector3Zero);

  const float mass = carRB->Mass(), speed = _rbVelMag, drift = _driftP, pace = _currentSpeedRatio;
  const float top = TopSpeed(), uphill = _TransformForward.y;
  const Vector3 point = AtCentreHeight(wheelPosition);
  Vector3 direction = _TransformForward;
  if (uphill > 0) direction.y = Clamp(driveTuning.uphill * uphill, 0, driveTuning.mostUphill);
  auto push = [&](Vector3 force) { carRB->AddForceAtPosition(force * mass, point); };

  const float commonPace = Clamp01(speed / driveTuning.commonTopSpeed);
  float drive = tuning.rbAccelCurve.Evaluate(pace + (commonPace - pace) * driveTuning.commonPace);
  float gear = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);
  if (_carType == eCarType::Muscle) LeapOff(drive, gear, step);
  // less in a drift, less when steered
  const float steady =
      ((1 - driveTuning.driftLoss * drift) + driveTuning.lossSpared * _handling_statP * driveTuning.driftLoss * drift) *
      (1 - driveTuning.steerLoss * std::abs(_clampedTurnAngle));
  if (speed < top) {
    if (_gearSpeedRaw > driveTuning.fullGear) drive = Clamp(drive, driveTuning.leastPerAcceleration * _accel_statP, 1);
    push(direction * (AccelerationPower() * drive * weight * gear * steady));
  }
  if (speed < top + _topGearLevel * _topGearPower && drift < driveTuning.topGearMostDrift)
    push(direction *
        ((isPlayer ? 1 : driveTuning.topGearOfRival) * _topGearLevel * _topGearPower * (drive + driveTuning.topGear) * weight *
            gear * steady * (1 - drift) * (1 - drift)));
  if (_numContactWheels == 4 && uphill > 0 && speed < top && speed < _straightLineSpeed + 1) {
    const float slope = driveTuning.climb * (_carType == eCarType::Muscle ? driveTuning.climbOfMuscle : 1);
    push((direction + Vector3(0, driveTuning.climbLift, 0)) *
        (slope * AccelerationPower() * Clamp01(drive) * weight * uphill * gear * (1 - pace) *
            ((1 - pace) * driveTuning.climbWhenSlow + driveTuning.climbAnyway)));
    const float slow = 1 - Clamp01(pace / driveTuning.hillStartMostPace);
    push(direction * (driveTuning.hillStart * uphill * slow * slow * driveTuning.hillStartToo * steady));
  }
  if (_aiSpeedBoost > 0 && speed < driveTuning.rivalPushMostPace * top)
    push(direction * (_aiSpeedBoost * (1 - drift) * driveTuning.rivalPush));
  RecoverStraightLineSpeed(point, weight, gear * drive, step);
  ApplyBoostForce(point, direction, weight, step);
}

// A muscle car leaps off the line, and lifts its nose.
void DriftHandling::LeapOff(float& drive, float& gear, float step) {
  const float drift = _driftP, pace = _currentSpeedRatio, slow = 1 - Clamp01(_rbVelMag / driveTuning.commonTopSpeed);
  _muscleAccelBonusBuffer =
      drift < driveTuning.leapMostDrift ? Clamp01(_muscleAccelBonusBuffer + driveTuning.leapBuildsUp * step) : 0;
  float straight = (1 - drift) * (1 - drift);
  straight += _handling_statP * (1 - straight) * driveTuning.leapKeptByHandling;
  if (pace < .5f) gear += (1 - 2 * pace) * (1 - 2 * pace) * (1 - gear) * driveTuning.leap;
  drive +=
      straight * slow * slow * (driveTuning.leapPerAcceleration * _accel_statP + driveTuning.leapAnyway - drive) * driveTuning.leap;
  if (!IsPlayer()) return;
  const float nose =
      Clamp(_muscleAccelBonusBuffer * drive * driveTuning.nose * (1 - drift) * (1 - drift), 0, driveTuning.mostNose) *
      driveTuning.lift * (1 - Clamp01(2 * std::abs(_TransformForward.y))) * driveTuning.noseToo * Clamp01(_tiltBuffer);
  const float mass = carRB->Mass();
  carRB->AddForceAtPosition(_TransformUp * (mass * nose), _TransformPosition + _TransformForward * driveTuning.noseArm);
  carRB->AddForceAtPosition(
      _TransformUp * (-mass * nose * driveTuning.tail), _TransformPosition - _TransformForward * driveTuning.noseArm);
}

// After a drift the car gets most of its speed back.
void DriftHandling::RecoverStraightLineSpeed(Vector3 point, float weight, float drive, float step) {
  const float handling = _handling_statP, drift = _driftP, pace = _currentSpeedRatio, landed = _airBourneFrictionState;
  float lost = (_carType == eCarType::Classic         ? recoveryTuning.lostByClassic
                       : _carType == eCarType::Muscle ? recoveryTuning.lostByMuscle
                                                      : recoveryTuning.lost) -
      recoveryTuning.sparedByHandling * (handling + handling * (1 - handling));
  if (_carType == eCarType::Sport) {
    if (_straightLineSpeed < TopSpeed())
      _straightLineSpeed += recoveryTuning.sportGain * handling * Timers::GameFixedDP() * drift * (1 - drift);
    lost *= recoveryTuning.lostBySport;
  } else if (_carType == eCarType::Hyper) lost *= recoveryTuning.lostByHyper;

  const Vector3 way = VelocityNormal();
  if (Dot(way, _TransformForward) <= recoveryTuning.leastAhead) return;
  const float deficit = Clamp(_straightLineSpeed - lost - _rbVelMag, 0, recoveryTuning.most);
  const float slip =
      std::abs(DzMath::getShortestAngleDiff(std::atan2(way.z, way.x), std::atan2(_TransformForward.z, _TransformForward.x)));
  const float excess = Clamp01(slip - DzMath::R22);
  const Vector3 direction = engine::Normalized(
      way + (_TransformForward - way) * ((1 - pace) * recoveryTuning.towardsNose * recoveryTuning.towardsNoseToo));
  float push = (1 - excess / DzMath::R22) * weight * landed * landed *
      (recoveryTuning.strength + recoveryTuning.strengthPerHandling * handling) * pace * engine::Magnitude(_dragCompensationVec) *
      (recoveryTuning.share + recoveryTuning.sharePerHandling * handling) * deficit * drive;
  push = std::min(push, deficit / step);  // never beyond the goal, or the speed would tremble
  carRB->AddForceAtPosition(direction * (carRB->Mass() * push), point);
}

}  // namespace KovraEngine
