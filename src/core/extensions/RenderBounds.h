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
  // Returns the box, in world coordinates, around the renderers of an object and its descendants. Leaves out renderers whose
  // objects have a name with one of the ignored parts, except the first renderer.
  static engine::Bounds GetMergedRenderBounds(
      engine::Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoredNameParts = {});
  // The same for a list of renderers.
  static engine::Bounds GetMergedRenderBounds(
      const std::vector<engine::Ref<engine::MeshRenderer>>& renderers, const std::vector<std::string>& ignoredNameParts = {});

  // ---- not called by the game yet
  // Returns the box around all renderers of these objects and their descendants.
  static engine::Bounds GetMergedRenderBounds(const std::vector<engine::Ref<engine::SceneObject>>& sceneObjects);
};

}  // namespace Norv::Extensions
