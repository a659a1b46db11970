#include "core/extensions/ImageExtensions.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Layout.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

using engine::Bounds, engine::MeshRenderer, engine::Ref, engine::SqrMagnitude;

namespace Norv::Extensions {

Bounds ExtensionsSceneObject::GetMergedRenderBounds(
    const std::vector<Ref<MeshRenderer>>& meshRenders, const std::vector<std::string>& ignoreNameContains) {
  if (meshRenders.empty()) return {};
  Bounds bounds = meshRenders[0]->WorldBounds();  // counts even if it is ignored, so that there always is a box
  for (const Ref<MeshRenderer>& renderer : meshRenders) {
    const std::string& name = renderer->object->name;
    if (std::ranges::any_of(ignoreNameContains, [&](const std::string& text) { return name.find(text) != name.npos; })) continue;
    const Bounds rendererBounds = renderer->WorldBounds();
    // Skips empty boxes at the origin.
    if (SqrMagnitude(rendererBounds.Size()) > .001f || SqrMagnitude(rendererBounds.center) > .001f)
      bounds.Encapsulate(rendererBounds);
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

void ExtensionsImage::EnvelopeParent(Ref<engine::Graphic> image) {
  Ref<engine::FitAspect> fitter = SceneObjectExtensions::GetOrAddComponent<engine::FitAspect>(image->object);
  fitter->SetEnabled(false);
  image->SetNativeSize();
  image->object->SetActive(true);
  image->SetColor({1, 1, 1, 1});
  const engine::Vector2 size = image->rect.Size();
  fitter->SetEnabled(true);
  fitter->SetAspect(size.x / size.y);
  fitter->SetMode(engine::FitAspect::Mode::EnvelopeParent);
}

void ExtensionsCanvasGroup::Set(Ref<engine::CanvasGroup> group, bool status) {
  group->SetBlocksTouches(status);
  group->SetInteractable(status);
  group->SetAlpha(status);
}

}  // namespace Norv::Extensions

engine::Owned<engine::Texture> ImageHelpers::AlphaBlend(const engine::Texture& aTop, const engine::Texture& aBottom) {
  auto blended = engine::Texture::Create(aTop.Width(), aTop.Height());
  for (size_t i = 0; i < std::min(aTop.pixels.size(), aBottom.pixels.size()); ++i) {
    auto channel = [i](const engine::Texture& texture, int shift) { return float(texture.pixels[i] >> shift & 255) / 255; };
    const float topAlpha = channel(aTop, 24), bottomAlpha = channel(aBottom, 24) * (1 - topAlpha), alpha = topAlpha + bottomAlpha;
    uint32_t pixel = uint32_t(std::lround(alpha * 255)) << 24;
    for (int shift : {0, 8, 16})
      if (alpha > 0)
        pixel |= uint32_t(std::lround((channel(aTop, shift) * topAlpha + channel(aBottom, shift) * bottomAlpha) / alpha * 255))
            << shift;
    blended->pixels[i] = pixel;
  }
  return blended;
}
