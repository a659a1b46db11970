// Pictures of live events. Each event has its own place and hour, its car, and the character who invites the player. A picture's
// name consists of its owner and its use: "Daily_Takedown_ThumbBackground", "Char_Vorlan_CarOverlay".
#include "content/pictures/CarPhotos.h"
#include "content/pictures/Painted.h"
#include "engine/core/Text.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/series/SeriesRaces.h"

using namespace engine;

namespace content::eventtextures {
namespace {

struct Look {
  std::string_view name, place, car, host;
};
// The first entry with which the picture's name begins is used.
constexpr Look looks[] = {
    {"Daily_Distance_Siberia", "icerush", "iceram", ""},
    {"Daily_Distance_morvenaIndustrialPanic", "industry", "agera", ""},
    {"Daily_Distance_morvenaLandslideSiege", "quarry", "chargerOffroad", ""},
    {"Daily_Distance_morvenaRidgeRunner", "ridge", "agera", ""},
    {"Daily_Distance", "raised", "skylineR34", ""},
    {"Daily_Takedown_Siberia", "icefury", "crownOffroad", ""},
    {"Daily_Takedown_calvexCanyon", "canyon", "supersnake", ""},
    {"Daily_Takedown_calvexGutterRun", "gutter", "gtx", ""},
    {"Daily_Takedown_calvexRidgeRunner", "fearless", "eleanor", ""},
    {"Daily_Takedown", "rampage", "chargerdaytona", ""},
    {"Char_Vorlan", "freeway", "vorlan", "Vorlan"},
    {"Vorlan", "freeway", "vorlan", "Vorlan"},
    {"Char_Dresk", "blackout", "flipcar", "Dresk"},
    {"Dresk", "blackout", "flipcar", "Dresk"},
    {"Char_Zephra", "neon", "agera", "Zephra"},
    {"Zephra", "neon", "agera", "Zephra"},
    {"Char_Calvex", "proving", "supersnake", "Calvex"},
    {"Calvex", "proving", "supersnake", "Calvex"},
    {"Community", "hero", "escort", ""},
    {"SpecialEvent", "hero", "escort", ""},
    {"Hero", "hero", "escort", ""},
};

const Look* Find(std::string_view name) {
  const auto* found = std::ranges::find_if(looks, [&](const Look& look) { return name.starts_with(look.name); });
  return found == std::end(looks) ? nullptr : found;
}

// ---- putting pictures together

struct Pixel {  // not multiplied by alpha
  float r, g, b, a;
};
Pixel At(const Texture& t, int x, int y) {
  const uint32_t p = const_cast<Texture&>(t).At(std::clamp(x, 0, t.Width() - 1), std::clamp(y, 0, t.Height() - 1));
  return {float(p & 255), float(p >> 8 & 255), float(p >> 16 & 255), float(p >> 24)};
}

// Returns the part of a picture that isn't empty. The light in front of a car fades out up to its edge, so that no border shows.
Owned<Texture> Cut(const Texture& t) {
  constexpr int empty = 20;  // alpha
  int left = t.Width(), right = 0, low = t.Height(), high = 0;
  for (int y = 0; y < t.Height(); ++y)
    for (int x = 0; x < t.Width(); ++x) {
      if (At(t, x, y).a <= empty) continue;
      left = std::min(left, x);
      right = std::max(right, x);
      low = std::min(low, y);
      high = std::max(high, y);
    }
  Owned<Texture> cut = Texture::Create(std::max(right - left + 1, 1), std::max(high - low + 1, 1));
  if (right < left) return cut;
  for (int y = 0; y < cut->Height(); ++y)
    for (int x = 0; x < cut->Width(); ++x) {
      const uint32_t pixel = t.pixels[size_t((low + y) * t.Width() + left + x)];
      const uint32_t alpha = uint32_t(std::max(int(pixel >> 24) - empty, 0) * 255 / (255 - empty));
      cut->At(x, y) = (pixel & 0xFFFFFF) | alpha << 24;
    }
  return cut;
}

// Returns the sum of all samples for one pixel of a smaller picture. x, y: the pixel's place there; across: number of samples in
// each direction. Colours are weighted by their alpha; alpha is the sum of all samples.
Pixel Sum(const Texture& from, float x, float y, float scale, int across) {
  Pixel sum{0, 0, 0, 0};
  const auto place = [&](float at, int step) { return int((at + (float(step) + .5f) / float(across)) * scale); };
  for (int i = 0; i < across * across; ++i) {
    const Pixel p = At(from, place(x, i % across), place(y, i / across));
    sum.r += p.r * p.a;
    sum.g += p.g * p.a;
    sum.b += p.b * p.a;
    sum.a += p.a;
  }
  return sum;
}

// sum: as above; over: share of the pixel that it covers
uint32_t Blend(const Pixel& sum, float over, const Pixel& below) {
  const float alpha = over + below.a / 255 * (1 - over);
  const auto mix = [&](float top, float under) {
    return uint32_t(std::lround(std::min((top / sum.a * over + under * below.a / 255 * (1 - over)) / alpha, 255.f)));
  };
  return mix(sum.r, below.r) | mix(sum.g, below.g) << 8 | mix(sum.b, below.b) << 16 | uint32_t(std::lround(alpha * 255)) << 24;
}

// Draws a picture over another one in the given width, with its lower left corner at x and y.
void Lay(Texture& on, const Texture& from, float x, float y, float width) {
  const float scale = float(from.Width()) / width;
  const int across = std::clamp(int(std::lround(scale)), 1, 4);
  const int endX = std::min(int(x + width), on.Width()), endY = std::min(int(y + float(from.Height()) / scale), on.Height());
  for (int py = std::max(int(y), 0); py < endY; ++py)
    for (int px = std::max(int(x), 0); px < endX; ++px) {
      const Pixel sum = Sum(from, float(px) - x, float(py) - y, scale, across);
      if (sum.a > 0) on.At(px, py) = Blend(sum, sum.a / float(across * across * 255), At(on, px, py));
    }
}

// ---- the textures

Owned<Texture> Background(const std::string& path) {
  const Look* look = Find(BaseName(path));
  return Painted("place/" + std::string(look ? look->place : "river"), 896, 896);
}
const ResourceMaker backgrounds("Textures/Backgrounds/*_Background", &Background);

constexpr int cardWidth = 512, cardHeight = 384;
// A card with a car between the event's name and its bar.
Owned<Texture> CardWithCar(std::string_view car, std::function<Owned<Texture>()> make) {
  return PaintedWithCar(std::string(car), cardWidth, cardHeight, [make](const Texture& photo) {
    Owned<Texture> card = make();
    Lay(*card, *Cut(photo), 140, 92, 260);
    return card;
  });
}

// The card of an event: its place with its car, or with the character who invites the player.
Owned<Texture> Card(const std::string& path) {
  const Look* look = Find(BaseName(path));
  if (!look) return Painted("place/river", cardWidth, cardHeight);
  const std::string place = "place/" + std::string(look->place);
  if (look->place == "hero") return Painted(place, cardWidth, cardHeight);  // the car is a picture of its own in front
  const auto paintPlace = [place] { return PaintedNow(place, cardWidth, cardHeight); };
  if (look->host.empty()) return CardWithCar(look->car, paintPlace);
  return MakeLater(cardWidth, cardHeight, [paintPlace, host = "person/" + std::string(look->host)] {
    Owned<Texture> card = paintPlace();
    Lay(*card, *PaintedNow(host, 320, 400), 190, -50, 300);
    return card;
  });
}
const ResourceMaker cards("Textures/LiveEvents/*_ThumbBackground", &Card), chainCards("Textures/LiveEvents/*_Thumb", &Card);

Owned<Texture> OnShadow(std::string_view car) {
  constexpr int width = 1032, height = 600;  // like the frames that show it
  return PaintedWithCar(std::string(car), width, height, [](const Texture& photo) {
    Owned<Texture> whole = PaintedNow("event/shadow", width, height);
    const Owned<Texture> seen = Cut(photo);
    const float across = std::min(float(width), float(height) * float(seen->Width()) / float(seen->Height()));
    Lay(*whole, *seen, (float(width) - across) / 2, 0, across);
    return whole;
  });
}

bool IsCalled(Row<DCar> car, const std::string& name) {  // in any language
  for (int language = 0; language < int(DCopy::eLanguage::LENGTH); ++language)
    if (EqualIgnoringCase(car->GetCopy(DCopy::eLanguage(language)), name)) return true;
  return false;
}

// The car of an event, or the car with that name.
Owned<Texture> Car(const std::string& path) {
  std::string name = BaseName(path);
  name.resize(name.rfind('_'));
  if (const Look* look = Find(name)) return OnShadow(look->car);
  for (Row<DCar> car : Data_Cars::car())
    if (IsCalled(car, name)) return OnShadow(car->id);
  return OnShadow("escort");
}
const ResourceMaker cars("Textures/LiveEvents/*_CarOverlay", &Car);

const ResourceMaker cloth(
    "Textures/LiveEvents/Community_OverlayForeground", [](const std::string&) { return Painted("event/cloth", 1032, 600); });
const ResourceMaker top("Textures/LiveEvents/HeroEscort_LadderTop", &Car);

// The foreground of a card: as large as the card, and transparent around the car.
const ResourceMaker prizes("Textures/LiveEvents/*_ThumbForeground", [](const std::string& path) {
  const auto empty = [] { return Texture::Create(cardWidth, cardHeight); };
  if (!BaseName(path).starts_with("Community")) return CardWithCar("escort", empty);
  return MakeLater(cardWidth, cardHeight, [empty] {
    Owned<Texture> front = empty();
    Lay(*front, *PaintedNow("event/cloth", 516, 300), 140, 92, 260);
    return front;
  });
});

const ResourceMaker logos("Textures/LiveEvents/*_Logo", [](const std::string& path) {
  const std::string name = BaseName(path);
  return Painted("event/" + ToLower(name.substr(0, name.rfind('_'))), 480, 160);
});

// The road of a race. If several races of a series share a picture, it shows the road of the first of them.
const ResourceMaker ladder("Textures/RaceLadder/*", [](const std::string& path) -> Owned<Texture> {
  for (const auto race : Data_Series::SeriesRaces())
    if (race->levelImage == BaseName(path)) return Painted("track/" + race->level, 512, 512);
  return nullptr;
});
const ResourceMaker levels(
    "Textures/Levels/*", [](const std::string& path) { return Painted("track/" + BaseName(path), 512, 512); });

const ResourceMaker borders("Textures/LiveEvents/Border_*", [](const std::string& path) {
  const std::string colour = path.ends_with("Claim") ? "5AF800" : path.ends_with("Locked") ? "8894A2" : "FFDA00";
  return Painted("event/border:" + colour, 256, 256);
});

const ResourceMaker map(
    "Textures/Backgrounds/SpecialEventLadderBackground", [](const std::string&) { return Painted("event/map", 1024, 1024); });

}  // namespace
}  // namespace content::eventtextures
