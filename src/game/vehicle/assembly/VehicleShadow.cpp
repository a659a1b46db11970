/*
 * Aims a projector in each frame and sets its clip planes and opacity in one of two ways.
 * EachFrame projects from the air only if a DriftHandling reports no ground contact and the car
 * isn't crashed, so a flying wreck is still projected from the car. Both ways set rotation, both
 * planes and opacity, so nothing of the other remains after a switch.
 */
#include "game/vehicle/assembly/VehicleShadow.h"
#include "core/Layers.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Projector.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(VehicleShadow);

static constexpr float minNearPlane = .1f;  // m

void VehicleShadow::AtFirstFrame() {
  vehicle = object->Get<Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  projector = object->Get<engine::Projector>();
  // Must be read before the first EachFrame, which overwrites the far plane.
  maxRange = projector->farClipPlane;
  ShadowProjectionManager::Add(projector);
}

void VehicleShadow::EachFrame() {
  if (!vehicle || !vehicle->TransformCollider) return;
  const Ref<DriftHandling> handling = object->Get<DriftHandling>(engine::Scope::Ancestors);
  const bool isInAir = handling && !handling->IsTouchingGround() && !vehicle->IsCrashed();
  if (isInAir) ProjectFromAir();
  else ProjectFromCar();
}

void VehicleShadow::ProjectFromCar() const {
  constexpr float wreckNearPlane = .23f;  // m; below the underside of a wreck, which the shadow would blacken otherwise
  const Vector3 up = vehicle->TransformCollider->Up();
  object->Transform()->SetLocalEulerAngles({up.y > 0 ? 90.f : -90.f, 0, 0});  // points down, also if the car lies on its roof
  projector->nearClipPlane = vehicle->IsCrashed() ? wreckNearPlane : minNearPlane;
  const float tilt = std::max(std::abs(up.x), std::abs(up.z));  // 0 upright, 1 on its side, where it has no shadow
  // At a roll of 30 degrees, tilt is .5 and the range ends halfway between the near plane and
  // maxRange.
  projector->farClipPlane = engine::Lerp(projector->nearClipPlane, maxRange, 1 - tilt);
  SetOpacity(1);
}

void VehicleShadow::ProjectFromAir() const {
  constexpr float maxHeight = 16;  // m
  constexpr float margin = .6f;    // m above and below the road in which surfaces receive the shadow
  engine::Transform& transform = *object->Transform();
  transform.SetRotation(engine::LookRotation(-engine::Vector3Up, vehicle->object->Transform()->Forward()));
  const engine::RaycastHit road = engine::Physics::RaycastDown(transform.Position(), maxHeight, LayerMasks::EngineGround);
  // Without a hit, the height equals maxHeight, which makes the opacity 0. At 4 m, the planes lie
  // at 3.4 and 4.6 m and the opacity is .75.
  const float height = road ? road.distance : maxHeight;
  projector->nearClipPlane = std::max(height - margin, minNearPlane);
  projector->farClipPlane = height + margin;
  SetOpacity(1 - height / maxHeight);
}

void VehicleShadow::SetOpacity(float opacity) const {
  static const engine::PropertyId colorId = "_Color";
  // Starts from the material's own colour each time, so the factors don't accumulate over the
  // frames.
  engine::Color color = projector->SharedMaterial()->GetColor(colorId);
  color.a *= opacity * strength;
  engine::PropertyBlock properties;
  properties.SetColor(colorId, color);
  projector->SetPropertyBlock(properties);
}

}  // namespace KovraEngine::Vehicles
