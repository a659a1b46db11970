// Backgrounds in the colour of a mission or a character: "banner/red" for a mission on the board, "smoke/red" for a character who
// speaks.
#include "engine/core/Random.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::banners {
namespace {

Color ColorOf(std::string_view name) {
  static constexpr std::pair<std::string_view, uint32_t> colors[] = {
      {"yellow", 0xE0A800},
      {"green", 0x2E8B57},
      {"red", 0xB3263E},
      {"blue", 0x1F6FB5},
      {"black", 0x4B5563},
  };
  const auto* found = std::ranges::find(colors, name, &std::pair<std::string_view, uint32_t>::first);
  constexpr uint32_t dullBlue = 0x3B6E8F;  // for characters without a colour
  return Color::Hex(found == std::end(colors) ? dullBlue : found->second);
}

// ---- banners

constexpr float bannerWidth = 640, bannerHeight = 160;

// Paints a banner that is transparent below the mission's text, on the left, and has beams of light on the right.
void PaintBanner(Drawing& d, Color c) {
  d.Fill(Path::Rectangle(0, 0, bannerWidth, bannerHeight), Paint::Across(c.TimesAlpha(0), c.TimesAlpha(.42f), 120, bannerWidth));
  const Paint light = Paint::Across(c.TimesAlpha(.05f), c.Lighter(.3f).TimesAlpha(.3f), 200, bannerWidth);
  for (float bottomX : {300.f, 420.f, 480.f, 580.f}) {
    const float topX = bottomX + 60, width = bottomX / 12;
    d.Fill(Path::Polygon({{topX, 0}, {topX + width, 0}, {bottomX + width, bannerHeight}, {bottomX, bannerHeight}}), light);
  }
}

Sprite Banner(std::string_view colorName, float /*number*/, Color /*color*/) {
  return {.size = {bannerWidth, bannerHeight}, .paint = [c = ColorOf(colorName)](Drawing& d) { PaintBanner(d, c); }};
}

// ---- smoke

constexpr float smokeSize = 256;

// Paints puffs of smoke, which are wider and thinner the higher they have risen.
void PaintSmoke(Drawing& d, Color c) {
  const Color dark = c.Darker(.5f), light = c.Lighter(.25f);
  d.Fill(Path::Rectangle(0, 0, smokeSize, smokeSize), Paint::Down(c.Darker(.88f), c.Darker(.6f), 0, smokeSize));
  for (int i = 0; i < 46; ++i) {
    // HashedRandom needs another seed for each property.
    const float height = HashedRandom(/*seed=*/41, i);  // 0: at the bottom, 1: at the top
    const float x = smokeSize * HashedRandom(/*seed=*/42, i);
    const float mixture = HashedRandom(/*seed=*/43, i);

    const float y = 250 - 210 * height, radius = 34 + 60 * height;
    const Color puff = c.Mix(i % 3 ? dark : light, mixture).TimesAlpha(.3f - .2f * height);
    d.Fill(Path::Circle(x, y, radius), Paint::Around(puff, puff.TimesAlpha(0), x, y, radius));
  }
}

Sprite Smoke(std::string_view colorName, float /*number*/, Color /*color*/) {
  return {.size = {smokeSize, smokeSize}, .detail = .5f, .paint = [c = ColorOf(colorName)](Drawing& d) { PaintSmoke(d, c); }};
}

const SpriteFamily bannerFamily("banner", &Banner);
const SpriteFamily smokeFamily("smoke", &Smoke);

}  // namespace
}  // namespace content::banners
