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
    const auto isInName = [&](const std::string& text) { return name.find(text) != name.npos; };
    if (std::ranges::any_of(ignoreNameContains, isInName)) continue;
    const Bounds added = renderer->WorldBounds();
    const bool isEmpty = SqrMagnitude(added.Size()) <= .001f && SqrMagnitude(added.center) <= .001f;  // no mesh yet, at the origin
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

void ExtensionsImage::EnvelopeParent(Ref<engine::Graphic> image) {
  Ref<engine::FitAspect> fitter = SceneObjectExtensions::GetOrAddComponent<engine::FitAspect>(image->object);
  fitter->SetEnabled(false);  // the fitter would override the native size
  image->SetNativeSize();
  image->object->SetActive(true);
  image->SetColor({1, 1, 1, 1});
  const engine::Vector2 size = image->rect.Size();
  fitter->SetEnabled(true);
  fitter->SetAspect(size.x / size.y);
  fitter->SetMode(engine::FitAspect::Mode::EnvelopeParent);
}

// ---- not called by the game yet

void ExtensionsCanvasGroup::Set(Ref<engine::CanvasGroup> group, bool status) {
  group->SetBlocksTouches(status);
  group->SetInteractable(status);
  group->SetAlpha(status ? 1 : 0);
}

}  // namespace Norv::Extensions

// Draws one pixel over another. Both are 0xAABBGGRR, and their colours aren't multiplied by their opacity.
static uint32_t BlendPixel(uint32_t top, uint32_t bottom) {
  const auto channel = [](uint32_t pixel, int shift) { return float(pixel >> shift & 255) / 255; };
  const float topAlpha = channel(top, 24);
  const float bottomAlpha = channel(bottom, 24) * (1 - topAlpha);  // as far as it shows through the top
  const float alpha = topAlpha + bottomAlpha;
  uint32_t blended = uint32_t(std::lround(alpha * 255)) << 24;
  if (alpha == 0) return blended;
  for (int shift : {0, 8, 16}) {
    const float color = (channel(top, shift) * topAlpha + channel(bottom, shift) * bottomAlpha) / alpha;
    blended |= uint32_t(std::lround(color * 255)) << shift;
  }
  return blended;
}

engine::Owned<engine::Texture> ImageHelpers::AlphaBlend(const engine::Texture& aTop, const engine::Texture& aBottom) {
  auto blended = engine::Texture::Create(aTop.Width(), aTop.Height());
  const size_t count = std::min(aTop.pixels.size(), aBottom.pixels.size());
  for (size_t i = 0; i < count; ++i) blended->pixels[i] = BlendPixel(aTop.pixels[i], aBottom.pixels[i]);
  return blended;
}
