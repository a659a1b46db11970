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
// enabled. `withColliders` also disables the colliders while the whole piece is far away. The destructor enables everything again.
class TrackPieceCulling {
 public:
  static constexpr const char* TAG = "DoNotCull";  // tag of objects that are never culled, besides moving ones
  TrackPieceCulling(engine::SceneObject& piece, engine::Ref<engine::Camera> camera, bool withColliders);
  ~TrackPieceCulling();

 private:
  void OnStateChanged(const engine::CullingGroup::Change& change);        // the state of a mesh has changed
  void OnMasterStateChanged(const engine::CullingGroup::Change& change);  // the state of the whole piece has changed
  void AddMeshes(engine::SceneObject& piece);
  void AddWholePiece(engine::SceneObject& piece);
  std::vector<engine::Ref<engine::MeshRenderer>> meshRenderers;  // in the order of cullingGroup's spheres
  std::vector<engine::Ref<engine::Collider>> colliders;
  engine::CullingGroup cullingGroup;        // has a sphere around each mesh
  engine::CullingGroup masterCullingGroup;  // has one sphere around the whole piece, for the colliders
};

// Excludes the meshes of its object, and of the objects below it, from culling.
class DoNotCull : public engine::Component {
 public:
  void AtCreation() override;
};

}  // namespace KovraEngine
