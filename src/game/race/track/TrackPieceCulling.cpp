#include "game/race/track/TrackPieceCulling.h"
#include "core/motion/Spinners.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

using engine::CullingGroup, engine::MeshRenderer, engine::Reach, engine::Ref;

namespace KovraEngine {

REGISTER(DoNotCull);

static void Mark(engine::SceneObject& object) {
  object.tag = TrackPieceCulling::TAG;
  for (const auto& child : object.Children()) Mark(*child);
}
void DoNotCull::AtCreation() { Mark(*object); }

static bool StaysInPlace(const MeshRenderer& renderer) {
  engine::SceneObject& object = *renderer.object;
  return renderer.IsEnabled() && object.tag != TrackPieceCulling::TAG && !object.Get<engine::RigidBody>(Reach::Above) &&
      !object.Get<MoveTowards>(Reach::Above);
}

TrackPieceCulling::TrackPieceCulling(engine::SceneObject& piece, Ref<engine::Camera> camera, bool withColliders) {
  for (CullingGroup* group : {&cullingGroup, &masterCullingGroup}) {
    group->camera = camera;
    group->SetReference(camera->object->Transform());
    group->SetBands({174, 348, 1074, 1740});
  }
  cullingGroup.changed = engine::To<&TrackPieceCulling::OnStateChanged>(this);
  masterCullingGroup.changed = engine::To<&TrackPieceCulling::OnMasterStateChanged>(this);
  WatchMeshes(piece);
  if (withColliders) WatchWhole(piece);
}
TrackPieceCulling::~TrackPieceCulling() {
  for (const auto& renderer : meshRenderers)
    if (renderer) renderer->SetEnabled(true);
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(true);
}

void TrackPieceCulling::WatchMeshes(engine::SceneObject& piece) {
  std::vector<CullingGroup::Sphere> spheres;
  for (const Ref<MeshRenderer>& renderer : piece.All<MeshRenderer>(Reach::Below)) {
    if (!StaysInPlace(*renderer)) continue;
    const engine::Bounds bounds = renderer->WorldBounds();
    meshRenderers.push_back(renderer);
    spheres.push_back({bounds.center, engine::Magnitude(bounds.extents)});
  }
  cullingGroup.SetSpheres(std::move(spheres));
}
void TrackPieceCulling::WatchWhole(engine::SceneObject& piece) {
  colliders = piece.All<engine::Collider>(Reach::Below);
  if (meshRenderers.empty()) return;
  engine::Bounds total = meshRenderers.front()->WorldBounds();
  for (const auto& renderer : meshRenderers) total.Encapsulate(renderer->WorldBounds());
  masterCullingGroup.SetSpheres({{total.center, engine::Magnitude(total.extents)}});
}

void TrackPieceCulling::OnStateChanged(const CullingGroup::Change& change) {
  if (const Ref<MeshRenderer> renderer = meshRenderers[size_t(change.index)])
    renderer->SetEnabled(change.band == 0 || change.isVisible);
}
void TrackPieceCulling::OnMasterStateChanged(const CullingGroup::Change& change) {
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(change.band == 0);
}

}  // namespace KovraEngine
