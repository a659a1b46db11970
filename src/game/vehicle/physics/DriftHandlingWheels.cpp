// The wheels' contact with the ground, and their springs.
#include "core/Layers.h"
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

void DriftHandling::SetupWheels(Vehicles::Vehicle& vehicle) {
  const DCar& car = *vehicle.CarData;
  _wheelsController = vehicle.WheelsController;
  _wheelRadius = _wheelsController->TransformRadius(vehicle.Data.wheelRadius);
  _rearWheelRadiusDifference = vehicle.Data.wheelRadius * (vehicle.Data.rearWheelScale - 1);
  springLength = _wheelsController->TransformSpringLength(car.springLength);
  maxWheelCompression = _wheelsController->TransformWheelCompression(car.springUpper);
  _suspensionForce = tuning.suspensionForce * car.suspensionForce;
  _springDamp = tuning.springDamp * car.springDamp;

  Ref<engine::SceneObject> parent = _wheelsController->isWheelsParent ? _wheelsController->object : vehicle.object;
  const int layer = vehicle.object->layer;
  const int wheelCount = int(_wheelArray.size());
  for (int i = 0; i < wheelCount; ++i) {
    _wheelArray[i] = vehicle.WheelTransforms.at(i);
    _wheelPositionAnchorArray[i] = MakeAnchor(*_wheelArray[i], i, parent, layer);
    AddWheelSphere(*_wheelPositionAnchorArray[i]->object, vehicle);
  }
  for (size_t i = 0; i < vehicle.CosmeticWheels.size(); ++i)
    MakeAnchor(*vehicle.CosmeticWheels[i], wheelCount + int(i), parent, layer);
}

Ref<Transform> DriftHandling::MakeAnchor(Transform& wheel, int index, Ref<engine::SceneObject> parent, int layer) {
  Ref<engine::SceneObject> anchor = engine::SceneObject::Create("wheelPosition_" + std::to_string(index), parent);
  anchor->layer = layer;
  anchor->Transform()->SetPosition(wheel.Position());
  wheel.object->SetParent(anchor);
  return anchor->Transform();
}

// Adds a sphere that keeps the wheel out of walls and kerbs. The car's weight rests on the ray below it.
void DriftHandling::AddWheelSphere(engine::SceneObject& anchor, Vehicles::Vehicle& vehicle) {
  // The sphere is about half as large as the wheel, and hangs a little below its anchor, so that it doesn't touch the road.
  constexpr float height = -.15f;  // m, relative to the anchor
  constexpr float diameterPerRadius = 1.05f;
  Ref<engine::SceneObject> sphere = engine::SceneObject::Create("hardWheelBox", &anchor);
  sphere->layer = anchor.layer;
  sphere->Transform()->SetLocalPosition({0, height, 0});
  sphere->Transform()->SetLocalScale(Vector3(_wheelRadius * diameterPerRadius));
  Ref<engine::SphereCollider> collider = sphere->Add<engine::SphereCollider>();
  collider->SetMaterial(pMaterial);
  if (Ref<engine::Collider> hull = vehicle.TransformCollider->object->Get<engine::Collider>())
    engine::Physics::IgnoreCollision(collider, hull);
}

// ---- each physics step

// FollowSteering, the loss of gear speed and PreventCreeping concern the whole car, but run once for each wheel on the ground. The
// handling is tuned for that.
void DriftHandling::UpdateWheelContacts(float step, bool reusesGrip) {
  _numContactWheels = 0;
  _groundWithoutSampler = nullptr;
  for (int i = 0; i < 4; ++i) {
    if (!UpdateWheelContact(i, step)) continue;
    ++_numContactWheels;
    FollowSteering(step);
    if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());  // to 0, except in slow motion
    if (reusesGrip) ReapplyWheelFriction(i);
    else ApplyWheelFriction(i);
    PreventCreeping();  // the next wheel's ray starts from the corrected position
  }
  if (!DidCrash()) _isTouchingGround = _numContactWheels > 0;
}

// Moves the smoothed steering towards the real steering: the more wheels touch the ground, the faster. The tyres lose grip while
// the two differ.
void DriftHandling::FollowSteering(float step) {
  constexpr float smallSteer = .1f;
  constexpr float slowEasing = .5f, fastEasing = 20;  // shares of the difference, per second and wheel
  const float easing = std::abs(_clampedTurnAngle) > smallSteer ? slowEasing : fastEasing;
  _passiveSteerMatchEased += (_clampedTurnAngle - _passiveSteerMatchEased) * Clamp01(step * easing);
}

// Returns true if the wheel stands on drivable ground. Heights relative to the anchor, upwards:
//   radius + maxWheelCompression     the top of the fully compressed wheel, where the ray begins
//   maxWheelCompression              the centre of the fully compressed wheel
//   -springLength                    the centre of the fully extended wheel
//   -springLength - radius           its bottom, where the ray ends
bool DriftHandling::UpdateWheelContact(int i, float step) {
  KovraEngine::WheelData& wheel = _wheelData[i];
  const float travel = maxWheelCompression + springLength;  // m
  const Vector3 rayOrigin = _wheelPositionAnchorArray[i]->Position() + _TransformUp * (_wheelRadius + maxWheelCompression);
  const engine::RaycastHit hit =
      engine::Physics::Raycast(rayOrigin, -_TransformUp, 2 * _wheelRadius + travel, wheelLayerMask, engine::Triggers::Ignore);
  if (!hit) {
    wheel.Reset();
    Vehicles::CarWheelsController::LowerHangingWheel(*_wheelArray[i], springLength, step);
    return false;
  }
  // The ray has hit the car's own hull. Rivals then stop detecting cars as ground, since their hull has the same layer.
  if (hit.Object() == _car->vehicle->TransformCollider->object) {
    if (!IsPlayer()) wheelLayerMask &= ~LayerMasks::EngineRivalCar;
    wheel.HasContact = false;  // effects keep the last contact for this step
    return false;
  }
  constexpr float minUprightness = .66f;       // cosine of 49 degrees, by which the car may lean
  constexpr float minGroundUprightness = .5f;  // cosine of 60 degrees; steeper ground is a wall
  if (_TransformUp.y <= minUprightness || hit.normal.y <= minGroundUprightness) {
    wheel.Reset();
    return false;
  }

  wheel.HasContact = true;
  wheel.RaycastHit = hit;
  wheel.ContactPoint = hit.point;
  wheel.SurfaceType =
      GameEngine::Instance()->GetRoadSurfaceTypeByPhysicMaterial(hit.collider->Material(), Kovra::RoadSurfaceType::Asphalt);
  wheel.SurfaceGrip = GripOfGround(hit);
  UpdateSpring(i, Clamp01((hit.distance - 2 * _wheelRadius) / travel));
  return true;
}

// Returns the grip that is painted on the ground, or 1 if there is none. Caches one object without painted grip, since all wheels
// usually stand on the same object.
float DriftHandling::GripOfGround(const engine::RaycastHit& hit) {
  if (hit.Object() == _groundWithoutSampler) return 1;
  if (const Ref<GroundSurfaceSampler> sampler = hit.Object()->Get<GroundSurfaceSampler>())
    return sampler->GetBlueColorAtIndex(hit.triangleIndex);
  if (!_groundWithoutSampler) _groundWithoutSampler = hit.Object();
  return 1;
}

// Computes the force of a spring and positions its wheel. extension: 0 fully compressed, 1 fully extended.
void DriftHandling::UpdateSpring(int i, float extension) {
  KovraEngine::WheelData& wheel = _wheelData[i];
  // The physics treats all wheels alike, so a larger rear wheel is moved up to stand on the road.
  const float radiusDifference = i < rearLeft ? 0 : _rearWheelRadiusDifference;
  const float height =
      maxWheelCompression - extension * (maxWheelCompression + springLength) - VisualWheelOffset() + radiusDifference;
  _wheelArray[i]->SetLocalPosition({0, height, 0});

  // Damping grows with the speed. The minimum keeps a stationary car from bouncing for many seconds.
  constexpr float minDampingSpeed = 10;  // m/s
  const float verticalSpeed = Dot(_TransformUp, carRB->PointVelocity(wheel.ContactPoint));
  wheel.SpringDamping = _TransformUp * (verticalSpeed * _springDamp * std::max(_rbVelMag, minDampingSpeed));

  constexpr float shareOnCar = .1f;  // another car carries only a tenth of the weight
  const int layer = wheel.RaycastHit.Object()->layer;
  const bool isOnCar = layer == Layers::EngineRivalCar || layer == Layers::EngineCivilian;
  const float relativeForce = tuning.suspensionForceCurve.Evaluate(1 - extension);
  wheel.Spring = _TransformUp * (_suspensionForce * (isOnCar ? shareOnCar : 1) * relativeForce);

  // Damps the spring while the car sinks. SpringForce damps it while the car rises.
  const bool isRising = Dot(wheel.SpringDamping, wheel.Spring) >= 0;
  if (isRising) return;
  constexpr float sinkDamping = .33f;
  constexpr Vector3 maxDamping(2, 20, 2);  // m/s²
  wheel.Spring -= glm::clamp(wheel.SpringDamping, -maxDamping, maxDamping) * (sinkDamping * relativeForce);
}

// Applies the drive force at a point between the rear wheels that touch the ground.
void DriftHandling::ApplyDriveForces(float step) {
  constexpr float weightOfWheel = .5f;
  const KovraEngine::WheelData &left = _wheelData[rearLeft], &right = _wheelData[rearRight];
  if (left.HasContact && right.HasContact)
    ApplyWheelTorque((left.ContactPoint + right.ContactPoint) / 2.f, 2 * weightOfWheel, step);
  else if (left.HasContact) ApplyWheelTorque(left.ContactPoint, weightOfWheel, step);
  else if (right.HasContact) ApplyWheelTorque(right.ContactPoint, weightOfWheel, step);
}

// Damps a rising car. The damping counts twice here, as SpringDamping contains it already: all springs are tuned for that.
Vector3 DriftHandling::SpringForce(const KovraEngine::WheelData& wheel) const {
  if (Dot(wheel.SpringDamping, wheel.Spring) <= 0) return wheel.Spring;
  const Vector3 force = wheel.Spring - wheel.SpringDamping * _springDamp;
  return Dot(wheel.Spring, force) < 0 ? engine::Vector3Zero : force;  // a spring never pulls the car down
}

void DriftHandling::ApplySprings() {
  if (DidCrash()) return;
  for (const KovraEngine::WheelData& wheel : _wheelData)
    if (wheel.HasContact) carRB->AddForceAtPosition(SpringForce(wheel) * carRB->Mass(), wheel.ContactPoint);
}

}  // namespace KovraEngine
