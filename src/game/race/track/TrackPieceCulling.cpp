#include "game/race/track/TrackPieceCulling.h"
#include "core/motion/TemplateMotions.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

using engine::CullingGroup, engine::MeshRenderer, engine::Scope, engine::Ref;

namespace KovraEngine {

REGISTER(DoNotCull);

static constexpr float alwaysDrawnDistance = 174;  // m from the camera, in any direction

static void ExcludeFromCulling(engine::SceneObject& object) {
  object.tag = TrackPieceCulling::TAG;
  for (const auto& child : object.Children()) ExcludeFromCulling(*child);
}

void DoNotCull::AtCreation() { ExcludeFromCulling(*object); }

// Returns false for objects that can move out of their bounding sphere, and for objects that are excluded from culling.
static bool CanBeCulled(const MeshRenderer& renderer) {
  engine::SceneObject& object = *renderer.object;
  return renderer.IsEnabled() && object.tag != TrackPieceCulling::TAG && !object.Get<engine::RigidBody>(Scope::Ancestors) &&
      !object.Get<MoveTowards>(Scope::Ancestors);
}

TrackPieceCulling::TrackPieceCulling(engine::SceneObject& piece, Ref<engine::Camera> camera, bool withColliders) {
  for (CullingGroup* group : {&cullingGroup, &masterCullingGroup}) {
    group->camera = camera;
    group->SetBands({alwaysDrawnDistance, 348, 1074, 1740});  // m; only the first distance has an effect so far
  }
  cullingGroup.changed = engine::To<&TrackPieceCulling::OnStateChanged>(this);
  masterCullingGroup.changed = engine::To<&TrackPieceCulling::OnMasterStateChanged>(this);
  AddMeshes(piece);
  if (withColliders) AddWholePiece(piece);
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
    const engine::Bounds bounds = renderer->WorldBounds();
    meshRenderers.push_back(renderer);
    spheres.push_back({bounds.center, engine::Magnitude(bounds.extents)});
  }
  cullingGroup.SetSpheres(std::move(spheres));
}

void TrackPieceCulling::AddWholePiece(engine::SceneObject& piece) {
  colliders = piece.All<engine::Collider>(Scope::Descendants);
  if (meshRenderers.empty()) return;  // without meshes, there is no sphere for the piece, so the colliders stay enabled
  engine::Bounds bounds = meshRenderers.front()->WorldBounds();
  for (const auto& renderer : meshRenderers) bounds.Encapsulate(renderer->WorldBounds());
  masterCullingGroup.SetSpheres({{bounds.center, engine::Magnitude(bounds.extents)}});
}

static bool IsNear(const CullingGroup::Change& change) { return change.band == 0; }  // within alwaysDrawnDistance

void TrackPieceCulling::OnStateChanged(const CullingGroup::Change& change) {
  if (const Ref<MeshRenderer> renderer = meshRenderers[size_t(change.index)])
    renderer->SetEnabled(IsNear(change) || change.isVisible);
}

void TrackPieceCulling::OnMasterStateChanged(const CullingGroup::Change& change) {
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(IsNear(change));
}

}  // namespace KovraEngine
