#pragma once
#include "engine/core/Scene.h"
#include "engine/render/CullingGroup.h"

namespace engine {
class Collider;
class MeshRenderer;
}  // namespace engine

namespace KovraEngine {

// Watches a track piece for the race's camera. Meshes that are neither near nor in view are off; so are the colliders of a piece
// that says so, while all of it is far. Letting it go puts everything on again.
class TrackPieceCulling {
 public:
  static constexpr const char* TAG = "DoNotCull";  // of objects that it leaves alone, as whatever moves
  TrackPieceCulling(engine::SceneObject& piece, engine::Ref<engine::Camera> camera, bool withColliders);
  ~TrackPieceCulling();

 private:
  void OnStateChanged(const engine::CullingGroup::Change& change);
  void OnMasterStateChanged(const engine::CullingGroup::Change& change);
  void WatchMeshes(engine::SceneObject& piece);
  void WatchWhole(engine::SceneObject& piece);
  std::vector<engine::Ref<engine::MeshRenderer>> meshRenderers;  // one for each sphere
  std::vector<engine::Ref<engine::Collider>> colliders;
  engine::CullingGroup cullingGroup, masterCullingGroup;
};

// On an object of a piece: neither its meshes nor those below it are ever switched off.
class DoNotCull : public engine::Component {
 public:
  void AtCreation() override;
};

}  // namespace KovraEngine
