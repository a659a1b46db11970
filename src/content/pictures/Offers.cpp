// Pictures of special offers, by their names in OfferPacks.tsv: "offer/OfferPackHeroBackground" is a background,
// "offer/OfferPackVersusCases1" shows what the offer contains.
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

// Paints slanted bands on the right half.
void PaintBands(Drawing& d) {
  for (int i = 0; i < 5; ++i) {
    const float x = d.width * .5f + float(i) * d.height * .32f;
    const float topX = x + d.height * .5f, bottomX = x - d.height * .1f;
    const float width = d.height * (.05f + .05f * float(i % 3));
    const Path band = Path::Polygon({{topX, 0}, {topX + width, 0}, {bottomX + width, d.height}, {bottomX, d.height}});
    d.Fill(band, colors::White.TimesAlpha(.07f));
  }
}

// Paints chevrons that point up. x: of their tips
void PaintChevrons(Drawing& d, float x) {
  const float halfWidth = d.height * 1.3f, thickness = d.height * .13f;
  for (int i = 0; i < 4; ++i) {
    const float top = d.height * (-.3f + .3f * float(i)), side = top + halfWidth * .55f;
    const Path chevron = Path::Polygon({{x, top}, {x + halfWidth, side}, {x + halfWidth, side + thickness}, {x, top + thickness},
        {x - halfWidth, side + thickness}, {x - halfWidth, side}});
    d.Fill(chevron, colors::White.TimesAlpha(.12f - .02f * float(i)));
  }
}

void PaintRays(Drawing& d, Vector2 light) {
  constexpr int rays = 14;
  constexpr float spacing = .4488f;  // radians; a full turn divided by the number of rays
  constexpr float halfWidth = .09f;  // radians
  const auto endAt = [&](float angle) { return light + d.width * Vector2(std::sin(angle), -std::cos(angle)); };
  const Paint fading =
      Paint::Around(colors::White.TimesAlpha(.16f), colors::White.TimesAlpha(0), light.x, light.y, d.height * 1.1f);
  for (int i = 0; i < rays; ++i) {
    const float angle = float(i) * spacing;
    d.Fill(Path::Polygon({light, endAt(angle - halfWidth), endAt(angle + halfWidth)}), fading);
  }
}

// Paints a striped band along the foot.
void PaintHazard(Drawing& d) {
  const float w = d.width, h = d.height, top = h * .93f;
  d.Fill(Path::Rectangle(0, top, w, h * .07f), Color::Hex(0x14181D));
  for (float x = 0; x < w; x += h * .13f)
    d.Fill(
        Path::Polygon({{x + h * .06f, top}, {x + h * .12f, top}, {x + h * .06f, h}, {x, h}}), colors::AccentLow.TimesAlpha(.85f));
}

void PaintBackground(Drawing& d, const Background& background) {
  const float w = d.width, h = d.height;
  const Vector2 light(w * .74f, h * .46f);
  const float lightRadius = h * .95f;
  const Color deep = Color::Hex(background.deep), glow = Color::Hex(background.glow), shade = Color::Hex(0x0B0F14);
  const Path whole = Path::Rectangle(0, 0, w, h), lit = Path::Circle(light.x, light.y, lightRadius);
  d.Fill(whole, Paint::Down(deep.Lighter(.08f), deep.Darker(.45f), 0, h));
  d.Fill(lit, Paint::Around(glow.TimesAlpha(.8f), glow.TimesAlpha(0), light.x, light.y, lightRadius));
  switch (background.motif) {
    case Motif::Bands: PaintBands(d); break;
    case Motif::Chevrons: PaintChevrons(d, light.x); break;
    case Motif::Rays: PaintRays(d, light); break;
    case Motif::Hazard: PaintHazard(d); break;
  }
  d.Fill(whole, Paint::Across(shade.TimesAlpha(.62f), shade.TimesAlpha(0), 0, w * .62f));  // darkens the background of the text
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

// Offers of cases, by their rarities; the first case is in front. "custom" is what pictures call the rarity "rare".
struct CaseOffer {
  std::string_view name;
  std::vector<const char*> rarities;  // one to three
};
const CaseOffer caseOffers[] = {
    {"OfferPackVersusCases1", {"legendary", "epic", "epic"}},
    {"OfferPackVersusCases2", {"epic", "epic", "epic"}},
    {"OfferPackVersusCases3", {"legendary", "legendary", "legendary"}},
    {"OfferPackVersusCases4", {"custom", "epic", "epic"}},
    {"OfferPackVersusCases5", {"epic", "custom", "custom"}},
    {"OfferPackChainDreskCases", {"legendary", "legendary", "legendary"}},
    {"OfferPackBundleCasesRarex2", {"custom", "custom"}},
    {"OfferPackBundleCasesEpicx1Rarex2", {"epic", "custom", "custom"}},
    {"OfferPackBundleCasesEpicx2", {"epic", "epic"}},
    {"OfferPackBundleCasesEpicx3", {"epic", "epic", "epic"}},
    {"OfferPackBundleCasesLegendaryx1", {"legendary"}},
    {"OfferPackBundleCasesLegendaryx2", {"legendary", "legendary"}},
    {"OfferPackBundleCasesLegendaryx3", {"legendary", "legendary", "legendary"}},
};

void PaintCases(Drawing& d, const CaseOffer& offer) {
  static const std::vector<PicturePlace> placesByCount[] = {
      {{.x = 50, .y = 20, .width = 220}},
      {{.x = 8, .y = 42, .width = 180}, {.x = 140, .y = 8, .width = 172}},
      {{.x = 70, .y = 62, .width = 172}, {.x = 0, .y = 18, .width = 172}, {.x = 148, .y = 0, .width = 172}},
  };
  const size_t count = offer.rarities.size();
  const std::vector<PicturePlace>& places = placesByCount[count - 1];
  for (size_t i = count; i-- > 0;) DrawSprite(d, std::string("case/") + offer.rarities[i], places[i]);
}

struct GoldOffer {
  std::string_view name;
  const char* picture;
  float top = 14;              // y of the picture's upper edge
  bool hasSmallHeaps = false;  // one on each side, in front
};
constexpr GoldOffer goldOffers[] = {
    {"OfferPackChainGoldWrenna", "product/gold1"},
    {"OfferPackChainGoldBastro", "product/gold2"},
    {"OfferPackChainGoldRush", "product/gold3"},
    {"OfferPackChainGoldHeist", "product/gold4"},
    {"OfferPackChainGoldPayload", "product/gold5"},
    {.name = "OfferPackChainGoldHookup", .picture = "product/gold5", .hasSmallHeaps = true},
    {.name = "OfferPackChainGoldJackpot", .picture = "product/gold6", .top = 0, .hasSmallHeaps = true},
};

void PaintGold(Drawing& d, const GoldOffer& offer) {
  DrawSprite(d, offer.picture, {.x = 30, .y = offer.top, .width = 260});
  if (!offer.hasSmallHeaps) return;
  for (float x : {0.f, 200.f}) DrawSprite(d, "product/gold2", {.x = x, .y = 128, .width = 120});
}

Sprite Offer(const std::string& name) {
  constexpr Vector2 contentsSize{320, 224};
  for (const Background& background : backgrounds)
    if (background.name == name)
      return {.kind = Sprite::Free, .paint = [&background](Drawing& d) { PaintBackground(d, background); }};
  for (const GoldOffer& offer : goldOffers)
    if (offer.name == name) return {.size = contentsSize, .paint = [&offer](Drawing& d) { PaintGold(d, offer); }};
  for (const CaseOffer& offer : caseOffers)
    if (offer.name == name) return {.size = contentsSize, .paint = [&offer](Drawing& d) { PaintCases(d, offer); }};
  return {};
}

const SpriteFamily offerFamily("offer", &Offer);

}  // namespace
}  // namespace content::offers
