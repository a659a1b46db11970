// The background of a mission on the board, "banner/red": transparent below its text, with coloured beams towards the end. And the
// background of a character who speaks of the mission: "smoke/red".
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
  constexpr uint32_t other = 0x3B6E8F;  // a dull blue for characters without a colour
  return Color::Hex(found == std::end(colors) ? other : found->second);
}

Sprite Banner(std::string_view color, float, Color) {
  const Color c = ColorOf(color);
  return {.size = {640, 160}, .paint = [c](Drawing& d) {
            d.Fill(Path::Rectangle(0, 0, 640, 160), Paint::Across(c.Alpha(0), c.Alpha(.42f), 120, 640));
            for (float x : {300.f, 420.f, 480.f, 580.f})
              d.Fill(Path::Polygon({{x + 60, 0}, {x + 60 + x / 12, 0}, {x + x / 12, 160}, {x, 160}}),
                  Paint::Across(c.Alpha(.05f), c.Lighter(.3f).Alpha(.3f), 200, 640));
          }};
}

Sprite Smoke(std::string_view color, float, Color) {
  const Color c = ColorOf(color);
  return {.size = {256, 256}, .detail = .5f, .paint = [c](Drawing& d) {
            d.Fill(Path::Rectangle(0, 0, 256, 256), Paint::Down(c.Darker(.88f), c.Darker(.6f), 0, 256));
            for (int i = 0; i < 46; ++i) {  // smoke rises: the higher, the wider and thinner
              const float height = HashedRandom(41, i), x = 256 * HashedRandom(42, i), y = 250 - 210 * height,
                          size = 34 + 60 * height;
              const Color puff = c.Mix(i % 3 ? c.Darker(.5f) : c.Lighter(.25f), HashedRandom(43, i)).Alpha(.3f - .2f * height);
              d.Fill(Path::Circle(x, y, size), Paint::Around(puff, puff.Alpha(0), x, y, size));
            }
          }};
}

const SpriteFamily bannerFamily("banner", &Banner);
const SpriteFamily smokeFamily("smoke", &Smoke);

}  // namespace
}  // namespace content::banners
