#pragma once
#include <vector>
#include "engine/core/Scene.h"
#include "engine/render/CullingGroup.h"

namespace engine {
class Collider;
class MeshRenderer;
}  // namespace engine

namespace KovraEngine {

// Disables the meshes of a track piece that are neither near the race's camera nor visible. Meshes of moving objects always stay
// enabled. The destructor enables everything again.
class TrackPieceCulling {
 public:
  static constexpr const char* TAG = "DoNotCull";  // tag of objects that are never culled; moving objects don't need it
  // withColliders: also disables the colliders while the whole piece is far away
  TrackPieceCulling(engine::SceneObject& piece, engine::Ref<engine::Camera> camera, bool withColliders);
  ~TrackPieceCulling();

 private:
  void AddMeshes(engine::SceneObject& piece);
  void AddColliders(engine::SceneObject& piece);
  // Called when something has become visible, invisible, near or far.
  void OnStateChanged(const engine::CullingGroup::Change& change);        // for a mesh
  void OnMasterStateChanged(const engine::CullingGroup::Change& change);  // for the whole piece: switches its colliders

  engine::CullingGroup cullingGroup;                             // has a sphere around each mesh
  std::vector<engine::Ref<engine::MeshRenderer>> meshRenderers;  // in the order of these spheres
  engine::CullingGroup masterCullingGroup;                       // has one sphere around the whole piece, for the colliders
  std::vector<engine::Ref<engine::Collider>> colliders;
};

// Excludes the meshes of its object, and of the objects below it, from culling.
class DoNotCull : public engine::Component {
 public:
  void AtCreation() override;
};

}  // namespace KovraEngine
