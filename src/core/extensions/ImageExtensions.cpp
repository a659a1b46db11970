#include "core/extensions/ImageExtensions.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Layout.h"
#include "engine/render/Texture.h"

using engine::Ref;

namespace Norv::Extensions {

void ExtensionsImage::EnvelopeParent(Ref<engine::Graphic> image) {
  Ref<engine::FitAspect> fitter = SceneObjectExtensions::GetOrAddComponent<engine::FitAspect>(image->object);
  fitter->SetEnabled(false);  // FitAspect would override the native size
  image->SetNativeSize();
  image->object->SetActive(true);
  image->SetColor({1, 1, 1, 1});

  const engine::Vector2 size = image->rect.Size();
  fitter->SetEnabled(true);
  fitter->SetAspect(size.x / size.y);
  fitter->SetMode(engine::FitAspect::Mode::EnvelopeParent);
}

// ---- nothing below is called by the game yet

void ExtensionsCanvasGroup::Set(Ref<engine::CanvasGroup> group, bool status) {
  group->SetBlocksTouches(status);
  group->SetInteractable(status);
  group->SetAlpha(status ? 1 : 0);
}

}  // namespace Norv::Extensions

// Returns one pixel drawn over another. Both are 0xAABBGGRR, and their colours aren't multiplied by their opacity.
static uint32_t BlendPixel(uint32_t top, uint32_t bottom) {
  constexpr int alphaShift = 24;
  const auto channel = [](uint32_t pixel, int shift) { return float(pixel >> shift & 255) / 255; };
  const float topAlpha = channel(top, alphaShift);
  const float bottomAlpha = channel(bottom, alphaShift) * (1 - topAlpha);  // as far as it shows through the top
  const float alpha = topAlpha + bottomAlpha;
  if (alpha == 0) return 0;

  uint32_t blended = uint32_t(std::lround(alpha * 255)) << alphaShift;
  for (int shift : {0, 8, 16}) {  // red, green, blue
    const float color = (channel(top, shift) * topAlpha + channel(bottom, shift) * bottomAlpha) / alpha;
    blended |= uint32_t(std::lround(color * 255)) << shift;
  }
  return blended;
}

engine::Owned<engine::Texture> ImageHelpers::AlphaBlend(const engine::Texture& top, const engine::Texture& bottom) {
  auto blended = engine::Texture::Create(top.Width(), top.Height());
  const size_t count = std::min(top.pixels.size(), bottom.pixels.size());
  for (size_t i = 0; i < count; ++i) blended->pixels[i] = BlendPixel(top.pixels[i], bottom.pixels[i]);
  return blended;
}
