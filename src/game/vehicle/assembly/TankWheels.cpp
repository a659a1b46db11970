#include "game/vehicle/assembly/TankWheels.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(TankWheels);

void TankTread::BoneBind::Declare(engine::Declaration& d) {
  FIELD(bone);
  FIELD(wheelIndex);
  FIELD(radius);
  FIELD(angle);
}
void TankTread::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(treadRenderer);
  FIELD(bones);
}
void TankWheels::Declare(engine::Declaration& d) {
  CarWheelsController::Declare(d);
  OPTIONAL(leftTread);
  OPTIONAL(rightTread);
  FIELD(springMultiplier);
  FIELD(compressionMultiplier);
  FIELD(treadThickness);
}

void TankTread::Initialize() {
  constexpr float minRadius = .00001f;  // m; avoids a division by 0
  if (treadRenderer) radius = std::max(treadRenderer->WorldBounds().extents.y, minRadius);
}

void TankTread::AnimateTread(float distance) {
  offset = std::fmod(offset + distance / radius, 1.f);  // the texture repeats after `radius` metres
  if (!treadRenderer) return;
  static const engine::PropertyId uvOffset = "_MainTex_ST";
  engine::PropertyBlock properties;
  properties.SetVector(uvOffset, {1, 1, 0, offset});  // scale, then offset
  treadRenderer->SetPropertyBlock(properties);
}

void TankWheels::Initialize(Vehicle& vehicle) {
  tankWheels.clear();
  // All main wheels of a tank have the same radius.
  for (Ref<engine::Transform> wheel : vehicle.WheelTransforms)
    tankWheels.push_back({.transform = wheel, .spin = SpinNodeOf(wheel), .radius = TransformRadius(vehicle.Data.wheelRadius)});
  for (const Wheel& wheel : CosmeticWheelsOf(vehicle)) tankWheels.push_back(wheel);
  for (Ref<TankTread> tread : {leftTread, rightTread})
    if (tread) Bind(*tread);
}

void TankWheels::Bind(TankTread& tread) const {
  // In the model, a bone's z axis points along the axle, and its y axis backwards.
  const engine::Quaternion boneRotation = engine::LookRotation(engine::Vector3Right, -engine::Vector3Forward);
  for (const TankTread::BoneBind& bind : tread.bones) {
    if (!bind.bone || bind.wheelIndex < 0 || bind.wheelIndex >= int(tankWheels.size())) continue;
    const Wheel& wheel = tankWheels[size_t(bind.wheelIndex)];
    if (!wheel.transform) continue;
    // From the axle to the bone, along the bone's own axes. wheel.radius contains the thickness, see TransformRadius.
    const Vector3 offset = engine::Euler(0, 0, bind.angle) * engine::Vector3Right * (wheel.radius - treadThickness - bind.radius);
    bind.bone->object->SetParent(wheel.transform->object, engine::KeptPose::Local);
    bind.bone->SetLocalScale(engine::Vector3One);
    bind.bone->SetLocalRotation(boneRotation);
    bind.bone->SetLocalPosition(boneRotation * offset);
  }
}

void TankWheels::RotateWheels(
    DriftHandling& handling, Vector3 velocity, Vector3 /*angularVelocity*/, float /*speed*/, float /*speedRatio*/) {
  const float distance = engine::Dot(velocity, handling.object->Transform()->Forward()) * engine::Clock::delta;
  for (Ref<TankTread> tread : {leftTread, rightTread})
    if (tread) tread->AnimateTread(distance);
  // All wheels turn by the same angle, although small ones would have to turn faster.
  const float angle = distance / handling.WheelRadius() * engine::Rad2Deg;
  for (const Wheel& wheel : tankWheels) {
    Spin(wheel.spin, angle);
    ApplyWheelSuspension(wheel, handling);
  }
}

}  // namespace KovraEngine::Vehicles
