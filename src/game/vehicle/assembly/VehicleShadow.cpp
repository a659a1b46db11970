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
static constexpr float wreckNearPlane = .23f;  // m

void VehicleShadow::AtFirstFrame() {
  vehicle = object->Get<Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  projector = object->Get<engine::Projector>();
  maxRange = projector->farClipPlane;
  ShadowProjectionManager::Add(projector);
}

void VehicleShadow::EachFrame() {
  if (!vehicle || !vehicle->TransformCollider) return;
  engine::Projector& shadow = *projector;
  SetDarkness(shadow, 1);
  const Ref<DriftHandling> handling = object->Get<DriftHandling>(engine::Scope::Ancestors);
  if (handling && !handling->IsTouchingGround() && !vehicle->IsCrashed()) return ProjectFromAir(shadow, *vehicle);
  const Vector3 up = vehicle->TransformCollider->Up();
  object->Transform()->SetLocalEulerAngles({up.y > 0 ? 90.f : -90.f, 0, 0});
  shadow.nearClipPlane = vehicle->IsCrashed() ? wreckNearPlane : minNearPlane;  // otherwise the floor of wrecks would be black
  shadow.farClipPlane = engine::Lerp(shadow.nearClipPlane, maxRange, 1 - std::max(std::abs(up.x), std::abs(up.z)));
}

void VehicleShadow::SetDarkness(engine::Projector& shadow, float opacity) const {
  constexpr engine::Color fullColor{0, 0, 0, .85f};
  static const engine::PropertyId color = "_Color";
  engine::PropertyBlock properties;
  if (opacity * strength < 1) properties.SetColor(color, {fullColor.r, fullColor.g, fullColor.b, fullColor.a * opacity * strength});
  shadow.SetPropertyBlock(properties);
}

void VehicleShadow::ProjectFromAir(engine::Projector& shadow, const Vehicle& vehicle) const {
  constexpr float maxHeight = 16, depth = 1.2f;  // m
  engine::Transform& transform = *object->Transform();
  const engine::RaycastHit hit = engine::Physics::RaycastDown(transform.Position(), maxHeight, LayerMasks::EngineGround);
  transform.SetRotation(engine::LookRotation(-engine::Vector3Up, vehicle.object->Transform()->Forward()));
  const float height = hit ? hit.distance : maxHeight;
  shadow.nearClipPlane = std::max(height - depth / 2, minNearPlane);
  shadow.farClipPlane = height + depth / 2;
  SetDarkness(shadow, 1 - height / maxHeight);
}

}  // namespace KovraEngine::Vehicles
