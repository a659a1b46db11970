// The wheels' contact with the ground, and their springs.
#include "core/Layers.h"
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"

using engine::Clamp01, engine::Dot, engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine {

// ---- set-up

// Makes the wheel a child of a new object at the same place, so that it can move up and down relative to the car.
static Ref<Transform> MakeWheelAnchor(Transform& wheel, int index, Ref<engine::SceneObject> parent, int layer) {
  Ref<engine::SceneObject> anchor = engine::SceneObject::Create("wheelPosition_" + std::to_string(index), parent);
  anchor->layer = layer;
  anchor->Transform()->SetPosition(wheel.Position());
  wheel.object->SetParent(anchor);
  return anchor->Transform();
}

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
    _wheelData[i].Reset();
    _wheelArray[i] = vehicle.WheelTransforms.at(i);
    _wheelPositionAnchorArray[i] = MakeWheelAnchor(*_wheelArray[i], i, parent, layer);
    AddWheelSphere(*_wheelPositionAnchorArray[i]->object, vehicle);
  }
  for (size_t i = 0; i < vehicle.CosmeticWheels.size(); ++i)
    MakeWheelAnchor(*vehicle.CosmeticWheels[i], wheelCount + int(i), parent, layer);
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

// ---- contact with the ground, in each physics step

// FollowSteering, the loss of gear speed and PreventCreeping concern the whole car, but run once for each wheel on the ground. The
// handling is tuned for that.
void DriftHandling::UpdateWheelContacts(float step) {
  const bool reusesGrip = ReusesGrip();
  if (!reusesGrip)
    for (CarForces& forces : _carForces) forces.Clear();
  _dragCompensationVec = engine::Vector3Zero;
  _groundWithoutSampler = nullptr;
  _numContactWheels = 0;
  for (int i = 0; i < 4; ++i) {
    if (!UpdateWheelContact(i, step)) continue;
    ++_numContactWheels;
    UpdateSpring(i);
    FollowSteering(step);
    if (IsBraking()) _gearSpeedRaw -= _gearSpeedRaw * Clamp01(Timers::GameFixedDP());  // to 0, except in slow motion
    if (reusesGrip) ReapplyWheelFriction(i);
    else ApplyWheelFriction(i);
    PreventCreeping();  // the next wheel's ray starts from the corrected position
  }
  if (!DidCrash()) _isTouchingGround = _numContactWheels > 0;
}

// Searches for the ground below a wheel. Heights relative to the wheel's anchor, upwards:
//   radius + maxWheelCompression     the top of the fully compressed wheel, where the ray begins
//   maxWheelCompression              the centre of the fully compressed wheel
//   -springLength                    the centre of the fully extended wheel
//   -springLength - radius           its bottom, where the ray ends
engine::RaycastHit DriftHandling::CastWheelRay(int i) const {
  const Vector3 origin = _wheelPositionAnchorArray[i]->Position() + _TransformUp * (_wheelRadius + maxWheelCompression);
  const float length = 2 * _wheelRadius + (maxWheelCompression + springLength);
  return engine::Physics::Raycast(origin, -_TransformUp, length, wheelLayerMask, engine::Triggers::Ignore);
}

// Returns true if the wheel stands on drivable ground.
bool DriftHandling::UpdateWheelContact(int i, float step) {
  KovraEngine::WheelData& wheel = _wheelData[i];
  const engine::RaycastHit hit = CastWheelRay(i);
  if (!hit) {
    wheel.Reset();
    Vehicles::CarWheelsController::LowerHangingWheel(*_wheelArray[i], springLength, step);
    return false;
  }

  const bool isOwnHull = hit.Object() == _car->vehicle->TransformCollider->object;
  if (isOwnHull) {
    // Rivals stop detecting cars as ground, since their own hull has the same layer.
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

// ---- springs

// Puts a visible wheel on the ground. extension of its spring: 0 fully compressed, 1 fully extended.
void DriftHandling::PlaceWheel(int i, float extension) {
  // The physics treats all wheels alike, so a larger rear wheel is moved up to stand on the road.
  const float radiusDifference = i < rearLeft ? 0 : _rearWheelRadiusDifference;
  const float height =
      maxWheelCompression - extension * (maxWheelCompression + springLength) - VisualWheelOffset() + radiusDifference;
  _wheelArray[i]->SetLocalPosition({0, height, 0});
}

// Computes the force of the spring above a wheel that touches the ground.
void DriftHandling::UpdateSpring(int i) {
  KovraEngine::WheelData& wheel = _wheelData[i];
  const float extension = Clamp01((wheel.RaycastHit.distance - 2 * _wheelRadius) / (maxWheelCompression + springLength));
  PlaceWheel(i, extension);

  constexpr float shareOnCar = .1f;  // another car carries only a tenth of the weight
  const int layer = wheel.RaycastHit.Object()->layer;
  const bool isOnCar = layer == Layers::EngineRivalCar || layer == Layers::EngineCivilian;
  const float relativeForce = tuning.suspensionForceCurve.Evaluate(1 - extension);
  wheel.Spring = _TransformUp * (_suspensionForce * (isOnCar ? shareOnCar : 1) * relativeForce);

  // Damping grows with the speed. The minimum keeps a stationary car from bouncing for many seconds.
  constexpr float minDampingSpeed = 10;  // m/s
  const float verticalSpeed = Dot(_TransformUp, carRB->PointVelocity(wheel.ContactPoint));
  wheel.SpringDamping = _TransformUp * (verticalSpeed * _springDamp * std::max(_rbVelMag, minDampingSpeed));

  // Damps the spring while the car sinks. SpringForce damps it while the car rises.
  const bool isRising = Dot(wheel.SpringDamping, wheel.Spring) >= 0;
  if (isRising) return;
  constexpr float sinkDamping = .33f;
  constexpr Vector3 maxDamping(2, 20, 2);  // m/s²
  wheel.Spring -= glm::clamp(wheel.SpringDamping, -maxDamping, maxDamping) * (sinkDamping * relativeForce);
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
