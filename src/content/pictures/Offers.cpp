// Special offers: the background of each kind, and the contents of a pack, by the names that offers use.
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

// They point up, like the player's progress.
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
  constexpr float distance = .4488f, halfWidth = .09f;  // radians; fourteen rays
  const auto endAt = [&](float angle) { return light + d.width * Vector2(std::sin(angle), -std::cos(angle)); };
  for (float angle = 0; angle < 6.28f; angle += distance)
    d.Fill(Path::Polygon({light, endAt(angle - halfWidth), endAt(angle + halfWidth)}),
        Paint::Around(colors::White.Alpha(.16f), colors::White.Alpha(0), light.x, light.y, d.height * 1.1f));
}

// A striped band along the foot.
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

// ---- the contents, composed of other pictures

void DrawSprite(Drawing& d, const std::string& name, float x, float y, float width) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite) return;
  const float scale = width / sprite->size.x * d.scale;
  Drawing picture(int(sprite->size.x * scale), int(sprite->size.y * scale), scale);
  sprite->paint(picture);
  const int left = int(x * d.scale), top = int(y * d.scale);
  for (int row = std::max(0, -top); row < picture.pixelHeight && row + top < d.pixelHeight; ++row)
    for (int column = std::max(0, -left); column < picture.pixelWidth && column + left < d.pixelWidth; ++column) {
      const Vector4 upper = picture.pixels[size_t(row * picture.pixelWidth + column)];
      Vector4& lower = d.pixels[size_t((row + top) * d.pixelWidth + column + left)];
      lower = upper + lower * (1 - upper.a);
    }
}

// The first case is in front.
void PaintCases(Drawing& d, const std::vector<std::string>& rarities) {
  struct CasePlace {
    float x, y;  // of its upper left corner
    float width;
  };
  // For one, two and three cases.
  static constexpr CasePlace places[3][3] = {
      {{50, 20, 220}},
      {{8, 42, 180}, {140, 8, 172}},
      {{70, 62, 172}, {0, 18, 172}, {148, 0, 172}},
  };
  const size_t count = std::min<size_t>(rarities.size(), 3);
  for (size_t i = count; i-- > 0;) {
    const CasePlace& place = places[count - 1][i];
    DrawSprite(d, "case/" + rarities[i], place.x, place.y, place.width);
  }
}

// Returns the rarities of the cases in an offer, from its name: "OfferPackBundleCasesEpicx1Rarex2".
std::vector<std::string> CasesOf(const std::string& name) {
  if (name == "OfferPackVersusCases1") return {"legendary", "epic", "epic"};
  if (name == "OfferPackVersusCases2") return {"epic", "epic", "epic"};
  if (name == "OfferPackVersusCases3" || name == "OfferPackChainDreskCases") return {"legendary", "legendary", "legendary"};
  if (name == "OfferPackVersusCases4") return {"custom", "epic", "epic"};
  if (name == "OfferPackVersusCases5") return {"epic", "custom", "custom"};
  std::vector<std::string> cases;
  for (auto [word, rarity] : {std::pair("Legendaryx", "legendary"), {"Epicx", "epic"}, {"Rarex", "custom"}})
    if (const size_t index = name.find(word); index != name.npos)
      cases.insert(cases.end(), size_t(std::max(name[index + std::strlen(word)] - '0', 1)), rarity);
  return cases;
}

void PaintGold(Drawing& d, std::string_view pack) {
  static constexpr std::pair<std::string_view, const char*> packs[] = {
      {"Wrenna", "product/gold1"},
      {"Bastro", "product/gold2"},
      {"Rush", "product/gold3"},
      {"Heist", "product/gold4"},
      {"Payload", "product/gold5"},
      {"Hookup", "product/gold5"},
  };
  for (auto& [name, picture] : packs)
    if (name == pack) DrawSprite(d, picture, 30, 14, 260);
  if (pack == "Jackpot") DrawSprite(d, "product/gold6", 30, 0, 260);
  if (pack == "Hookup" || pack == "Jackpot") {
    DrawSprite(d, "product/gold2", 0, 128, 120);
    DrawSprite(d, "product/gold2", 200, 128, 120);
  }
}

Sprite Offer(std::string_view kind, float number, Color) {
  for (const Background& background : backgrounds)
    if (background.name == kind)
      return {.kind = Sprite::Free, .size = {0, 0}, .paint = [&background](Drawing& d) { PaintBackground(d, background); }};
  constexpr std::string_view gold = "OfferPackChainGold";
  if (kind.starts_with(gold))
    return {.size = {320, 224}, .paint = [pack = std::string(kind.substr(gold.size()))](Drawing& d) { PaintGold(d, pack); }};
  const auto cases = CasesOf(std::string(kind) + (number > 0 ? std::to_string(int(number)) : ""));
  if (cases.empty()) return {};
  return {.size = {320, 224}, .paint = [cases](Drawing& d) { PaintCases(d, cases); }};
}

const SpriteFamily offerFamily("offer", &Offer);

}  // namespace
}  // namespace content::offers
