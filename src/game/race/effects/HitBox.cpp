/*
 * Copies a car's hull collider onto a new object beside the hull, under the same parent, so that
 * local position and rotation carry over unchanged and only the scale differs.
 */
#include "game/race/effects/HitBox.h"
#include "engine/core/Transform.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine::Effects {

Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale) {
  const Ref<engine::MeshCollider> hull = car.vehicle ? car.vehicle->MeshCollider : nullptr;
  if (!hull) return nullptr;
  const engine::Transform& hullTransform = *hull->object->Transform();
  const Ref<engine::SceneObject> hitBox = engine::SceneObject::Create(name, hull->object->Parent());
  // Switched off before the collider is added, so that the half-configured hull takes no part in
  // collisions. The caller has to activate it.
  hitBox->SetActive(false);
  hitBox->layer = hull->object->layer;
  hitBox->Transform()->SetLocalPosition(hullTransform.LocalPosition());
  hitBox->Transform()->SetLocalRotation(hullTransform.LocalRotation());
  hitBox->Transform()->SetLocalScale(hullTransform.LocalScale() * scale);
  const Ref<engine::MeshCollider> collider = hitBox->Add<engine::MeshCollider>();
  collider->SetMaterial(hull->Material());
  collider->SetMesh(hull->Mesh());
  collider->SetConvex(hull->IsConvex());
  return collider;
}

}  // namespace KovraEngine::Effects
