// The signs over rivals that the player has to take down: "target/boss". They are painted in a square of 64 by 64 units; x points
// right, y down.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::targets {
namespace {

constexpr Color white = Color::Hex(0xFFFFFF);
constexpr Color ink = Color::Hex(0x0A0D12);

// Paints a ring with a line across it on each of the four sides.
void PaintSights(Drawing& d) {
  constexpr Vector2 center(32, 32);
  d.Outline(Path::Circle(center.x, center.y, 11), 4, white);
  for (Vector2 direction : {Vector2(-1, 0), Vector2(1, 0), Vector2(0, -1), Vector2(0, 1)})
    d.Stroke(Path::Polygon({center + direction * 6.f, center + direction * 18.f}), 4, white);
}

// Paints the sign of Brakmor's gang.
void PaintScratches(Drawing& d) {
  for (float x : {-9.f, 0.f, 9.f}) d.Fill(Path::Polygon({{35 + x, 17}, {33 + x, 34}, {26 + x, 47}, {29 + x, 31}}), white);
}

void PaintShield(Drawing& d) { d.Fill(Path::Polygon({{32, 16}, {45, 21}, {44, 36}, {32, 48}, {20, 36}, {19, 21}}), white); }

void PaintCrown(Drawing& d) {
  d.Fill(Path::Polygon({{18, 42}, {16, 22}, {25, 30}, {32, 18}, {39, 30}, {48, 22}, {46, 42}}), white);
}

struct Kind {
  std::string_view name;
  uint32_t color;
  void (*paintSymbol)(Drawing&);
};
constexpr Kind kinds[] = {
    {"racer", 0xF40446, PaintSights},
    {"brakmor", 0xFB6E07, PaintScratches},
    {"shield", 0x46A3F4, PaintShield},
    {"boss", 0xB950FF, PaintCrown},
};

// inset: distance of the corners from the picture's edge
Path Diamond(float inset) { return Path::Polygon({{32, 1 + inset}, {63 - inset, 32}, {32, 63 - inset}, {1 + inset, 32}}); }

void PaintTarget(Drawing& d, const Kind& kind) {
  const Color color = Color::Hex(kind.color);
  d.Fill(Diamond(0), ink);
  d.Fill(Diamond(4), Paint::Down(color.Lighter(.2f), color.Shade(.35f), 4, 60));
  kind.paintSymbol(d);
}

Sprite Target(std::string_view name, float /*number*/, Color /*color*/) {
  const Kind* kind = std::ranges::find(kinds, name, &Kind::name);
  if (kind == std::end(kinds)) return {};
  return {.size = {64, 64}, .paint = [kind](Drawing& d) { PaintTarget(d, *kind); }};
}

const SpriteFamily targetFamily("target", &Target);

}  // namespace
}  // namespace content::targets
