#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"
#include "game/vehicle/physics/HitTuning.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr GripTuning gripTuning;
static constexpr DriveTuning driveTuning;
static constexpr RecoveryTuning recoveryTuning;
static constexpr ComebackTuning comebackTuning;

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

// Share of the grip, above a good pace.
static float LostToSpeed(float speed) {
  if (speed <= gripTuning.fast) return 0;
  return gripTuning.fastLoss * Clamp01((speed - gripTuning.fastLossFrom) / gripTuning.fastLossOver);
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
  grip -= grip * LostToSpeed(speed) * (IsPlayer() ? gripTuning.fastLossOfPlayer : 1);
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

// The sideways grip of one wheel, and what brakes and reversing take.
void DriftHandling::ApplyWheelFriction(int index, bool repeatsGrip) {
  const float weight = index < 2 ? .2f : .4f;  // front, rear
  const Vector3 point = AtCentreHeight(_wheelData[index].ContactPoint), way = velocity();
  CarForces& record = _carForces[index];
  constexpr float bites = .25f;  // s until the brake is at its full strength: a tap sets the car up for a bend, and costs little
  const float braked = IsPlayer() ? Clamp01((throwTime - _throwsFor) / bites) : 1;
  if (IsSlowed()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(braked * braked * Timers::GameFixedDP());
  if (repeatsGrip) {
    _dragCompensationVec += record.DragCompensation;
    record.ApplyForces(*carRB, point);
    return HoldStill();
  }
  const float mass = carRB->Mass(), speed = _rbVelMag, landed = _airBourneFrictionState;
  if (_spinOut.IsOn()) return;
  const bool isPlayer = IsPlayer(), isWreck = DidCrash();
  auto push = [&](Vector3 force) { AddForceAtPosition(force * mass, point, index); };
  const float spared = _car->ROLogic ? gripTuning.sparedByRacer : isPlayer && IsBoosting() ? gripTuning.sparedByBoost : 0;
  const auto grip = [&](Vector3 force) { push(force - VelocityNormal() * (spared * std::min(Dot(force, VelocityNormal()), 0.f))); };
  if (IsSlowed()) {
    push(way *
        (-Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1) * gripTuning.brake * gripTuning.brakeToo * _character.brakes *
            braked));
  }
  const float ahead = Dot(VelocityNormal(), _TransformForward);
  if (ahead < 0) push(way * (-gripTuning.backwards * ahead * ahead));

  const float sideways = Dot(_TransformRight, way);  // m/s
  const float turn = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float knocked = _knockFrictionLoss > 0 ? gripTuning.knock * _knockFrictionLoss + 1 : 1;
  float follows = Clamp01(1 - gripTuning.suddenSteer * std::abs(_clampedTurnAngle - _passiveSteerMatchEased));  // the wheel

  Vector3 low = _TransformRight * (-sideways * (DriftGrip(steer, ahead) / knocked) * speed * weight * DriftGripWeight(steer));
  if (!NavigatorHasControl() && turn < gripTuning.littleSteer)
    low *= Clamp((turn / gripTuning.littleSteer) * (turn / gripTuning.littleSteer), gripTuning.leastAtLittleSteer, 1);
  low *= _character.bites * GameEngine::Instance()->surfaceFrictionMultiplier * _wheelData[index].SurfaceGrip *
      Clamp01(follows + gripTuning.leastAtSuddenSteer);
  if (isWreck) low = glm::clamp(low, Vector3(gripTuning.wreckLeast), Vector3(gripTuning.wreckMost));
  if (!_slide.IsOn()) grip(low);
  _dragCompensationVec += low * (gripTuning.cost * landed * weight * gripTuning.costToo * (1 - _driftP));
  record.DragCompensation = _dragCompensationVec;

  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  float tolerance = tuning.passiveFrictionTolerance.Evaluate(turn);
  if (tolerance < 0) {  // where the low one gives way, so does what works against it
    tolerance *= (1 + GameEngine::Instance()->surfaceFrictionMultiplier) / 2;
    if (isPlayer) tolerance = engine::Lerp(tolerance, gripTuning.steadyAtSpeed, LostToSpeed(speed) / gripTuning.fastLoss);
  }
  if (isWreck) {
    _clampedTurnAngle = 0;
    _knockFrictionLoss = 0;
    passiveGrip = std::max(passiveGrip, gripTuning.wreckHighGrip);
    follows = 1;
  }
  Vector3 high = _TransformRight * (follows * -sideways * speed * passiveGrip * weight * tolerance * landed * landed / knocked);
  if (_slide.IsOn()) {
    push(GripInSlide(low * (1 + gripTuning.onTop) + high, weight));
    return HoldStill();
  }
  if (!isPlayer) high *= Clamp01(_car->TimeSinceLastHitByPlayer());
  grip(high);
  if (isWreck) {
    const float most = 1 / (4 * engine::Clock::delta);  // with this, its wheels together take all of that speed in one step
    push(_TransformRight * (-sideways * std::min(speed * gripTuning.wreckSideways, most)));
    push(way * -gripTuning.wreck);
  }
  grip(low * gripTuning.onTop);
  HoldStill();
}

// The tyres turn the car as the slide wants, rather than slow it down.
Vector3 DriftHandling::GripInSlide(Vector3 force, float weight) const {
  constexpr float all = 1.2f, straight = .15f;                 // of all wheels; drift, until which they hold less and less
  const float spared = IsPlayer() && IsBoosting() ? 1 : .93f;  // share of what it costs
  const float strength = engine::Magnitude(force);
  if (strength == 0) return force;
  const Vector3 way = VelocityNormal();
  const float across = std::max(Dot(_TransformForward, way), .5f);
  force *= _slide.Grip() * weight / (all * across * strength) * Clamp01(_driftP / straight);
  return force - way * (spared * std::min(Dot(force, way), 0.f) + _slide.Scrubs() * weight / all);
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
  if (IsSlowed() || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash() || _spinOut.IsOn()) return;
  const bool isPlayer = IsPlayer();
  if (!isPlayer && _car->Navigator() && !_car->Navigator()->HasAtleastThreeNodesAhead()) return SetVelocity(engine::Vector3Zero);

  const float mass = carRB->Mass(), speed = _rbVelMag, drift = _driftP, pace = _currentSpeedRatio;
  const float top = TopSpeed();
  const float uphill = _TransformForward.y;
  const Vector3 point = AtCentreHeight(wheelPosition);
  Vector3 direction = _TransformForward;
  if (uphill > 0) direction.y = Clamp(driveTuning.uphill * uphill, 0, driveTuning.mostUphill);
  auto push = [&](Vector3 force) { carRB->AddForceAtPosition(force * mass, point); };

  if (_car->ROLogic) return push(direction * (_car->ROLogic->Acceleration() * weight));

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
  if (isPlayer && _wall.IsFree()) {
    const float slow = 1 - Clamp01((pace - driveTuning.getawayUntil) / driveTuning.getawayFades);
    const float onwards = Clamp01(Dot(_TransformForward, _car->GetPlanarTrackForward()));  // not into the next wall
    push(direction * (driveTuning.getaway * AccelerationPower() * slow * onwards * weight * steady));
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
    push(direction * (driveTuning.climb * driveTuning.hillStart * uphill * slow * slow * driveTuning.hillStartToo * steady));
  }
  if (_aiSpeedBoost > 0 && speed < driveTuning.rivalPushMostPace * top)
    push(direction * (_aiSpeedBoost * (1 - drift) * driveTuning.rivalPush));
  ComeBack(point, direction, weight);
  if (isPlayer) push(direction * (_car->Wake().Pull() * weight));
  constexpr float slidesTo = 40, less = 20;  // m/s beyond its top speed where a slide pays nothing more, and until then less
  const float beyond = std::max(speed - top, 0.f);
  if (isPlayer) push(direction * (_slide.Push(step) * Clamp01((slidesTo - beyond) / less) * weight));
  if (isPlayer && !IsBoosting()) push(VelocityNormal() * (-beyond * _character.wind * weight));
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

void DriftHandling::HelpBackTo(float speed) {
  if (!IsPlayer() || speed < comebackTuning.least) return;
  _comebackSpeed = _comebackTime > 0 ? std::max(_comebackSpeed, speed) : speed;
  _comebackTime = comebackTuning.seconds;
}

// Whoever only brakes after a touch hasn't crashed.
void DriftHandling::FeelCrash() {
  constexpr float atOnce = .3f;  // s
  // the wind would have taken as much of that speed
  _comebackSpeed -= std::max(_comebackSpeed - TopSpeed(), 0.f) * _character.wind * engine::Clock::delta;
  const bool isSlow = _comebackTime > 0 && _rbVelMag < comebackTuning.hard * _comebackSpeed;
  _crashedHard = isSlow && (_crashedHard || _comebackTime > comebackTuning.seconds - atOnce);
  _wasSpunRound = _crashedHard && (_wasSpunRound || _spinOut.IsOn());
}

// What slides and boosts had given a car is lost in a crash, and its engine alone would never bring it back.
void DriftHandling::ComeBack(Vector3 point, Vector3 direction, float weight) {
  const float lacks = comebackTuning.share - _rbVelMag / std::max(_comebackSpeed, 1.f);
  if (_comebackTime <= 0 || !_wall.IsFree() || lacks <= 0) return;
  const float felt = Clamp01((comebackTuning.seconds - _comebackTime - comebackTuning.stuns) / comebackTuning.stuns);
  const float steady = felt * Clamp01(lacks / comebackTuning.fades) * Clamp01(1 - comebackTuning.lostToDrift * _driftP);
  const float slow = 1 - Clamp01(_rbVelMag / comebackTuning.crawling);
  const float leap = comebackTuning.leap * slow * Clamp01(Dot(_TransformForward, _car->GetPlanarTrackForward()));
  carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * (comebackTuning.push * steady + leap)), point);
}

float DriftHandling::OffRoad() const {
  const Vector3 onwards = _car->GetPlanarTrackForward();
  return std::atan2(Dot(onwards, _TransformRight), Dot(onwards, _TransformForward));
}
void DriftHandling::SpinRound(float side) {
  _spinOut.Begin(side * DzMath::R360 + OffRoad());
  if (const Ref<HollywoodTime> slowMotion = HollywoodTime::InstanceOrDefault())
    slowMotion->EnterHollywood(_car->object->Transform(), HOLLYWOOD_SEQUENCE_TYPE::civilianSmash, 1, 0, 0, true);
}

float DriftHandling::TurnOnwards(float steer) const {
  const float slow = 1 - Clamp01(_rbVelMag / comebackTuning.crawling);
  if (_comebackTime <= 0 || slow <= 0) return 0;
  const float left = OffRoad();
  const float help = std::abs(steer) < .1f ? comebackTuning.turnByItself : steer * left > 0 ? 1 : 0;
  return comebackTuning.turn * std::sqrt(slow) * help * Clamp(left / comebackTuning.straight, -1, 1);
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
      _straightLineSpeed +=
          recoveryTuning.sportGain * handling * Timers::GameFixedDP() * recoveryTuning.sportGainToo * drift * (1 - drift);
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
