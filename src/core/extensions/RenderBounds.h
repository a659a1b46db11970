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
  // Return the box, in world coordinates, around several renderers, or around those of an object and its descendants. Renderers
  // whose objects have a name with one of the ignored parts are left out. The first renderer always counts.
  static engine::Bounds GetMergedRenderBounds(
      engine::Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoredNameParts = {});
  static engine::Bounds GetMergedRenderBounds(
      const std::vector<engine::Ref<engine::MeshRenderer>>& renderers, const std::vector<std::string>& ignoredNameParts = {});

  // ---- not called by the game yet
  // Returns the box around all renderers of these objects and their descendants.
  static engine::Bounds GetMergedRenderBounds(const std::vector<engine::Ref<engine::SceneObject>>& sceneObjects);
};

}  // namespace Norv::Extensions
