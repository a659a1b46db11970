#include "core/DzMath.h"
#include "core/Timers.h"
#include "race/opponents/AISteering.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

// Grip and drive act at the height of the centre of mass: at road level they would overturn every car in its first bend.
Vector3 DriftHandling::AtCentreHeight(Vector3 point) const {
  return point + _TransformUp * Dot(_TransformUp, carRB->WorldCenterOfMass() - point);
}

void DriftHandling::AddForceAtPosition(Vector3 force, Vector3 position, int index) {
  _carForces[index].AddForce(force);
  carRB->AddForceAtPosition(force, position);
}

// What a drift leaves of a wheel's grip. steer: as the driver steers, 0 to 1; ahead: 1 when it goes where it looks, below 0 backwards.
float DriftHandling::DriftGrip(float steer, float ahead) const {
  const float v = _rbVelMag, d = _driftP, r = _currentSpeedRatio, h = _handling_statP, air = _airBourneFrictionState;
  float own = _tireGripDrift * tuning.DriftSteeringFrictionCurve.Evaluate(std::abs(_clampedTurnAngle));
  if (IsBraking()) own /= 2;

  // Between the least and the most that this speed gives
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool heavyTraits = IsHeavy() && !(race->Level() && race->Level()->IgnoreClassFrictionTraits);
  const engine::Curve& floor = heavyTraits ? tuning.LowSpeedFrictionFloorHeavy
      : IsLight()                          ? tuning.LowSpeedFrictionFloorLight
                                           : tuning.LowSpeedFrictionFloor;
  const float at = Clamp01(v / 80) * (1 - .25f * h), least = floor.Evaluate(at),
              most = tuning.HighSpeedFrictionCeiling.Evaluate(at);
  const float raised = own + (1 - Clamp01(d - .25f) / .75f) * air * (Clamp(own, least, 1) - own) * (.6f + .4f * (1 - r));
  const float capped = Clamp(raised, 0, most), cap = _car->driverType == DriftCar::DRIVERTYPE::AI ? .2f : .75f;
  float grip = air * air * (raised + (1 - Clamp01(steer - .5f)) * (capped - raised) * (1 - .25f * h) * cap) +
      (1 - Clamp01(_gearSpeedRaw / 55)) * .06f;
  if (v > 60) grip -= grip * .88f * Clamp01((v - 55) / 35);

  // Less the further it slides; more again backwards
  const float onset = (1 - Clamp01(v / 40)) * .3f + .5f;
  float hold = 1 - Clamp01(d - onset) / (1 - onset);
  if (ahead < 0) hold += (1 - hold) * Clamp01(ahead * ahead);
  grip *= hold;
  return grip - (1 - r) * (IsHeavy() ? .5f : 1) * .25f * grip * (.75f * d + .25f);
}

// The sideways grip of one wheel: a low one that lets the car drift, and a high one that holds it while it is steered
// little. Also what brakes and reversing take.
void DriftHandling::ApplyWheelFriction(
    Vector3 wheelPosition, float inMultiplier, float surfaceFrictionMultiplier, int index, bool replay) {
  const Vector3 point = AtCentreHeight(wheelPosition), way = velocity();
  CarForces& record = _carForces[index];
  if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());
  if (replay) {
    _dragCompensationVec += record.DragCompensation;
    record.ApplyForces(*carRB, point);
    return HoldStill();
  }
  const float m = carRB->Mass(), v = _rbVelMag, d = _driftP, w = inMultiplier, air = _airBourneFrictionState;
  const bool player = IsPlayer(), crashed = DidCrash();
  auto push = [&](Vector3 force) { AddForceAtPosition(force * m, point, index); };
  if (IsBraking()) push(way * (-Clamp(_manualBrakeBuffer * _manualBrakeBuffer, 0, 1) * 1.3f * .1f));
  const float ahead = Dot(VelocityNormal(), _TransformForward);
  if (ahead < 0) push(way * (-.016f * ahead * ahead));

  const float sliding = Dot(_TransformRight, way);  // m/s to the side
  const float turn = std::abs(_clampedTurnAngle), steer = std::abs(_car->CInput()->CurrentSteer());
  const float steered = Clamp01(4 * steer) * Clamp01(4 * steer);
  const float side = player ? d * d * d * steered : d * d, base = player ? .25f : .75f;
  const float knocked = _knockFrictionLoss > 0 ? 10 * _knockFrictionLoss + 1 : 1;
  float match = Clamp01(1 - 6 * std::abs(_clampedTurnAngle - _passiveSteerMatchEased));
  Vector3 drift = _TransformRight *
      (-sliding * (DriftGrip(steer, ahead) / knocked) * v * w *
          (side * 5.75f + base + 6 * d * d * d * d + 2 * Clamp01(d - .8f) / .2f));
  if (!NavigatorHasControl() && turn < .3f) drift *= Clamp((turn / .3f) * (turn / .3f), .25f, 1);
  drift *= GameEngine::Instance()->surfaceFrictionMultiplier * surfaceFrictionMultiplier * Clamp01(match + .75f);
  if (crashed) drift = glm::clamp(drift, Vector3(.1f), Vector3(1));
  push(drift);
  _dragCompensationVec += drift * (50 * air * w * 1.2f * (1 - d));
  record.DragCompensation = _dragCompensationVec;

  float passiveGrip = IsBraking() ? _tireGripPassive / 2 : _tireGripPassive;
  if (crashed) {
    _clampedTurnAngle = 0;
    _knockFrictionLoss = 0;
    passiveGrip = std::max(passiveGrip, .1f);
    match = 1;
  }
  Vector3 passive = _TransformRight *
      (match * -sliding * v * passiveGrip * w * tuning.passiveFrictionTolerance.Evaluate(turn) * air * air / knocked);
  if (!player) passive *= Clamp01(_car->TimeSinceLastHitByPlayer());
  push(passive);
  if (crashed) {
    push(_TransformRight * (-sliding * v * .2f));
    push(way * -.1f);
  }
  push(drift * .035f);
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

// What drives the car on, at a point between the rear wheels that touch the ground.
void DriftHandling::ApplyWheelTorque(Vector3 wheelPosition, float inMultiplier, int numWheelsInContact, float step) {
  const Ref<GameEngine> race = GameEngine::Instance();
  const ENGINESTATE state = race->EngineState();
  if (_manualBrakeBuffer > 0 || state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  const bool player = IsPlayer();
  if (!player && _car->Navigator() && !_car->Navigator()->HasAtleastThreeNodesAhead()) return SetVelocity(engine::Vector3Zero);

  const Vector3 point = AtCentreHeight(wheelPosition);
  const float m = carRB->Mass(), v = _rbVelMag, d = _driftP, r = _currentSpeedRatio, h = _handling_statP, accel = _accel_statP,
              w = inMultiplier;
  const float uphill = _TransformForward.y, top = TopSpeed();
  Vector3 direction = _TransformForward;
  if (uphill > 0) direction.y = Clamp(7.5f * uphill, 0, .5f);
  auto push = [&](Vector3 force) { carRB->AddForceAtPosition(force * m, point); };

  float a = tuning.rbAccelCurve.Evaluate(r + (Clamp01(v / 75) - r) * .5f), b = tuning.gearSpeedCurve.Evaluate(_gearSpeedRaw);
  if (_carType == eCarType::Muscle) {
    constexpr float launch = .03f, lift = .2f;  // in full they would give 59 m/s after a second, and a nose 16 degrees up
    _muscleAccelBonusBuffer = d < .25f ? Clamp01(_muscleAccelBonusBuffer + .33f * step) : 0;
    float straight = (1 - d) * (1 - d);
    straight += h * (1 - straight) * .25f;
    const float slow = 1 - Clamp01(v / 75);
    if (r < .5f) b += (1 - 2 * r) * (1 - 2 * r) * (1 - b) * launch;
    a += straight * slow * slow * (5 * accel + 8 - a) * launch;
    if (player) {
      const float nose = Clamp(_muscleAccelBonusBuffer * a * 45 * (1 - d) * (1 - d), 0, 13) * lift *
          (1 - Clamp01(2 * std::abs(uphill))) * 1.25f * Clamp01(_tiltBuffer);
      carRB->AddForceAtPosition(_TransformUp * (m * nose), _TransformPosition + _TransformForward * 2.f);
      carRB->AddForceAtPosition(_TransformUp * (-m * nose * .25f), _TransformPosition - _TransformForward * 2.f);
    }
  }
  // less in a drift, less when steered
  const float steady = ((1 - .75f * d) + .9f * h * .75f * d) * (1 - .5f * std::abs(_clampedTurnAngle));
  if (v < top) {
    if (_gearSpeedRaw > .95f) a = Clamp(a, .3f * accel, 1);
    push(direction * (AccelerationPower() * a * w * b * steady));
  }
  if (v < top + _topGearLevel * _topGearPower && d < .25f)
    push(direction * ((player ? 1 : .2f) * _topGearLevel * _topGearPower * (a + .1f) * w * b * steady * (1 - d) * (1 - d)));
  if (numWheelsInContact == 4 && uphill > 0 && v < top && v < _straightLineSpeed + 1) {
    constexpr float climb = .03f;  // makes up for the slope; in full, cars would take off on a steep one
    push((direction + Vector3(0, .25f, 0)) *
        (climb * (_carType == eCarType::Muscle ? 1.25f : 1) * AccelerationPower() * Clamp01(a) * w * uphill * b * (1 - r) *
            ((1 - r) * 175 + 100)));
    const float slow = 1 - Clamp01(r / .4f);
    push(direction * (climb * 2.5f * uphill * slow * slow * 75 * steady));
  }
  if (Dot(VelocityNormal(), direction) < .25f) _driftSweetSpotTime = 0;
  if (_aiSpeedBoost > 0 && v < 1.1f * top) push(direction * (_aiSpeedBoost * (1 - d) * 10));
  RecoverStraightLineSpeed(point, w, b * a, step);
  ApplyBoostForce(point, direction, w, step);
}

// After a drift the car gets most of its speed back.
void DriftHandling::RecoverStraightLineSpeed(Vector3 point, float weight, float drive, float step) {
  const float h = _handling_statP, d = _driftP, r = _currentSpeedRatio, air = _airBourneFrictionState;
  // m/s that are lost
  float gap = (_carType == eCarType::Classic ? 15.f : _carType == eCarType::Muscle ? 12.f : 10.f) - 9.5f * (h + h * (1 - h));
  if (_carType == eCarType::Sport) {
    constexpr float gain = .2f;  // in full, two seconds of drift would gain a quarter of the speed
    if (_straightLineSpeed < TopSpeed()) _straightLineSpeed += gain * h * Timers::GameFixedDP() * 2.1f * d * (1 - d);
    gap *= .25f;
  } else if (_carType == eCarType::Hyper) gap *= .6f;

  const Vector3 way = VelocityNormal();
  if (Dot(way, _TransformForward) <= -.25f) return;
  const float deficit = Clamp(_straightLineSpeed - gap - _rbVelMag, 0, 1.5f);
  const float slip =
      std::abs(DzMath::getShortestAngleDiff(std::atan2(way.z, way.x), std::atan2(_TransformForward.z, _TransformForward.x)));
  const float excess = Clamp01(slip - DzMath::R22);
  const Vector3 blend = engine::Normalized(way + (_TransformForward - way) * ((1 - r) * .9f * .1f));
  float push = (1 - excess / DzMath::R22) * weight * air * air * (2 + .6f * h) * r * engine::Magnitude(_dragCompensationVec) *
      (.25f + .1f * h) * deficit * drive;
  push = std::min(push, deficit / step);  // never beyond the goal, or the speed would tremble
  carRB->AddForceAtPosition(blend * (carRB->Mass() * push), point);
}

}  // namespace KovraEngine
