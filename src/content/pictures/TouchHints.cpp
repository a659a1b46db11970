// Symbols on the controls of a race, such as "control/thumb", which shows where to touch; and "control/edge", a warning at the
// edges of the screen. Symbols are 64 units wide and high; y runs down.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::touchhints {
namespace {

constexpr Color white = colors::White;
constexpr float middle = 32;  // of a symbol, along both axes

// ---- the thumb

Path ThumbOutline() { return Path::Ellipse(middle, middle, 21, 27); }

// Paints ridges in an upright oval. strength: factor on the opacity
void PaintThumbprint(Drawing& d, float strength) {
  constexpr int ridges = 7;
  constexpr float foot = 62;      // y of the ridges' ends
  constexpr float shoulder = 36;  // y above which the ridges bend inwards
  d.Fill(ThumbOutline(), white.TimesAlpha(.16f * strength));
  d.Outline(ThumbOutline(), /*thickness=*/2, white.TimesAlpha(.55f * strength));
  d.Clip(Path::Ellipse(middle, middle, 18, 24));
  for (int i = 0; i < ridges; ++i) {  // from the middle outwards
    const float halfWidth = 3.5f + float(i) * 4.6f;
    const float left = middle - halfWidth;
    const float right = middle + halfWidth;
    const float top = shoulder - halfWidth * 1.25f;
    Path ridge;
    ridge.Move(left, foot).Line(left, shoulder).Curve(left, top, middle, top);
    ridge.Curve(right, top, right, shoulder).Line(right, foot);
    d.Stroke(ridge, /*thickness=*/2.1f, white.TimesAlpha(.9f * strength));
  }
  d.Clip({});
}

void PaintThumb(Drawing& d) { PaintThumbprint(d, .75f); }

void PaintPressedThumb(Drawing& d) {
  d.Fill(ThumbOutline(), white.TimesAlpha(.3f));
  PaintThumbprint(d, 1);
}

// ---- other symbols

// Paints a ring with a gap at the foot, and a mark every 45 degrees.
void PaintDial(Drawing& d) {
  d.Stroke(Path::Arc(middle, middle, 29, -135, 135), /*thickness=*/2, white.TimesAlpha(.6f));
  for (float mark : {-90.f, -45.f, 0.f, 45.f, 90.f})
    d.Stroke(Path::Arc(middle, middle, 26, mark - 1.5f, mark + 1.5f), /*thickness=*/4, white.TimesAlpha(.8f));
}

// Paints the tip of the dial's needle, which points up.
void PaintNeedle(Drawing& d) { d.Fill(Path::Polygon({{32, 1}, {37, 11}, {32, 8.5f}, {27, 11}}), white); }

void PaintChevron(Drawing& d) { d.Stroke(Path::Polygon({{22, 10}, {44, 32}, {22, 54}}), /*thickness=*/10, white); }

void PaintPause(Drawing& d) {
  for (float x : {17.f, 37.f}) d.Fill(Path::Rectangle(x, 12, 10, 40, /*radius=*/2), white);
}

void PaintPlay(Drawing& d) { d.Fill(Path::Polygon({{18, 10}, {54, 32}, {18, 54}}), white); }

// Paints two arrows in a circle. The lower arrow is the upper one, turned by 180 degrees.
void PaintRespawn(Drawing& d) {
  for (float direction : {1.f, -1.f}) {
    const float turn = direction > 0 ? 0 : 180;
    const auto fromMiddle = [&](float x, float y) { return Vector2(middle + direction * x, middle + direction * y); };
    d.Stroke(Path::Arc(middle, middle, 21, turn - 70, turn + 55), /*thickness=*/7, white);
    d.Fill(Path::Polygon({fromMiddle(8, -20), fromMiddle(30, -22), fromMiddle(25, 0)}), white);
  }
}

struct ControlSymbol {
  std::string_view name;
  void (*paint)(Drawing&);
};
constexpr ControlSymbol symbols[] = {
    {"thumb", &PaintThumb},
    {"thumb-down", &PaintPressedThumb},
    {"dial", &PaintDial},
    {"needle", &PaintNeedle},
    {"chevron", &PaintChevron},
    {"pause", &PaintPause},
    {"play", &PaintPlay},
    {"respawn", &PaintRespawn},
};

// ---- the warning at the edges

// Paints a soft frame along the picture's edges. The outer half of the frame is cut off.
void PaintEdge(Drawing& d) {
  const float width = std::min(d.width, d.height) * .12f;
  d.Outline(Path::Rectangle(0, 0, d.width, d.height), /*thickness=*/width, white, /*blur=*/width);
}

Sprite Control(std::string_view kind, float, Color) {
  if (kind == "edge") return {.kind = Sprite::Free, .detail = .1f, .paint = &PaintEdge};
  for (const ControlSymbol& symbol : symbols)
    if (symbol.name == kind) return {.size = {middle * 2, middle * 2}, .paint = symbol.paint, .takesTextColor = true};
  return {};
}

const SpriteFamily controlFamily("control", &Control);

}  // namespace
}  // namespace content::touchhints
