#include "vehicle/physics/DriftHandling.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/missions/EngineHintManager.h"
#include "race/cameras/CarCamera.h"
#include "race/cinematics/ScriptedSequence.h"
#include "race/opponents/AISteering.h"
#include "race/replays/GhostDriver.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/GroundSurfaceSampler.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(DriftHandling);

engine::Static<int> DriftHandling::TotalCars;

DriftHandling::DriftHandling()
    : wheelLayerMask(LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar) {}

void DriftHandling::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(tuning);
  FIELD(wheelLayerMask);
}

void DriftHandling::AtCreation() {
  _car = object->Get<DriftCar>();
  CurrentFrameOffset = TotalCars++;
}

bool DriftHandling::IsPlayer() const { return _car->IsPlayer; }
bool DriftHandling::DidCrash() const { return _car->DidCrash; }
bool DriftHandling::NavigatorHasControl() const { return _car->Navigator() && _car->Navigator()->HasControl(); }
bool DriftHandling::IsGrinding() const { return collisionResolver && collisionResolver->GrindTime() > .9f; }

// ---- set-up

void DriftHandling::SetupHandling(Ref<Vehicles::Vehicle> vehicle) {
  if (Ref<EngineHintManager> hints = EngineHintManager::InstanceOrDefault()) {
    _checkBadDriverHintConditions = hints->ShouldCheckHintCondition(ENGINE_HINT_TYPE::badDriverHint);
    _checkBoostReminderConditions = hints->ShouldCheckHintCondition(ENGINE_HINT_TYPE::boostReminderHint);
  }
  for (auto& wheel : _wheelData) wheel.Reset();
  if (!hollywoodJumpFwdLookTarget) hollywoodJumpFwdLookTarget = engine::SceneObject::Create("forwrdTLocator", object);

  for (Ref<engine::RigidBody> body : vehicle->object->All<engine::RigidBody>(engine::Reach::Below, true)) body->Destroy();
  for (Ref<engine::Collider> collider : vehicle->object->All<engine::Collider>(engine::Reach::Below, true)) {
    collider->SetMaterial(pMaterial);
    if (collider->object != vehicle->TransformCollider->object) collider->SetEnabled(false);
  }
  InitRigidBody();
  carRB->SetMass(vehicle->CarData->mass);
  centerOfMassOffset = vehicle->CarData->centerOfMass;
  UpdateCenterOfMass();

  if (Ref<LevelController> level = GameEngine::Instance()->Level()) {
    carRB->SetVelocity(level->initialVelocity);
    _gearSpeedRaw = level->initialGearSpeed;
  }
  ResetCachedVelocity();
  const Vector3 place = vehicle->TransformCollider->LocalPosition();
  vehicle->TransformCollider->SetLocalPosition({place.x, vehicle->Data.wheelRadius - vehicle->Data.bodyOffsetYGame, place.z});
  SetupWheels(*vehicle);
  _didSetupVehicle = true;
  ReloadBodyDynamicsSettings();
}

void DriftHandling::InitRigidBody() {
  carRB = object->Get<engine::RigidBody>();
  if (!carRB) carRB = object->Add<engine::RigidBody>();
  _carForces = {};
  const bool replay = _car->IsReplayMode();
  carRB->SetInterpolated(!replay);
  carRB->SetContinuous(false);
  carRB->SetFrozen(replay);
  carRB->SetDetectCollisions(!replay);
  carRB->SetKinematic(replay);
  carRB->SetUseGravity(!replay);
}

// The sheet's offset counts from the car's own middle, but for the height, which counts from that of its hull: from the
// hull's middle it would lie just before the rear axle, and the nose would stand up.
void DriftHandling::UpdateCenterOfMass() {
  if (!carRB) return;
  carRB->ResetCenterOfMass();
  carRB->SetCenterOfMass({centerOfMassOffset.x, carRB->CenterOfMass().y + centerOfMassOffset.y, centerOfMassOffset.z});
}

void DriftHandling::SetupWheels(Vehicles::Vehicle& vehicle) {
  const DCar& car = *vehicle.CarData;
  _wheelsController = vehicle.WheelsController;
  _wheelRadius = _wheelsController->TransformRadius(vehicle.Data.wheelRadius);
  springLength = _wheelsController->TransformSpringLength(car.springLength);
  maxWheelCompression = _wheelsController->TransformWheelCompression(car.springUpper);
  _suspensionForce = tuning.suspensionForce * car.suspensionForce;
  _springDamp = tuning.springDamp * car.springDamp;

  Ref<engine::SceneObject> parent = _wheelsController->isWheelsParent ? _wheelsController->object : vehicle.object;
  const int layer = vehicle.object->layer;
  for (int i = 0; i < 4; ++i) {
    _wheelArray[i] = vehicle.WheelTransforms.at(i);
    _wheelPositionAnchorArray[i] = MakeAnchor(*_wheelArray[i], i, parent, layer);
    AddWheelSphere(*_wheelPositionAnchorArray[i]->object, vehicle);
  }
  for (size_t i = 0; i < vehicle.CosmeticWheels.size(); ++i) MakeAnchor(*vehicle.CosmeticWheels[i], int(i) + 4, parent, layer);
}

Ref<Transform> DriftHandling::MakeAnchor(Transform& wheel, int index, Ref<engine::SceneObject> parent, int layer) {
  Ref<engine::SceneObject> anchor = engine::SceneObject::Create("wheelPosition_" + std::to_string(index), parent);
  anchor->layer = layer;
  anchor->Transform()->SetPosition(wheel.Position());
  wheel.object->SetParent(anchor);
  return anchor->Transform();
}

// What keeps a wheel out of walls and kerbs; the ray below it carries the car.
void DriftHandling::AddWheelSphere(engine::SceneObject& anchor, Vehicles::Vehicle& vehicle) {
  Ref<engine::SceneObject> sphere = engine::SceneObject::Create("hardWheelBox", &anchor);
  sphere->layer = anchor.layer;
  sphere->Transform()->SetLocalPosition({0, -.15f, 0});
  sphere->Transform()->SetLocalScale(Vector3(_wheelRadius * 1.05f));
  Ref<engine::SphereCollider> collider = sphere->Add<engine::SphereCollider>();
  collider->SetMaterial(pMaterial);
  if (Ref<engine::Collider> hull = vehicle.TransformCollider->object->Get<engine::Collider>())
    engine::Physics::IgnoreCollision(collider, hull);
}

void DriftHandling::Reset(float speedRatio) {
  if (collisionResolver) collisionResolver->Reset();
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera() && race->Camera()->cameraSubject == _car) race->Camera()->ResetBoostOutTimer(_boost.IsMaximum());
  _boost.Stop();
  BoostFXStop();
  _topGearLevel = _gearSpeedRaw = 0;
  ReloadBodyDynamicsSettings();
  _carBodySlide = _carBodyAngle = engine::Vector3Zero;
  _carBodyPitch = 0;
  SetSpeed(speedRatio * .25f);
  SetAngularVelocity(engine::Vector3Zero);
  _lastPosition = engine::Vector3Zero;
  _timeInAir = 0;
  CurrentFrameOffset = 0;
}

void DriftHandling::SnapToGround(float castDist) {
  Transform& place = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::Raycast(
      place.Position() + engine::Vector3Up * 2.f, -engine::Vector3Up, castDist, LayerMasks::EngineWall | LayerMasks::EngineGround);
  if (!hit) return;
  place.SetPosition(hit.point);
  _TransformPosition = hit.point;
  _isTouchingGround = true;
}

// ---- velocities

void DriftHandling::SetVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetVelocity(to);
}
void DriftHandling::SetAngularVelocity(Vector3 to) {
  if (carRB && engine::IsFinite(to)) carRB->SetAngularVelocity(to);
}
void DriftHandling::AddVelocity(Vector3 v) {
  if (carRB && engine::IsFinite(v)) carRB->SetVelocity(carRB->Velocity() + v);
}
void DriftHandling::LerpVelocity(Vector3 to, float share) { AddVelocity((to - velocity()) * share); }
void DriftHandling::LerpAngularVelocity(Vector3 to, float share) {
  if (carRB) SetAngularVelocity(carRB->AngularVelocity() + (to - carRB->AngularVelocity()) * share);
}
void DriftHandling::SetSpeed(float share) { SetVelocity(object->Transform()->Forward() * (TopSpeed() * share)); }
void DriftHandling::SetSpeedPlanar(float share) {
  const Vector3 way = object->Transform()->Forward() * (TopSpeed() * share);
  SetVelocity({way.x, velocity().y, way.z});
}

// ---- the step

void DriftHandling::EachStep() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!_didSetupVehicle || !_car || !race || race->EngineState() == ENGINESTATE::paused) return;
  if (_car->IsReplayMode()) {
    Vector3 way = _car->GhostDriver()->ReplaySystem()->GetPlaybackAverageVelocity();
    way.y = 0;
    const float speed = engine::Magnitude(way);
    return _wheelsController->RotateWheels(*this, way, engine::Vector3Zero, speed, Clamp01(speed / TopSpeed()));
  }
  const float step = engine::Clock::delta;
  CacheAxes();
  if (_knockFrictionLoss > 0) _knockFrictionLoss = std::max(_knockFrictionLoss - .33f * step, 0.f);
  SetDrag();
  if (IsPlayer() && _isTouchingGround && !_wasTouchingGround && race->CarManager())
    race->CarManager()->RecordPlayerReplayKeyframe(true);
  RightItself(step);
  UpdateStatMeterDrift(step);
  MeasureDrift(step);
  MeasureStraightLine(step);
  BuildGears(step);

  _dragCompensationVec = engine::Vector3Zero;
  ++CurrentFrameOffset;
  const bool repeatsGrip = !IsPlayer() && CurrentFrameOffset % 2 == 0;  // that of the step before, which saves time
  if (!repeatsGrip)
    for (CarForces& forces : _carForces) forces.Clear();
  FeelGround(step, repeatsGrip);
  ApplyDriveForces(step);
  ApplySprings();
  Steer(step);
  _wasTouchingGround = _isTouchingGround;
  UpdateBodyDynamics(step);
  ResetCachedAngularVelocity();
  ResetCachedVelocity();
  _velDirectionCached = VelocityNormal();
}

void DriftHandling::CacheAxes() {
  const Transform& place = *object->Transform();
  _TransformUp = place.Up();
  _TransformForward = place.Forward();
  _TransformRight = place.Right();
  _TransformPosition = place.Position();
}

void DriftHandling::SetDrag() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  const bool held = state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro;
  carRB->SetDrag(held ? 10 : 0);
  if (held || !DidCrash()) carRB->SetAngularDrag(held ? 10 : 0);
}

void DriftHandling::RightItself(float step) {
  if (DidCrash()) return;
  if (_TransformUp.y >= 0) {
    _upsideDownBuffer = 0;
    return;
  }
  if (IsPlayer() || _car->DistanceToPlayer() > 60) _upsideDownBuffer += step;
  if (_upsideDownBuffer <= (IsPlayer() ? 4 : 6)) return;
  _upsideDownBuffer = 0;
  _car->Respawn(true);
}

static float Heading(Vector3 way) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, way); }

void DriftHandling::MeasureDrift(float) {
  const Vector3 v = velocity();
  _lastDriftP = _driftP;
  _rbVelMag = std::hypot(v.x, v.z);
  _currentSpeedRatio = Clamp01(_rbVelMag / TopSpeed());
  _driftP = Clamp01(std::abs(DzMath::getShortestAngleDiff(Heading(_TransformForward), Heading(v))) / DzMath::R45);
  if (_rbVelMag < 1) _driftP = 0;
  else if (_rbVelMag < 15) _driftP *= _rbVelMag / 15;
}

// The speed that the car gets back to after a drift. It is held down to the present one while driving straight only:
// otherwise two seconds of drift would cost half the speed.
void DriftHandling::MeasureStraightLine(float step) {
  if (_driftP < .2f) {
    _straightLineSpeedIncreaseBuffer += step;
    if (_straightLineSpeedIncreaseBuffer > 1) _straightLineSpeed = std::max(_straightLineSpeed, _rbVelMag * (1 - _driftP / .2f));
    _straightLineSpeed = std::min(_straightLineSpeed, _rbVelMag);
  } else _straightLineSpeedIncreaseBuffer = 0;
  if (std::abs(_clampedTurnAngle) > .9f && _straightLineSpeed > 0) _straightLineSpeed -= 5 * step;
}

void DriftHandling::BuildGears(float step) {
  const float width = IsLight() ? .35f : .25f, limit = _handling_statP * width + width;
  const float slowness = IsLight() ? 7 : IsHeavy() ? 5.75f : 8;
  if (_driftP < limit) _gearSpeedRaw += (.25f * _accel_statP + (1 - _driftP / limit) / slowness) * step;
  _gearSpeedRaw = std::min(_gearSpeedRaw, _currentSpeedRatio * _currentSpeedRatio);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);

  if (_gearSpeedRaw > _topGearThreshold)
    _topGearLevel += step / _topGearPeakTime * (.5f * _accel_statP + 1) * 4 * (_gearSpeedRaw - .75f);
  else _topGearLevel -= step / 2.5f;
  // As its players know it: in short steps the level climbs while the car drifts past its limit.
  const float driftLimit = IsHeavy() ? .25f : IsLight() ? .65f : .35f;
  if (_driftP > driftLimit) _topGearLevel = std::max(_topGearLevel - (2 * step * _driftP - driftLimit), 0.f);
  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

// ---- wheels

void DriftHandling::FeelGround(float step, bool repeatsGrip) {
  _numContactWheels = 0;
  _driveWeight = 0;
  _groundWithoutSampler = nullptr;
  for (int i = 0; i < 4; ++i) {
    _forcesAtPosition[i] = _existingForcesAtContactPoints[i] = engine::Vector3Zero;
    _surfaceFrictionMultiplier[i] = 1;
    if (!FeelWheel(i, step)) continue;
    const Vector3 point = _wheelData[i].ContactPoint;
    _passiveSteerMatchEased +=
        (_clampedTurnAngle - _passiveSteerMatchEased) * Clamp01(step * (std::abs(_clampedTurnAngle) > .1f ? .5f : 20));
    ApplyWheelFriction(point, i < 2 ? .2f : .4f, _surfaceFrictionMultiplier[i], i, repeatsGrip);
    if (i == 2) {
      _drivePoint = point;
      _driveWeight = .5f;
    }
    if (i == 3) {
      _drivePoint = _driveWeight > 0 ? (_drivePoint + point) / 2.f : point;
      _driveWeight += .5f;
    }
  }
}

// Whether the wheel stands on ground that it can drive on.
bool DriftHandling::FeelWheel(int i, float step) {
  KovraEngine::WheelData& wheel = _wheelData[i];
  const float travel = maxWheelCompression + springLength;
  const Vector3 from = _wheelPositionAnchorArray[i]->Position() + _TransformUp * (_wheelRadius + maxWheelCompression);
  const engine::RaycastHit hit =
      engine::Physics::Raycast(from, -_TransformUp, 2 * _wheelRadius + travel, wheelLayerMask, engine::Triggers::Ignore);
  if (!hit) {
    wheel.Reset();
    const Vector3 hanging = -_TransformUp * (springLength * .5f), place = _wheelArray[i]->LocalPosition();
    _wheelArray[i]->SetLocalPosition(place + (hanging - place) * Clamp01(step * 20));
    return false;
  }
  if (hit.Object() == _car->vehicle->TransformCollider->object) {  // its own hull: a rival must not feel for cars
    if (!IsPlayer()) wheelLayerMask &= ~LayerMasks::EngineRivalCar;
    return wheel.HasContact = false;
  }
  if (_TransformUp.y <= .66f || hit.normal.y <= .5f) {
    wheel.Reset();
    return false;
  }

  wheel.HasContact = true;
  wheel.RaycastHit = hit;
  wheel.ContactPoint = hit.point;
  wheel.SurfaceType =
      GameEngine::Instance()->GetRoadSurfaceTypeByPhysicMaterial(hit.collider->Material(), Kovra::RoadSurfaceType::Asphalt);
  ++_numContactWheels;
  if (hit.Object() != _groundWithoutSampler) {
    if (Ref<GroundSurfaceSampler> sampler = hit.Object()->Get<GroundSurfaceSampler>())
      _surfaceFrictionMultiplier[i] = sampler->GetBlueColorAtIndex(hit.triangleIndex);
    else if (!_groundWithoutSampler) _groundWithoutSampler = hit.Object();
  }

  // Damping grows with the speed; as if at 10 m/s at least, or a car that stands would bob for many seconds.
  constexpr float leastDampingSpeed = 10;
  const float rising = Dot(_TransformUp, carRB->PointVelocity(hit.point));
  const Vector3 damping = _TransformUp * (rising * _springDamp * std::max(_rbVelMag, leastDampingSpeed));
  const float free = Clamp01((hit.distance - 2 * _wheelRadius) / travel);  // 0: fully pressed
  const float drawnLower = _wheelRadius / 6;                               // it rolls on a radius 1.2 times the drawn one
  _wheelArray[i]->SetLocalPosition({0, maxWheelCompression - free * travel - drawnLower, 0});

  const int layer = hit.Object()->layer;
  const bool onCar = layer == Layers::EngineRivalCar || layer == Layers::EngineCivilian;
  const float pressed = tuning.suspensionForceCurve.Evaluate(1 - free);
  Vector3 spring = _TransformUp * (_suspensionForce * (onCar ? .1f : 1) * pressed);
  if (Dot(damping, spring) < 0)
    spring -= Vector3(Clamp(damping.x, -2, 2), Clamp(damping.y, -20, 20), Clamp(damping.z, -2, 2)) * (.33f * pressed);
  _existingForcesAtContactPoints[i] = damping;
  _forcesAtPosition[i] = spring;
  return true;
}

void DriftHandling::ApplyDriveForces(float step) {
  if (_driveWeight > 0) ApplyWheelTorque(_drivePoint, _driveWeight, _numContactWheels, step);
  if (_manualBrakeBuffer > 0) _manualBrakeBuffer -= step;
}

void DriftHandling::ApplySprings() {
  for (int i = 0; i < 4; ++i) {
    Vector3 spring = _forcesAtPosition[i];
    const Vector3 damping = _existingForcesAtContactPoints[i];
    if (Dot(damping, spring) > 0) {
      spring -= damping;
      if (Dot(_forcesAtPosition[i], spring) < 0) spring = engine::Vector3Zero;
    }
    if (_wheelData[i].HasContact && !DidCrash()) carRB->AddForceAtPosition(spring * carRB->Mass(), _wheelData[i].ContactPoint);
  }
}

// ---- steering

void DriftHandling::ApplyPlayerSteering(float steerVal) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() == ENGINESTATE::loading || race->EngineState() == ENGINESTATE::raceIntro) return;
  _clampedTurnAngle = steerVal;
  if (!linkHandlingToCamera || !race->Camera()) return;
  auto yaw = [](engine::Quaternion turn) {
    const Vector3 way = turn * engine::Vector3Forward;
    return std::atan2(way.x, way.z);
  };
  _clampedTurnAngle +=
      .75f * DzMath::getShortestAngleDiff(yaw(race->Camera()->NormalGameplayRotation()), yaw(object->Transform()->Rotation()));
}

void DriftHandling::ApplyAISteering(float steerVal) {
  const float more = Clamp01((std::abs(steerVal) - .075f) / .2f);
  _clampedTurnAngle = Clamp((2 * more + 1) * steerVal, -1, 1) * (1 - _driftP);
}

void DriftHandling::HoldOffWall(Vector3 wallNormal) {
  _wallNormal = wallNormal;
  _wallTime = .1f;
}

// Who drives into a wall head-on isn't held there: the car turns along it, the way the race goes. In rad/s to the right.
float DriftHandling::TurnAlongWall() const {
  constexpr float slow = 12, rate = 2.4f, leastFacing = .4f;  // m/s; rad/s; cosine
  if (_wallTime <= 0 || _rbVelMag > slow || !IsPlayer() || NavigatorHasControl()) return 0;
  if (Dot(_TransformForward, _wallNormal) > -leastFacing) return 0;
  const Vector3 along = engine::Cross(engine::Vector3Up, _wallNormal);
  const bool isAhead = Dot(along, _car->GetPlanarTrackForward()) > 0, isRight = Dot(along, _TransformRight) > 0;
  return isAhead == isRight ? rate : -rate;
}

void DriftHandling::Steer(float step) {
  if (DidCrash()) {
    const float drag = _isTouchingGround ? .05f : 0;
    carRB->SetDrag(drag);
    carRB->SetAngularDrag(drag);
    return;
  }
  const float scale = engine::Clock::scale, slow = 1 - scale, ratio = _currentSpeedRatio;
  float pace = scale;
  if (Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence(); sequence && scale > 0)
    pace += slow * (sequence->lowTimeScaleSteeringBoost / scale);
  const float rate = _steerSpeed * (ratio + (1 - ratio) * tuning.SteerSpeedPowerCurve.Evaluate(ratio)) *
      (1 + .25f * slow + .5f * _handling_statP * slow);
  _steerControl = Clamp01(_steerControl + 2 * step);

  _wallTime -= step;  // full lock against a wall would stop the car
  const float turn = _wallTime > 0 && _clampedTurnAngle * Dot(_TransformRight, _wallNormal) < 0 ? 0 : _clampedTurnAngle;
  Vector3 spin = carRB->AngularVelocity();
  _isTouchingGround = _numContactWheels > 0;
  if (_isTouchingGround) {
    _steeringMultiplier = Clamp01(_steeringMultiplier + Clamp(step * 10, .25f, 1));
    spin.y += _steerControl * (pace * rate * turn * _steeringMultiplier - spin.y);
    if (const float along = TurnAlongWall(); along != 0) spin.y = along;
  } else {
    _steeringMultiplier = Clamp01(_steeringMultiplier - Clamp(step * 2.5f, .25f, 1));
    if (_car->CInput()->HasInput()) spin.y += _steerControl * (pace * rate * turn - spin.y) * .1f;
  }
  SetAngularVelocity(spin);
  _wheelsController->RotateWheels(*this, velocity(), carRB->AngularVelocity(), _rbVelMag, ratio);
}

}  // namespace KovraEngine
