#include "game/race/track/TrackPieceCulling.h"
#include "core/motion/Movers.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

using engine::CullingGroup, engine::MeshRenderer, engine::Scope, engine::Ref;

namespace KovraEngine {

REGISTER(DoNotCull);

static constexpr float nearDistance = 174;  // m from the camera, in any direction

// CullingGroup divides distances into bands. Band 0 ends at nearDistance.
static bool IsNear(const CullingGroup::Change& change) { return change.band == 0; }

static void ExcludeFromCulling(engine::SceneObject& object) {
  object.tag = TrackPieceCulling::TAG;
  for (const auto& child : object.Children()) ExcludeFromCulling(*child);
}

void DoNotCull::AtCreation() { ExcludeFromCulling(*object); }

// Returns false for objects that can move out of their bounding sphere, that are excluded from culling, or that are off anyway.
static bool CanBeCulled(const MeshRenderer& renderer) {
  engine::SceneObject& object = *renderer.object;
  const bool canMove = object.Get<engine::RigidBody>(Scope::Ancestors) || object.Get<MoveTowards>(Scope::Ancestors);
  return renderer.IsEnabled() && object.tag != TrackPieceCulling::TAG && !canMove;
}

TrackPieceCulling::TrackPieceCulling(engine::SceneObject& piece, Ref<engine::Camera> camera, bool withColliders) {
  for (CullingGroup* group : {&cullingGroup, &masterCullingGroup}) {
    group->camera = camera;
    group->SetBands({nearDistance});
  }
  cullingGroup.changed = engine::To<&TrackPieceCulling::OnStateChanged>(this);
  masterCullingGroup.changed = engine::To<&TrackPieceCulling::OnMasterStateChanged>(this);
  AddMeshes(piece);
  if (withColliders) AddColliders(piece);
}

TrackPieceCulling::~TrackPieceCulling() {
  for (const auto& renderer : meshRenderers)
    if (renderer) renderer->SetEnabled(true);
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(true);
}

void TrackPieceCulling::AddMeshes(engine::SceneObject& piece) {
  std::vector<CullingGroup::Sphere> spheres;
  for (const Ref<MeshRenderer>& renderer : piece.All<MeshRenderer>(Scope::Descendants)) {
    if (!CanBeCulled(*renderer)) continue;
    meshRenderers.push_back(renderer);
    spheres.push_back(CullingGroup::Sphere::Around(renderer->WorldBounds()));
  }
  cullingGroup.SetSpheres(std::move(spheres));
}

// Adds the colliders, and a sphere around all meshes that can be culled. Without such meshes, the colliders stay enabled.
void TrackPieceCulling::AddColliders(engine::SceneObject& piece) {
  if (meshRenderers.empty()) return;
  colliders = piece.All<engine::Collider>(Scope::Descendants);
  engine::Bounds bounds = meshRenderers.front()->WorldBounds();
  for (const auto& renderer : meshRenderers) bounds.Encapsulate(renderer->WorldBounds());
  masterCullingGroup.SetSpheres({CullingGroup::Sphere::Around(bounds)});
}

void TrackPieceCulling::OnStateChanged(const CullingGroup::Change& change) {
  const Ref<MeshRenderer> renderer = meshRenderers[size_t(change.index)];
  if (renderer) renderer->SetEnabled(IsNear(change) || change.isVisible);  // the shadow of a near mesh may be visible without it
}

void TrackPieceCulling::OnMasterStateChanged(const CullingGroup::Change& change) {
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(IsNear(change));
}

}  // namespace KovraEngine
