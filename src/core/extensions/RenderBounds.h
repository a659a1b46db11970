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
  // Return the box around several renderers. Those whose names contain one of the texts are left out, except the first one.
  static engine::Bounds GetMergedRenderBounds(
      engine::Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoreNameContains = {});
  static engine::Bounds GetMergedRenderBounds(
      const std::vector<engine::Ref<engine::MeshRenderer>>& meshRenders, const std::vector<std::string>& ignoreNameContains = {});

  // ---- not called by the game yet
  static engine::Bounds GetMergedRenderBounds(const std::vector<engine::Ref<engine::SceneObject>>& sceneObjects);
};

}  // namespace Norv::Extensions
