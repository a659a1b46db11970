#include "core/extensions/RenderBounds.h"
#include "engine/render/Renderer.h"

using engine::Bounds, engine::MeshRenderer, engine::Ref, engine::SqrMagnitude;

namespace Norv::Extensions {

Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    const std::vector<Ref<MeshRenderer>>& renderers, const std::vector<std::string>& ignoredNameParts) {
  if (renderers.empty()) return {};
  Bounds bounds = renderers[0]->WorldBounds();  // always counts, so that an object whose parts are all ignored has a box, too
  for (const Ref<MeshRenderer>& renderer : renderers) {
    const std::string& name = renderer->object->name;
    const auto isInName = [&](const std::string& text) { return name.find(text) != name.npos; };
    if (std::ranges::any_of(ignoredNameParts, isInName)) continue;

    // A renderer without a mesh has an empty box at the origin, which doesn't count.
    const Bounds added = renderer->WorldBounds();
    constexpr float maxSquare = .001f;  // m²
    const bool isEmpty = SqrMagnitude(added.Size()) <= maxSquare && SqrMagnitude(added.center) <= maxSquare;
    if (!isEmpty) bounds.Encapsulate(added);
  }
  return bounds;
}
Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoredNameParts) {
  return GetMergedRenderBounds(sceneObject->All<MeshRenderer>(engine::Scope::Descendants), ignoredNameParts);
}
Bounds ExtensionsSceneObject::GetMergedRenderBounds(const std::vector<Ref<engine::SceneObject>>& sceneObjects) {
  std::vector<Ref<MeshRenderer>> all;
  for (const auto& object : sceneObjects)
    for (const auto& renderer : object->All<MeshRenderer>(engine::Scope::Descendants))
      if (std::ranges::find(all, renderer) == all.end()) all.push_back(renderer);
  return GetMergedRenderBounds(all);
}

}  // namespace Norv::Extensions
