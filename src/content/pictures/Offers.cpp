// Special offers: the background of each kind, and the contents of a pack, by the names in the sheet OfferPacks.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::offers {
namespace {

// ---- backgrounds: dark on the left, below the text, with a light on the right, behind the picture

enum class Motif { Bands, Chevrons, Rays, Hazard };
struct Background {
  std::string_view name;
  uint32_t deep;  // colour of the ground
  uint32_t glow;  // colour of the light
  Motif motif;
};
constexpr Background backgrounds[] = {
    {"OfferPackCommonBackground", 0x0E3A52, 0x1FA5C9, Motif::Bands},
    {"OfferPackVersusBackground", 0x33195C, 0x9A4BE8, Motif::Chevrons},
    {"OfferPackHeroBackground", 0x4A1020, 0xE0483C, Motif::Rays},
    {"OfferPackChainVorlanBackground", 0x2A3322, 0x8FA05A, Motif::Hazard},
    {"OfferPackChainGoldBackground", 0x4A2A06, 0xF0A21A, Motif::Rays},
    {"OfferPackBundleLegendaryBackground", 0x1B2D66, 0x4E7BF0, Motif::Rays},
    {"OfferPackBundleRareBackground", 0x5A2A0A, 0xFB7E1E, Motif::Bands},
};

void PaintBands(Drawing& d) {
  for (int i = 0; i < 5; ++i) {
    const float x = d.width * .5f + float(i) * d.height * .32f, width = d.height * (.05f + .05f * float(i % 3));
    const float top = x + d.height * .5f, bottom = x - d.height * .1f;
    d.Fill(Path::Polygon({{top, 0}, {top + width, 0}, {bottom + width, d.height}, {bottom, d.height}}), colors::White.Alpha(.07f));
  }
}

// Paints chevrons, which point up.
void PaintChevrons(Drawing& d, float x) {
  const float halfWidth = d.height * 1.3f, thickness = d.height * .13f;
  for (int i = 0; i < 4; ++i) {
    const float top = d.height * (-.3f + .3f * float(i)), side = top + halfWidth * .55f;
    d.Fill(Path::Polygon({{x, top}, {x + halfWidth, side}, {x + halfWidth, side + thickness}, {x, top + thickness},
               {x - halfWidth, side + thickness}, {x - halfWidth, side}}),
        colors::White.Alpha(.12f - .02f * float(i)));
  }
}

void PaintRays(Drawing& d, Vector2 light) {
  constexpr int rays = 14;
  constexpr float spacing = .4488f;  // radians; a full turn divided by the number of rays
  constexpr float halfWidth = .09f;  // radians
  const auto endAt = [&](float angle) { return light + d.width * Vector2(std::sin(angle), -std::cos(angle)); };
  for (int i = 0; i < rays; ++i) {
    const float angle = float(i) * spacing;
    d.Fill(Path::Polygon({light, endAt(angle - halfWidth), endAt(angle + halfWidth)}),
        Paint::Around(colors::White.Alpha(.16f), colors::White.Alpha(0), light.x, light.y, d.height * 1.1f));
  }
}

// Paints a striped band along the foot.
void PaintHazard(Drawing& d) {
  const float w = d.width, h = d.height, top = h * .93f;
  d.Fill(Path::Rectangle(0, top, w, h * .07f), Color::Hex(0x14181D));
  for (float x = 0; x < w; x += h * .13f)
    d.Fill(Path::Polygon({{x + h * .06f, top}, {x + h * .12f, top}, {x + h * .06f, h}, {x, h}}), colors::AccentLow.Alpha(.85f));
}

void PaintBackground(Drawing& d, const Background& background) {
  const float w = d.width, h = d.height;
  const Vector2 light(w * .74f, h * .46f);
  const Color deep = Color::Hex(background.deep), glow = Color::Hex(background.glow);
  d.Fill(Path::Rectangle(0, 0, w, h), Paint::Down(deep.Lighter(.08f), deep.Darker(.45f), 0, h));
  d.Fill(Path::Circle(light.x, light.y, h * .95f), Paint::Around(glow.Alpha(.8f), glow.Alpha(0), light.x, light.y, h * .95f));
  switch (background.motif) {
    case Motif::Bands: PaintBands(d); break;
    case Motif::Chevrons: PaintChevrons(d, light.x); break;
    case Motif::Rays: PaintRays(d, light); break;
    case Motif::Hazard: PaintHazard(d); break;
  }
  d.Fill(Path::Rectangle(0, 0, w, h), Paint::Across(Color::Hex(0x0B0F14, .62f), Color::Hex(0x0B0F14, 0), 0, w * .62f));
}

// ---- the contents, composed of other sprites (Montage.h does the same with textures)

struct PicturePlace {
  float x, y;  // position of the picture's upper left corner
  float width;
};

// Draws a sprite over what is already painted. The sprite gets a drawing of its own, since it may change the drawing's transform
// and clipping.
void DrawSprite(Drawing& d, const std::string& name, const PicturePlace& place) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite) return;
  const float scale = place.width / sprite->size.x * d.scale;
  Drawing picture(int(sprite->size.x * scale), int(sprite->size.y * scale), scale);
  sprite->paint(picture);
  const int left = int(place.x * d.scale), top = int(place.y * d.scale);
  for (int row = std::max(0, -top); row < picture.pixelHeight && row + top < d.pixelHeight; ++row)
    for (int column = std::max(0, -left); column < picture.pixelWidth && column + left < d.pixelWidth; ++column) {
      const Vector4 upper = picture.pixels[size_t(row * picture.pixelWidth + column)];
      Vector4& lower = d.pixels[size_t((row + top) * d.pixelWidth + column + left)];
      lower = upper + lower * (1 - upper.a);  // colours are premultiplied by alpha
    }
}

// Paints up to three cases, the first one in front.
void PaintCases(Drawing& d, const std::vector<std::string>& rarities) {
  static constexpr PicturePlace places[3][3] = {
      // a row each for one, two and three cases
      {{50, 20, 220}},
      {{8, 42, 180}, {140, 8, 172}},
      {{70, 62, 172}, {0, 18, 172}, {148, 0, 172}},
  };
  const size_t count = std::min<size_t>(rarities.size(), 3);
  for (size_t i = count; i-- > 0;) DrawSprite(d, "case/" + rarities[i], places[count - 1][i]);
}

// Returns the rarities of the cases in an offer, or an empty list for other offers. Most offers have them in their name:
// "OfferPackBundleCasesEpicx1Rarex2". "custom" is what pictures call the rarity "rare".
std::vector<std::string> CasesOf(const std::string& name) {
  static const std::map<std::string, std::vector<std::string>> otherOffers{
      {"OfferPackVersusCases1", {"legendary", "epic", "epic"}},
      {"OfferPackVersusCases2", {"epic", "epic", "epic"}},
      {"OfferPackVersusCases3", {"legendary", "legendary", "legendary"}},
      {"OfferPackVersusCases4", {"custom", "epic", "epic"}},
      {"OfferPackVersusCases5", {"epic", "custom", "custom"}},
      {"OfferPackChainDreskCases", {"legendary", "legendary", "legendary"}},
  };
  if (const auto known = otherOffers.find(name); known != otherOffers.end()) return known->second;
  std::vector<std::string> cases;
  // The digit behind the x is the number of cases.
  for (auto [word, rarity] : {std::pair("Legendaryx", "legendary"), {"Epicx", "epic"}, {"Rarex", "custom"}})
    if (const size_t index = name.find(word); index != name.npos) {
      const int count = name[index + std::strlen(word)] - '0';
      cases.insert(cases.end(), size_t(std::max(count, 1)), rarity);
    }
  return cases;
}

struct GoldPack {
  std::string_view name;
  const char* picture;
  float top = 14;              // y of the picture's upper edge
  bool hasSmallHeaps = false;  // one on each side, in front
};
constexpr GoldPack goldPacks[] = {
    {"OfferPackChainGoldWrenna", "product/gold1"},
    {"OfferPackChainGoldBastro", "product/gold2"},
    {"OfferPackChainGoldRush", "product/gold3"},
    {"OfferPackChainGoldHeist", "product/gold4"},
    {"OfferPackChainGoldPayload", "product/gold5"},
    {.name = "OfferPackChainGoldHookup", .picture = "product/gold5", .hasSmallHeaps = true},
    {.name = "OfferPackChainGoldJackpot", .picture = "product/gold6", .top = 0, .hasSmallHeaps = true},
};

void PaintGold(Drawing& d, const GoldPack& pack) {
  DrawSprite(d, pack.picture, {30, pack.top, 260});
  if (!pack.hasSmallHeaps) return;
  for (float x : {0.f, 200.f}) DrawSprite(d, "product/gold2", {x, 128, 120});
}

Sprite Offer(const std::string& name) {
  for (const Background& background : backgrounds)
    if (background.name == name)
      return {.kind = Sprite::Free, .paint = [&background](Drawing& d) { PaintBackground(d, background); }};
  for (const GoldPack& pack : goldPacks)
    if (pack.name == name) return {.size = {320, 224}, .paint = [&pack](Drawing& d) { PaintGold(d, pack); }};
  const std::vector<std::string> cases = CasesOf(name);
  if (cases.empty()) return {};
  return {.size = {320, 224}, .paint = [cases](Drawing& d) { PaintCases(d, cases); }};
}

const SpriteFamily offerFamily("offer", &Offer);

}  // namespace
}  // namespace content::offers
