#include "core/extensions/RenderBounds.h"
#include "engine/render/Renderer.h"

using engine::Bounds, engine::MeshRenderer, engine::Ref, engine::SqrMagnitude;

namespace Norv::Extensions {

// A renderer without a mesh has an empty box at the origin.
static bool IsOfMissingMesh(const Bounds& bounds) {
  constexpr float maxSquare = .001f;  // m²
  return SqrMagnitude(bounds.Size()) <= maxSquare && SqrMagnitude(bounds.center) <= maxSquare;
}

Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    const std::vector<Ref<MeshRenderer>>& renderers, const std::vector<std::string>& ignoredNameParts) {
  if (renderers.empty()) return {};
  Bounds merged = renderers[0]->WorldBounds();  // always counts, so that an object whose parts are all ignored has a box, too
  for (const Ref<MeshRenderer>& renderer : renderers) {
    const std::string& name = renderer->object->name;
    const auto isInName = [&](const std::string& part) { return name.find(part) != name.npos; };
    const Bounds bounds = renderer->WorldBounds();
    if (!std::ranges::any_of(ignoredNameParts, isInName) && !IsOfMissingMesh(bounds)) merged.Encapsulate(bounds);
  }
  return merged;
}

Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    Ref<engine::SceneObject> sceneObject, const std::vector<std::string>& ignoredNameParts) {
  return GetMergedRenderBounds(sceneObject->All<MeshRenderer>(engine::Scope::Descendants), ignoredNameParts);
}

// ---- not called by the game yet

Bounds ExtensionsSceneObject::GetMergedRenderBounds(const std::vector<Ref<engine::SceneObject>>& sceneObjects) {
  std::vector<Ref<MeshRenderer>> all;
  for (const auto& object : sceneObjects)
    std::ranges::copy(object->All<MeshRenderer>(engine::Scope::Descendants), std::back_inserter(all));
  return GetMergedRenderBounds(all);
}

}  // namespace Norv::Extensions
