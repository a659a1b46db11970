// Symbols on the controls of a race, such as "control/thumb", which shows where to touch; and "control/edge", a warning at the
// edges of the screen.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::touchhints {
namespace {

constexpr Color white = colors::White;

// Paints a thumbprint: ridges in an upright oval.
void PaintThumb(Drawing& d, float strength) {
  const Path print = Path::Ellipse(32, 32, 21, 27);
  d.Fill(print, white.Alpha(.16f * strength));
  d.Outline(print, 2, white.Alpha(.55f * strength));
  d.Clip(Path::Ellipse(32, 32, 18, 24));
  for (int i = 0; i < 7; ++i) {  // ridges, from the middle outwards
    const float halfWidth = 3.5f + float(i) * 4.6f;
    Path ridge;
    ridge.Move(32 - halfWidth, 62)
        .Line(32 - halfWidth, 36)
        .Curve(32 - halfWidth, 36 - halfWidth * 1.25f, 32, 36 - halfWidth * 1.25f);
    ridge.Curve(32 + halfWidth, 36 - halfWidth * 1.25f, 32 + halfWidth, 36).Line(32 + halfWidth, 62);
    d.Stroke(ridge, 2.1f, white.Alpha(.9f * strength));
  }
  d.Clip({});
}

struct ControlSymbol {
  std::string_view name;
  void (*paint)(Drawing&);
};
const ControlSymbol symbols[] = {
    {"thumb", [](Drawing& d) { PaintThumb(d, .75f); }},
    {"thumb-down",
        [](Drawing& d) {
          d.Fill(Path::Ellipse(32, 32, 21, 27), white.Alpha(.3f));
          PaintThumb(d, 1);
        }},
    {"dial",
        [](Drawing& d) {  // a ring with a gap at the foot, and marks
          d.Stroke(Path::Arc(32, 32, 29, -135, 135), 2, white.Alpha(.6f));
          for (float mark : {-90.f, -45.f, 0.f, 45.f, 90.f})
            d.Stroke(Path::Arc(32, 32, 26, mark - 1.5f, mark + 1.5f), 4, white.Alpha(.8f));
        }},
    {"needle",
        [](Drawing& d) {
          d.Fill(Path::Polygon({{32, 1}, {37, 11}, {32, 8.5f}, {27, 11}}), white);
        }},
    {"chevron",
        [](Drawing& d) {
          d.Stroke(Path::Polygon({{22, 10}, {44, 32}, {22, 54}}), 10, white);
        }},
    {"pause",
        [](Drawing& d) {
          for (float x : {17.f, 37.f}) d.Fill(Path::Rectangle(x, 12, 10, 40, 2), white);
        }},
    {"play",
        [](Drawing& d) {
          d.Fill(Path::Polygon({{18, 10}, {54, 32}, {18, 54}}), white);
        }},
    {"respawn",
        [](Drawing& d) {  // two arrows in a circle
          for (float side : {1.f, -1.f}) {
            const float angle = side > 0 ? 0 : 180;
            d.Stroke(Path::Arc(32, 32, 21, angle - 70, angle + 55), 7, white);
            const Vector2 inner(32 + side * 8, 32 - side * 20), outer(32 + side * 30, 32 - side * 22), tip(32 + side * 25, 32);
            d.Fill(Path::Polygon({inner, outer, tip}), white);
          }
        }},
};

Sprite Control(std::string_view kind, float, Color) {
  for (const ControlSymbol& symbol : symbols)
    if (symbol.name == kind) return {.size = {64, 64}, .paint = symbol.paint, .takesTextColor = true};
  if (kind == "edge")
    return {.kind = Sprite::Free, .detail = .1f, .paint = [](Drawing& d) {
              const float width = std::min(d.width, d.height) * .12f;
              d.Outline(Path::Rectangle(0, 0, d.width, d.height), /*thickness=*/width, white, /*blur=*/width);
            }};
  return {};
}

const SpriteFamily controlFamily("control", &Control);

}  // namespace
}  // namespace content::touchhints
