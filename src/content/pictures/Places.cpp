// Places: photographs of the game's own roads, and the background of all screens.
#include "content/pictures/Places.h"
#include "content/LinearColor.h"
#include "engine/core/Assets.h"
#include "engine/core/Split.h"
#include "engine/interface/Sprites.h"
#include "engine/storage/Files.h"

using namespace engine;

namespace content {
namespace {

constexpr Place allPlaces[] = {
    // name, area, hour, variant of the straight road, car
    {"title", Area::RaisedFreeway, Hour::Dusk, 3, "gtx"},
    {"river", Area::River, Hour::Dusk, 3},
    {"docks", Area::Docks, Hour::HighCloud, 3},
    {"mountain", Area::Mountain, Hour::Snow, 3},
    {"downtown", Area::Downtown, Hour::Night, 3},
    {"industry", Area::Industry, Hour::Smog, 3},
    {"quarry", Area::Quarry, Hour::Day, 3},
    {"ridge", Area::Mountain, Hour::Twilight, 2},
    {"raised", Area::RaisedFreeway, Hour::Day, 3},
    {"icefury", Area::Ice, Hour::Twilight, 2},
    {"freeway", Area::Freeway, Hour::Day, 3},
    {"rampage", Area::Downtown, Hour::Dusk, 2},
    {"icerush", Area::Ice, Hour::Frost, 3},
    {"proving", Area::Docks, Hour::Dusk, 2},
    {"canyon", Area::Quarry, Hour::Dusk, 2},
    {"gutter", Area::River, Hour::HighCloud, 2},
    {"fearless", Area::Freeway, Hour::Dusk, 2},
    {"blackout", Area::Industry, Hour::Night, 2},
    {"neon", Area::RaisedFreeway, Hour::Night, 2},
    {"hero", Area::River, Hour::Night, 3},
    {"tunnel", Area::Tunnel, Hour::Tunnel, 3},
    {"bunker", Area::Bunker, Hour::Tunnel, 3},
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
// photo, as in a game that was built on a computer without graphics.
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

// Fills a drawing with a place's photo, or with the colours of the sky there if there is no photo. cornerRadius: in units
void PaintPlace(Drawing& d, const Place& place, float cornerRadius) {
  if (!DrawPhoto(d, std::string(place.name))) {
    const Scheme air = SchemeOf(place.area, place.hour);
    const Paint sky = Paint::Down(LinearToSrgb(air.skyHigh), LinearToSrgb(air.skyLow), 0, d.height);
    d.Fill(Path::Rectangle(0, 0, d.width, d.height), sky);
  }
  if (cornerRadius > 0) d.EraseOutside(Path::Rectangle(0, 0, d.width, d.height, cornerRadius));
}

// Returns the picture of a place: "place/river", or "place/river12" with round corners.
Sprite PlacePicture(std::string_view name, float cornerRadius, Color /*color*/) {
  const Place* place = std::ranges::find(allPlaces, name, &Place::name);
  if (place == std::end(allPlaces)) return {};
  return {.kind = Sprite::Free, .paint = [=](Drawing& d) { PaintPlace(d, *place, cornerRadius); }};
}

// Paints the background of all screens: downtown at dusk, dark and out of focus, so that it doesn't compete with the panels.
void PaintBackdrop(Drawing& d) {
  const Path whole = Path::Rectangle(0, 0, d.width, d.height);
  if (!DrawPhoto(d, "rampage", /*blur=*/4)) d.Fill(whole, Paint::Down(Color::Hex(0x3A4258), Color::Hex(0x141C29), 0, d.height));
  const Color dark = Color::Hex(0x0C1016);
  d.Fill(whole, Paint::Down(dark.TimesAlpha(.2f), dark.TimesAlpha(.92f), 0, d.height * .85f));
}

Sprite Backdrop(std::string_view /*kind*/, float /*number*/, Color /*color*/) {
  return {.kind = Sprite::Free, .detail = .25f, .paint = &PaintBackdrop};
}

const SpriteFamily placeFamily("place", &PlacePicture);
const SpriteFamily backdropFamily("backdrop", &Backdrop);

}  // namespace

std::span<const Place> Places() { return allPlaces; }

std::string PlaceOfTrack(std::string_view track) {
  // Tracks such as "track_LA_IND_quarryEndless" lead through a quarry, although the code says industry.
  if (track.find("quarry") != track.npos) return "quarry";

  static constexpr std::pair<std::string_view, const char*> placesByCode[] = {
      {"RVR", "river"},
      {"DKS", "docks"},
      {"DTN", "downtown"},
      {"FWY", "freeway"},
      {"RFW", "raised"},
      {"IND", "industry"},
      {"QRY", "quarry"},
      {"TUN", "tunnel"},
      {"MTN", "mountain"},
      {"BNK", "bunker"},
  };
  for (const std::string& word : Split(track, '_'))
    for (const auto& [code, place] : placesByCode)
      if (word == code) return place;
  return "river";
}

}  // namespace content
