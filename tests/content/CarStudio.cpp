#include "tests/content/CarStudio.h"
#include <algorithm>
#include <cstdlib>
#include "engine/storage/Files.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"

using namespace engine;

namespace studio {

Studio::Studio() {
  camera->SetEnabled(false);
  camera->clear = Camera::Clear::Color;
  camera->background = background;
  sun->intensity = .6f;
}

Owned<Texture> Studio::Picture(SceneObject& car, const View& view, float nearPlane) {
  // The light in which players see their cars
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  Ref<Thumbnail> framing = car.Get<Thumbnail>();
  if (!framing) framing = car.Add<Thumbnail>();
  framing->angleY = view.side;
  framing->angleX = view.up;
  framing->pixelWidth = width;
  framing->pixelHeight = height;
  framing->pixelPadding = 8;
  constexpr float sunAside = 40;  // degrees from the camera
  sun->object->Transform()->SetEulerAngles({50, view.side + 180 - sunAside, 0});
  framing->SetCamera(*camera);
  camera->fieldOfView = 25;  // the car appears larger than in a thumbnail
  camera->nearPlane = nearPlane;

  const Ref<RenderTexture> target = RenderTexture::Borrow(width, height, /*samples=*/8);
  camera->target = target;
  camera->Render();
  camera->target = nullptr;
  Owned<Texture> picture = target->Read();
  RenderTexture::GiveBack(target);
  return picture;
}

int ChannelDifference(uint32_t a, uint32_t b) {
  int largest = 0;
  for (int shift : {0, 8, 16}) largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return largest;
}

bool IsCar(const Texture& picture, uint32_t pixel) {
  constexpr int noise = 6;  // the camera's effects also change a plain background a little
  return ChannelDifference(pixel, picture.pixels[0]) > noise;
}

void Sheet::Save(const std::string& name) const {
  const char* const album = getenv("VEXA_ROAD_ALBUM");
  if (!album || pictures.empty()) return;
  constexpr int labelHeight = 22, rowHeight = height + labelHeight;  // pixels
  const int rows = (int(pictures.size()) + columns - 1) / columns;
  const Owned<Texture> sheet = Texture::Create(width * columns, rowHeight * rows);
  std::ranges::fill(sheet->pixels, background.Packed() | 0xFF000000);
  for (size_t i = 0; i < pictures.size(); ++i) {  // row 0 of a texture is at its bottom
    const auto& [label, picture] = pictures[i];
    const int left = int(i) % columns * width, bottom = (rows - 1 - int(i) / columns) * rowHeight;
    const Owned<Texture> text = ThumbnailGenerator::RenderLabel(width, labelHeight, label);
    for (int x = 0; x < width; ++x) {
      for (int y = 0; y < height; ++y) sheet->At(left + x, bottom + labelHeight + y) = picture->At(x, y) | 0xFF000000;
      for (int y = 0; y < labelHeight; ++y)
        if (text->At(x, y) >> 24 > 100) sheet->At(left + x, bottom + y) = 0xFFFFFFFF;
    }
  }
  Files::WriteAllBytes(std::string(album) + "/" + name + ".png", sheet->EncodePng({.withAlpha = false}));
}

}  // namespace studio
