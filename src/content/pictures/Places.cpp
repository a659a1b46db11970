// Places: photographs of the game's own roads, and the background of all screens.
#include "content/pictures/Places.h"
#include "content/LinearColor.h"
#include "engine/core/Assets.h"
#include "engine/core/Split.h"
#include "engine/interface/Sprites.h"
#include "engine/storage/Files.h"

using namespace engine;

namespace content {
namespace places {
namespace {

constexpr Place allPlaces[] = {
    // name, area, hour, letter of the straight road (see Place), car
    {"title", Area::RaisedFreeway, Hour::Dusk, 2, "gtx"},
    {"river", Area::River, Hour::Dusk, 2},
    {"docks", Area::Docks, Hour::HighCloud, 2},
    {"mountain", Area::Mountain, Hour::Snow, 2},
    {"downtown", Area::Downtown, Hour::Night, 2},
    {"industry", Area::Industry, Hour::Smog, 2},
    {"quarry", Area::Quarry, Hour::Day, 2},
    {"ridge", Area::Mountain, Hour::Twilight, 1},
    {"raised", Area::RaisedFreeway, Hour::Day, 2},
    {"icefury", Area::Ice, Hour::Twilight, 1},
    {"freeway", Area::Freeway, Hour::Day, 2},
    {"rampage", Area::Downtown, Hour::Dusk, 1},
    {"icerush", Area::Ice, Hour::Frost, 2},
    {"proving", Area::Docks, Hour::Dusk, 1},
    {"canyon", Area::Quarry, Hour::Dusk, 1},
    {"gutter", Area::River, Hour::HighCloud, 1},
    {"fearless", Area::Freeway, Hour::Dusk, 1},
    {"blackout", Area::Industry, Hour::Night, 1},
    {"neon", Area::RaisedFreeway, Hour::Night, 1},
    {"hero", Area::River, Hour::Night, 2},
    {"tunnel", Area::Tunnel, Hour::Tunnel, 2},
    {"bunker", Area::Bunker, Hour::Tunnel, 2},
};

// Returns the middle of a photo, as large as possible with the proportions of the drawing.
Owned<Texture> CropFor(const Drawing& d, Texture& photo) {
  const float scale = std::min(float(photo.Width()) / float(d.pixelWidth), float(photo.Height()) / float(d.pixelHeight));
  const int width = int(float(d.pixelWidth) * scale), height = int(float(d.pixelHeight) * scale);
  const int left = (photo.Width() - width) / 2, bottom = (photo.Height() - height) / 2;
  Owned<Texture> cropped = Texture::Create(width, height);
  for (int y = 0; y < height; ++y) std::copy_n(&photo.At(left, bottom + y), width, &cropped->At(0, y));
  return cropped;
}

// Fills a drawing with the middle of a photo. blur: width of the blocks of pixels that become one. Returns false if there is no
// photo, since the game was built on a computer without graphics.
bool DrawPhoto(Drawing& d, const std::string& name, int blur = 1) {
  const std::string file = BuiltPath("photos/" + name + ".jpg");
  const Owned<Texture> photo = file.empty() ? nullptr : Texture::Decode(Files::ReadAllBytes(file), file);
  if (!photo) return false;
  const Owned<Texture> picture = CropFor(d, *photo);
  if (blur > 1) picture->Resize(std::max(d.pixelWidth / blur, 2), std::max(d.pixelHeight / blur, 2));
  picture->Resize(d.pixelWidth, d.pixelHeight);
  for (size_t i = 0; i < d.pixels.size(); ++i) {
    const int column = int(i) % d.pixelWidth, row = int(i) / d.pixelWidth;
    const uint32_t pixel = picture->At(column, d.pixelHeight - 1 - row);  // textures begin with the bottom row
    d.pixels[i] = Vector4(float(pixel & 255), float(pixel >> 8 & 255), float(pixel >> 16 & 255), 255) / 255.f;
  }
  return true;
}

// Returns the picture of a place. "place/river12" has round corners.
Sprite PlaceSprite(std::string_view kind, float corner, Color) {
  const Place* place = std::ranges::find(allPlaces, kind, &Place::name);
  if (place == std::end(allPlaces)) return {};
  return {.kind = Sprite::Free, .paint = [place, corner](Drawing& d) {
            if (!DrawPhoto(d, std::string(place->name))) {
              const Scheme air = SchemeOf(place->area, place->hour);
              d.Fill(Path::Rectangle(0, 0, d.width, d.height),
                  Paint::Down(LinearToSrgb(air.skyHigh), LinearToSrgb(air.skyLow), 0, d.height));
            }
            if (corner > 0) d.EraseOutside(Path::Rectangle(0, 0, d.width, d.height, corner));
          }};
}

// Returns the background of all screens: the photo "rampage", downtown at dusk, out of focus, so that it doesn't compete with the
// panels.
Sprite Backdrop(std::string_view, float, Color) {
  return {.kind = Sprite::Free, .detail = .25f, .paint = [](Drawing& d) {
            if (!DrawPhoto(d, "rampage", /*blur=*/4))
              d.Fill(
                  Path::Rectangle(0, 0, d.width, d.height), Paint::Down(Color::Hex(0x3A4258), Color::Hex(0x141C29), 0, d.height));
            const Color dark = Color::Hex(0x0C1016);
            d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Down(dark.Alpha(.2f), dark.Alpha(.92f), 0, d.height * .85f));
          }};
}

const SpriteFamily placeFamily("place", &PlaceSprite);
const SpriteFamily backdropFamily("backdrop", &Backdrop);

}  // namespace
}  // namespace places

std::span<const Place> Places() { return places::allPlaces; }

std::string PlaceOfTrack(std::string_view level) {
  static constexpr std::pair<std::string_view, const char*> placesByCode[] = {{"RVR", "river"}, {"DKS", "docks"},
      {"DTN", "downtown"}, {"FWY", "freeway"}, {"RFW", "raised"}, {"IND", "industry"}, {"QRY", "quarry"}, {"TUN", "tunnel"},
      {"MTN", "mountain"}, {"BNK", "bunker"}};
  // Tracks such as "track_LA_IND_quarryEndless" lead through a quarry, although the code says industry.
  if (level.find("quarry") != level.npos) return "quarry";
  for (const std::string& word : Split(level, '_'))
    for (const auto& [code, place] : placesByCode)
      if (word == code) return place;
  return "river";
}

}  // namespace content
