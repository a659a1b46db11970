/*
 * Renders cars to pictures, compares pixels and tiles named pictures into one PNG. A picture is
 * drawn into a borrowed render target and read back into a texture that the caller owns. A sheet
 * collects such textures and composes them only when it is saved, so a run without an album folder
 * skips that work. Pictures and sheet cells share one fixed size, which lets the copying do
 * without scaling or bounds checks.
 */
#include "tests/content/CarStudio.h"
#include <algorithm>
#include <cstdlib>
#include "engine/storage/Files.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"

using namespace engine;

namespace studio {

// ---- the studio

Studio::Studio() {
  camera->SetEnabled(false);  // draws only when asked to
  camera->clear = Camera::Clear::Color;
  camera->background = background;
  sun->intensity = .6f;
}

void Studio::PointAt(SceneObject& car, const View& view) {
  // A car keeps its framing component between pictures, so further views only change its values.
  Ref<Thumbnail> framing = car.Get<Thumbnail>();
  if (!framing) framing = car.Add<Thumbnail>();
  framing->angleY = view.side;
  framing->angleX = view.up;
  framing->pixelWidth = width;
  framing->pixelHeight = height;
  framing->pixelPadding = 8;
  framing->SetCamera(*camera);
  camera->fieldOfView = 25;  // the car appears larger than in a thumbnail

  constexpr float sunAside = 40;  // degrees from the camera
  // Light with a yaw of side + 180 would travel the way the camera looks. For side = 0 the yaw is
  // 140, so shading stays visible.
  sun->object->Transform()->SetEulerAngles({50, view.side + 180 - sunAside, 0});
}

Owned<Texture> Studio::Picture(SceneObject& car, const View& view, float nearPlane) {
  // The light in which players see their cars
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  PointAt(car, view);
  // Set for each picture, so that an unusual value doesn't carry over to the next one.
  camera->nearPlane = nearPlane;

  const Ref<RenderTexture> target = RenderTexture::Borrow(width, height, /*samples=*/8);
  camera->target = target;
  camera->Render();
  camera->target = nullptr;
  // The pixels have to be read before the target goes back, since a later borrower may draw over
  // it.
  Owned<Texture> picture = target->Read();
  RenderTexture::GiveBack(target);
  return picture;
}

// ---- pixels

int ChannelDifference(uint32_t a, uint32_t b) {
  int largest = 0;
  for (const int shift : {0, 8, 16}) {  // red, green, blue
    const int difference = int(a >> shift & 255) - int(b >> shift & 255);
    largest = std::max(largest, std::abs(difference));
  }
  return largest;
}

bool IsCar(const Texture& picture, uint32_t pixel) {
  constexpr int noise = 6;  // the camera's effects also change a plain background a little
  // The corner is background only while the car stays clear of it, which the padding in PointAt
  // provides.
  return ChannelDifference(pixel, picture.pixels[0]) > noise;
}

// ---- sheets

constexpr uint32_t opaque = 0xFF000000;
constexpr uint32_t white = 0xFFFFFFFF;

static void CopyPicture(const Texture& picture, Texture& sheet, int left, int bottom) {
  for (int y = 0; y < picture.Height(); ++y)
    for (int x = 0; x < picture.Width(); ++x) sheet.At(left + x, bottom + y) = picture.At(x, y) | opaque;
}

static void WriteLabel(const std::string& text, int labelHeight, Texture& sheet, int left, int bottom) {
  const Owned<Texture> label = ThumbnailGenerator::RenderLabel(width, labelHeight, text);
  for (int y = 0; y < labelHeight; ++y)
    for (int x = 0; x < width; ++x) {
      const uint32_t alpha = label->At(x, y) >> 24;
      if (alpha > 100) sheet.At(left + x, bottom + y) = white;
    }
}

Owned<Texture> Sheet::Compose() const {
  constexpr int labelHeight = 22, rowHeight = height + labelHeight;  // pixels
  const int count = int(pictures.size());
  // Rounds up: 7 pictures in 3 columns need (7 + 2) / 3 = 3 rows.
  const int rows = (count + columns - 1) / columns;
  Owned<Texture> sheet = Texture::Create(width * columns, rowHeight * rows);
  std::ranges::fill(sheet->pixels, background.Packed() | opaque);
  for (int i = 0; i < count; ++i) {
    const auto& [name, picture] = pictures[size_t(i)];
    const int left = i % columns * width;
    // With 3 rows, picture 0 starts at 2 * 322 = 644 and picture 6 at 0.
    const int bottom = (rows - 1 - i / columns) * rowHeight;  // the first pictures are at the top; textures begin at the bottom
    WriteLabel(name, labelHeight, *sheet, left, bottom);
    CopyPicture(*picture, *sheet, left, bottom + labelHeight);
  }
  return sheet;
}

void Sheet::Save(const std::string& name) const {
  const char* const album = getenv("VEXA_ROAD_ALBUM");
  if (!album || pictures.empty()) return;
  Files::WriteAllBytes(std::string(album) + "/" + name + ".png", Compose()->EncodePng({.withAlpha = false}));
}

}  // namespace studio
