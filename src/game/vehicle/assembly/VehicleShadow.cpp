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

static constexpr float minNearPlane = .1f;     // m
static constexpr float wreckNearPlane = .23f;  // m; starts below the underside of a wreck, which the shadow would blacken otherwise

void VehicleShadow::AtFirstFrame() {
  vehicle = object->Get<Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  projector = object->Get<engine::Projector>();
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
  SetOpacity(1);
  const Vector3 up = vehicle->TransformCollider->Up();
  object->Transform()->SetLocalEulerAngles({up.y > 0 ? 90.f : -90.f, 0, 0});  // points down, also if the car lies on its roof
  projector->nearClipPlane = vehicle->IsCrashed() ? wreckNearPlane : minNearPlane;
  const float tilt = std::max(std::abs(up.x), std::abs(up.z));  // 0 upright, 1 on its side, where it has no shadow
  projector->farClipPlane = engine::Lerp(projector->nearClipPlane, maxRange, 1 - tilt);
}

void VehicleShadow::ProjectFromAir() const {
  constexpr float maxHeight = 16;  // m
  constexpr float depth = 1.2f;    // m; thickness of the layer around the road that receives the shadow
  engine::Transform& transform = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::RaycastDown(transform.Position(), maxHeight, LayerMasks::EngineGround);
  transform.SetRotation(engine::LookRotation(-engine::Vector3Up, vehicle->object->Transform()->Forward()));
  const float height = hit ? hit.distance : maxHeight;
  projector->nearClipPlane = std::max(height - depth / 2, minNearPlane);
  projector->farClipPlane = height + depth / 2;
  SetOpacity(1 - height / maxHeight);
}

void VehicleShadow::SetOpacity(float opacity) const {
  constexpr engine::Color materialColor{0, 0, 0, .85f};  // the same as the projector's material has
  static const engine::PropertyId color = "_Color";
  const float share = opacity * strength;
  engine::PropertyBlock properties;
  // Without this property, the material's own colour applies.
  if (share < 1) properties.SetColor(color, {materialColor.r, materialColor.g, materialColor.b, materialColor.a * share});
  projector->SetPropertyBlock(properties);
}

}  // namespace KovraEngine::Vehicles
