// What lies behind a mission on the board, "banner/red": dark where its words stand, with beams of its colour towards the end.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content {
namespace {

static Sprite Banner(std::string_view kind, float, Colour) {
  static constexpr std::pair<std::string_view, uint32_t> colours[] = {{"yellow", 0xE0A800}, {"green", 0x2E8B57}, {"red", 0xB3263E}, {"blue", 0x1F6FB5}, {"black", 0x4B5563}};
  const auto* found = std::ranges::find(colours, kind, &std::pair<std::string_view, uint32_t>::first);
  const Colour c = Colour::Hex(found == std::end(colours) ? 0x3B6E8F : found->second);
  return {Sprite::Icon, {640, 160}, 0, 1, [c](Drawing& d) {
    d.Fill(Path::Rectangle(0, 0, 640, 160), Paint::Across(c.Alpha(0), c.Alpha(.42f), 120, 640));
    for (float x : {300.f, 420.f, 480.f, 580.f})
      d.Fill(Path::Of({{x + 60, 0}, {x + 60 + x / 12, 0}, {x + x / 12, 160}, {x, 160}}), Paint::Across(c.Alpha(.05f), c.Lighter(.3f).Alpha(.3f), 200, 640));
  }};
}

[[maybe_unused]] static const bool added = (Sprites::AddFamily("banner", Banner), true);

}  // namespace
}  // namespace content
