// Simple shapes, such as "shape/round12". They are white, to be tinted by the element that shows them.
//   plain, round, top, cut, frame, rim, cutframe, glow: rectangles that keep their corners; the number is the size of the corners
//   ring, disc, halo, rays: icons; the number is the thickness of a ring
//   fade-up, fade-down, fade-left, fade-right, slope: shapes for any size
// Lengths are in units.
#include <cmath>
#include <utility>
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

namespace engine {

// ---- rectangles that keep their corners

static void PaintRounded(Drawing& d, float corner) { d.Fill(Path::Rectangle(0, 0, d.width, d.height, corner), colors::White); }

// Only the upper corners are round: the lower ones lie outside the picture.
static void PaintRoundTop(Drawing& d, float corner) {
  constexpr float smoothEdge = 2;
  d.Fill(Path::Rectangle(0, 0, d.width, d.height + corner + smoothEdge, corner), colors::White);
}

// The bottom right corner is cut off, over twice the size of the others.
static void PaintCut(Drawing& d, float corner) {
  d.Fill(Path::CutRectangle(0, 0, d.width, d.height, corner, /*cut=*/corner * 2), colors::White);
}

// The line of a frame lies inside the shape: its middle is half of its thickness away from the edge.
static void PaintFrame(Drawing& d, float corner, float thickness) {
  const float inset = thickness / 2;
  const Path path = Path::Rectangle(inset, inset, d.width - thickness, d.height - thickness, corner - inset);
  d.Outline(path, thickness, colors::White);
}

static void PaintCutFrame(Drawing& d, float corner) {
  constexpr float thickness = 2;
  constexpr float inset = thickness / 2;
  const Path path =
      Path::CutRectangle(inset, inset, d.width - thickness, d.height - thickness, corner - inset, /*cut=*/corner * 2 - inset);
  d.Outline(path, thickness, colors::White);
}

// A blurred rectangle, which fades out at the edges of the picture.
static void PaintGlow(Drawing& d, float corner) {
  const float inset = corner * .75f;
  const float radius = corner * .3f;
  const float blur = corner * .42f;
  d.Fill(Path::Rectangle(inset, inset, d.width - inset * 2, d.height - inset * 2, radius), colors::White, blur);
}

static Sprite SlicedShape(std::string_view kind, float corner) {
  const auto sliced = [](float border, std::function<void(Drawing&)> paint) {
    return Sprite{.kind = Sprite::Sliced, .border = border, .paint = std::move(paint)};
  };
  if (kind == "plain") return sliced(0, [](Drawing& d) { PaintRounded(d, 0); });
  if (kind == "round") return sliced(corner, [=](Drawing& d) { PaintRounded(d, corner); });
  if (kind == "top") return sliced(corner, [=](Drawing& d) { PaintRoundTop(d, corner); });
  if (kind == "cut") return sliced(corner * 2, [=](Drawing& d) { PaintCut(d, corner); });
  if (kind == "frame") return sliced(corner, [=](Drawing& d) { PaintFrame(d, corner, /*thickness=*/2); });
  if (kind == "rim") return sliced(corner, [=](Drawing& d) { PaintFrame(d, corner, /*thickness=*/6); });
  if (kind == "cutframe") return sliced(corner * 2, [=](Drawing& d) { PaintCutFrame(d, corner); });
  // The border has to contain the inset, the radius and the blur of a glow, since everything beyond the border is stretched.
  if (kind == "glow") return sliced(corner * 1.5f, [=](Drawing& d) { PaintGlow(d, corner); });
  return {};
}

// ---- icons

static constexpr float iconSize = 64;  // icons are painted on a square
static constexpr float iconMiddle = iconSize / 2;

// White in the middle of an icon, and transparent at its edge.
static Paint FadingPaint() { return Paint::Around(colors::White, colors::White.TimesAlpha(0), iconMiddle, iconMiddle, iconMiddle); }

static void PaintRays(Drawing& d) {
  constexpr int count = 14;
  constexpr float halfWidth = .1f;         // radians
  const auto rimPoint = [](float angle) {  // angle: clockwise from the top
    return Vector2(iconMiddle + iconMiddle * std::sin(angle), iconMiddle - iconMiddle * std::cos(angle));
  };
  for (int i = 0; i < count; ++i) {
    const float angle = 2 * Pi * float(i) / count;
    d.Fill(Path::Polygon({{iconMiddle, iconMiddle}, rimPoint(angle - halfWidth), rimPoint(angle + halfWidth)}), FadingPaint());
  }
}

static Sprite IconShape(std::string_view kind, float ringWidth) {
  constexpr float radius = iconMiddle - 1;  // leaves room for a smooth edge
  if (kind == "ring")
    return {.paint = [=](Drawing& d) {
      d.Outline(Path::Circle(iconMiddle, iconMiddle, radius - ringWidth / 2), ringWidth, colors::White);
    }};
  if (kind == "disc") return {.paint = [=](Drawing& d) { d.Fill(Path::Circle(iconMiddle, iconMiddle, radius), colors::White); }};
  if (kind == "halo") return {.paint = [](Drawing& d) { d.Fill(Path::Rectangle(0, 0, iconSize, iconSize), FadingPaint()); }};
  if (kind == "rays") return {.paint = &PaintRays};
  return {};
}

// ---- shapes for any size

// The colour only changes along one axis, so two pixels suffice along the other.
static Sprite FadeDown(Color top, Color bottom) {
  return {.kind = Sprite::Free, .maxWidth = 2, .paint = [=](Drawing& d) {
            d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Down(top, bottom, 0, d.height));
          }};
}
static Sprite FadeAcross(Color left, Color right) {
  return {.kind = Sprite::Free, .maxHeight = 2, .paint = [=](Drawing& d) {
            d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Across(left, right, 0, d.width));
          }};
}

// A parallelogram whose sides are slanted by half of its height.
static void PaintSlope(Drawing& d) {
  const float inset = d.height / 2;
  d.Fill(Path::Polygon({{inset, 0}, {d.width, 0}, {d.width - inset, d.height}, {0, d.height}}), colors::White);
}

static Sprite FreeShape(std::string_view kind) {
  const Color white = colors::White;
  const Color clear = white.TimesAlpha(0);
  if (kind == "fade-up") return FadeDown(clear, white);
  if (kind == "fade-down") return FadeDown(white, clear);
  if (kind == "fade-right") return FadeAcross(clear, white);
  if (kind == "fade-left") return FadeAcross(white, clear);
  if (kind == "slope") return {.kind = Sprite::Free, .paint = &PaintSlope};
  return {};
}

// ---- all kinds

// The first function that knows the kind makes the sprite; the others return an empty one.
static Sprite Shape(std::string_view kind, float number, Color) {
  if (Sprite sliced = SlicedShape(kind, number); sliced.paint) return sliced;
  if (Sprite icon = IconShape(kind, number); icon.paint) return icon;
  return FreeShape(kind);
}

static const SpriteFamily shapeFamily("shape", &Shape);

}  // namespace engine
