#include "engine/interface/LargePictures.h"
#include <algorithm>
#include "engine/interface/Sprites.h"
#include "engine/window/Screen.h"

namespace engine {

DeferredTexture& LargePictures::Get(const std::string& name, const Sprite& sprite, const Size& size) {
  const auto isSimilar = [](int a, int b) {
    constexpr float tolerance = 1.1f;
    return float(std::max(a, b)) < float(std::min(a, b)) * tolerance;
  };
  SizesOfSprite& pictures = sprites[name];
  for (auto& picture : pictures)
    if (isSimilar(picture->Width(), size.width) && isSimilar(picture->Height(), size.height)) return *picture;
  return Add(pictures, sprite, size);
}

// Has a worker thread paint the sprite. But if the sprite is visible in another size, it is painted at once: otherwise it would
// disappear until the thread has finished.
DeferredTexture& LargePictures::Add(SizesOfSprite& pictures, const Sprite& sprite, const Size& size) {
  const bool isVisible =
      std::ranges::any_of(pictures, [](auto& picture) { return !picture->IsUnfinished() && picture->LastShownFrame(); });
  UnloadOldPictures();
  // The reference stays valid in the worker thread, since sprites are kept until the program ends.
  const auto paint = [&sprite, size] { return sprite.Rasterize(size.width, size.height, size.scale); };
  Owned<Texture> finished = isVisible ? paint() : nullptr;
  pictures.emplace_back(new DeferredTexture(size.width, size.height, paint, std::move(finished)));
  pictures.back()->filter = TextureFilter::Bilinear;
  return *pictures.back();
}

// Unloads the pictures that were shown longest ago, if all together take too much memory. They are painted again when they are next
// needed.
void LargePictures::UnloadOldPictures() {
  std::vector<DeferredTexture*> loaded;
  int64_t pixels = 0;
  for (auto& [name, pictures] : sprites)
    for (auto& picture : pictures)
      if (picture->LastShownFrame()) {  // only such pictures take memory
        loaded.push_back(picture.get());
        pixels += picture->Width() * picture->Height();
      }

  constexpr float maxScreens = 6;  // the pictures may have as many pixels as this number of screens
  const Vector2 screen = Screen::InterfaceSize();
  const int64_t maxPixels = int64_t(maxScreens * screen.x * screen.y);
  std::ranges::sort(loaded, {}, &DeferredTexture::LastShownFrame);
  for (size_t i = 0; i < loaded.size() && pixels > maxPixels; ++i) {
    pixels -= loaded[i]->Width() * loaded[i]->Height();
    loaded[i]->Unload();
  }
}

}  // namespace engine
