#pragma once
#include <string>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {
class MeshRenderer;
}

namespace Norv::Extensions {

struct ExtensionsSceneObject {
  // Returns the box, in world coordinates, around the meshes of an object and its descendants. Leaves out meshes whose objects have
  // one of the ignored parts in their name, except the first mesh.
  static engine::Bounds GetMergedRenderBounds(
      engine::Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoredNameParts = {});
  // Does the same for a list of renderers.
  static engine::Bounds GetMergedRenderBounds(
      const std::vector<engine::Ref<engine::MeshRenderer>>& renderers, const std::vector<std::string>& ignoredNameParts = {});

  // ---- not called by the game yet
  // Returns the box around all meshes of these objects and their descendants.
  static engine::Bounds GetMergedRenderBounds(const std::vector<engine::Ref<engine::SceneObject>>& sceneObjects);
};

}  // namespace Norv::Extensions
