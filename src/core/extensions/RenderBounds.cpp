#include "core/extensions/RenderBounds.h"
#include "engine/render/Renderer.h"

using engine::Bounds, engine::MeshRenderer, engine::Ref, engine::SqrMagnitude;

namespace Norv::Extensions {

Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    const std::vector<Ref<MeshRenderer>>& meshRenders, const std::vector<std::string>& ignoreNameContains) {
  if (meshRenders.empty()) return {};
  Bounds bounds = meshRenders[0]->WorldBounds();  // always counts, so that an object whose parts are all ignored has a box, too
  for (const Ref<MeshRenderer>& renderer : meshRenders) {
    const std::string& name = renderer->object->name;
    const auto isInName = [&](const std::string& text) { return name.find(text) != name.npos; };
    if (std::ranges::any_of(ignoreNameContains, isInName)) continue;
    const Bounds added = renderer->WorldBounds();
    constexpr float maxSquare = .001f;                                                                        // m²
    const bool isEmpty = SqrMagnitude(added.Size()) <= maxSquare && SqrMagnitude(added.center) <= maxSquare;  // no mesh yet
    if (!isEmpty) bounds.Encapsulate(added);
  }
  return bounds;
}
Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoreNameContains) {
  return GetMergedRenderBounds(sceneObject->All<MeshRenderer>(engine::Scope::Descendants), ignoreNameContains);
}
Bounds ExtensionsSceneObject::GetMergedRenderBounds(const std::vector<Ref<engine::SceneObject>>& sceneObjects) {
  std::vector<Ref<MeshRenderer>> all;
  for (const auto& object : sceneObjects)
    for (const auto& renderer : object->All<MeshRenderer>(engine::Scope::Descendants))
      if (std::ranges::find(all, renderer) == all.end()) all.push_back(renderer);
  return GetMergedRenderBounds(all);
}

}  // namespace Norv::Extensions
