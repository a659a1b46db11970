#include "game/vehicle/assembly/CarWheelsController.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3;

namespace KovraEngine::Vehicles {

static constexpr float maxSteer = engine::Pi / 4;  // radians
// Degrees by which the front wheels turn for each radian of steering, a little less than the true 57.
static constexpr float visibleDegreesPerRadian = 50;
static constexpr float burnoutSpin = 174;  // rotation of the rear wheels in a full burnout, in degrees per physics step

void CarWheelsController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isWheelsParent);
}

// Returns the part of a wheel that rotates: its first child.
Ref<Transform> CarWheelsController::SpinNodeOf(Ref<Transform> wheel) {
  return wheel && !wheel->object->Children().empty() ? wheel->object->Children().front()->Transform() : nullptr;
}
void CarWheelsController::Spin(Ref<Transform> spinNode, float degrees) {
  if (spinNode) spinNode->SetLocalRotation(spinNode->LocalRotation() * engine::Euler(degrees, 0, 0));
}
std::vector<CarWheelsController::Wheel> CarWheelsController::CosmeticWheelsOf(Vehicle& vehicle) const {
  std::vector<Wheel> wheels;
  for (const CosmeticWheelBind& bind : vehicle.Visuals()->CosmeticWheels())
    wheels.push_back({bind.transform, SpinNodeOf(bind.transform), TransformRadius(bind.radius),
        bind.data && bind.data->grounded ? bind.data->suspensionTravel : 0});
  return wheels;
}

void CarWheelsController::LowerHangingWheel(Transform& wheel, float springLength, float step) {
  constexpr float sinkRate = 20;  // share of the distance per second
  const Vector3 hangingPosition(0, -springLength * .5f, 0), position = wheel.LocalPosition();
  wheel.SetLocalPosition(position + (hangingPosition - position) * engine::Clamp01(step * sinkRate));
}

// Lets a cosmetic wheel rest on the ground within its range.
void CarWheelsController::ApplyWheelSuspension(const Wheel& wheel, const DriftHandling& handling) {
  if (wheel.suspensionRange <= 0 || !wheel.transform) return;
  const Vector3 up = handling.object->Transform()->Up();
  const float springLength = handling.SpringLength();
  const float maxCompression = wheel.suspensionRange * handling.MaxWheelCompression();

  // The ray starts at the top of the fully raised wheel, and ends at the bottom of the fully lowered one.
  const float diameter = 2 * wheel.radius;
  const float rayLength = diameter + maxCompression + springLength;
  const Vector3 origin = wheel.transform->object->Parent()->Transform()->Position() + up * (wheel.radius + maxCompression);
  if (const engine::RaycastHit hit = engine::Physics::Raycast(origin, -up, rayLength, handling.wheelLayerMask)) {
    const float extension = engine::Clamp01((hit.distance - diameter) / (rayLength - diameter));
    wheel.transform->SetLocalPosition(
        {0, maxCompression - (springLength + maxCompression) * extension - handling.VisualWheelOffset(), 0});
  } else {
    LowerHangingWheel(*wheel.transform, springLength, engine::Clock::delta);
  }
}

void StandardCarWheels::Initialize(Vehicle& vehicle) {
  frontWheelSpin = 0;
  const auto& wheels = vehicle.WheelTransforms;
  for (size_t i = 0; i < tyreSpins.size(); ++i) tyreSpins[i] = i < wheels.size() ? SpinNodeOf(wheels[i]) : nullptr;
  for (size_t i = 0; i < tyreTurns.size(); ++i) tyreTurns[i] = i < wheels.size() ? wheels[i] : nullptr;
  cosmeticWheels = CosmeticWheelsOf(vehicle);
}

// Rotates the visible wheels. Front wheels point in the direction of travel. Rear wheels spin when the car turns on the spot.
void StandardCarWheels::RotateWheels(
    DriftHandling& handling, Vector3 velocity, Vector3 angularVelocity, float speed, float speedRatio) {
  const engine::Quaternion rotation = handling.object->Transform()->Rotation();
  const Vector3 forward = rotation * engine::Vector3Forward;
  const float drift = DzMath::getShortestAngleDiff(std::atan2(forward.z, forward.x), std::atan2(velocity.z, velocity.x));
  // At half the top speed, the front wheels point in the direction of travel. Above it, they turn further.
  const float steer = engine::Clamp(2 * speedRatio * drift, -maxSteer, maxSteer) * visibleDegreesPerRadian;

  // The rotation of a wheel in this step, in degrees. It grows with the square of the speed: below 57 m/s the wheels turn more
  // slowly than real ones, above it faster. At the true speed, the spokes would seem to stand still or turn backwards already in
  // slow driving.
  const float spin = engine::Dot(velocity, forward) * engine::Clock::delta * speed / handling.WheelRadius();

  constexpr float minTurnRate = .1f, maxTurnRate = 1.5f;  // rad/s at which the burnout begins, and is complete
  const float burnout = engine::InverseLerp(minTurnRate, maxTurnRate, std::abs(angularVelocity.y)) * burnoutSpin;
  const float burnoutShare = std::pow(1 - speedRatio, speedRatio * speedRatio);  // 1 at rest, .84 at half speed, 0 at top speed
  const float rearSpin = engine::Lerp(spin, burnout, burnoutShare);

  frontWheelSpin = std::fmod(frontWheelSpin + spin, 360.f);
  for (size_t i = 0; i < 2; ++i) {  // front wheel i, and the rear wheel behind it
    if (tyreTurns[i]) tyreTurns[i]->SetLocalRotation(engine::Euler(0, steer, 0));
    if (tyreSpins[i]) tyreSpins[i]->SetRotation(rotation * engine::Euler(frontWheelSpin, steer, 0));
    Spin(tyreSpins[i + 2], rearSpin);
  }
  for (const Wheel& wheel : cosmeticWheels) {
    Spin(wheel.spin, spin);
    ApplyWheelSuspension(wheel, handling);
  }
}

}  // namespace KovraEngine::Vehicles
