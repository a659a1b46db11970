// Simple shapes, such as "shape/round12". They are white, to be tinted by the element that shows them.
#include <cmath>
#include <utility>
#include "engine/interface/Sprites.h"

namespace engine {

// Each of the following functions returns an empty sprite if the kind isn't one of its own.

// top: only the upper corners are round; cut: two corners are cut off; frame, cutframe: thin outlines; rim: a thick one
static Sprite SlicedShape(std::string_view kind, float corner) {
  const Color white;
  const auto sliced = [](float border, std::function<void(Drawing&)> paint) {
    return Sprite{.kind = Sprite::Sliced, .size = {0, 0}, .border = border, .paint = std::move(paint)};
  };
  if (kind == "plain") return sliced(0, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height), white); });
  if (kind == "round") return sliced(corner, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height, corner), white); });
  if (kind == "top")
    return sliced(corner, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height + corner + 2, corner), white); });
  if (kind == "cut")
    return sliced(corner * 2, [=](Drawing& d) { d.Fill(Path::Cut(0, 0, d.width, d.height, corner, corner * 2), white); });
  if (kind == "frame")
    return sliced(corner, [=](Drawing& d) { d.Outline(Path::Rectangle(1, 1, d.width - 2, d.height - 2, corner - 1), 2, white); });
  if (kind == "rim")
    return sliced(corner, [=](Drawing& d) { d.Outline(Path::Rectangle(3, 3, d.width - 6, d.height - 6, corner - 3), 6, white); });
  if (kind == "cutframe")
    return sliced(corner * 2,
        [=](Drawing& d) { d.Outline(Path::Cut(1, 1, d.width - 2, d.height - 2, corner - 1, corner * 2 - 1), 2, white); });
  if (kind == "glow")
    return sliced(corner * 1.5f, [=](Drawing& d) {
      const float inset = corner * .75f;
      d.Fill(Path::Rectangle(inset, inset, d.width - inset * 2, d.height - inset * 2, corner * .3f), white, corner * .42f);
    });
  return {};
}

static Sprite IconShape(std::string_view kind, float ringWidth) {
  const Color white, clear = white.Alpha(0);
  const auto icon = [](std::function<void(Drawing&)> paint) { return Sprite{.kind = Sprite::Icon, .paint = std::move(paint)}; };
  if (kind == "ring") return icon([=](Drawing& d) { d.Outline(Path::Circle(32, 32, 31 - ringWidth / 2), ringWidth, white); });
  if (kind == "disc") return icon([=](Drawing& d) { d.Fill(Path::Circle(32, 32, 31), white); });
  if (kind == "halo")
    return icon([=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, 64, 64), Paint::Around(white, clear, 32, 32, 32)); });
  if (kind == "rays")
    return icon([=](Drawing& d) {
      constexpr int count = 14;
      const auto rimPoint = [](float angle) { return Vector2(32 + 32 * std::sin(angle), 32 - 32 * std::cos(angle)); };
      for (int i = 0; i < count; ++i) {
        const float angle = 2 * Pi * float(i) / count;
        d.Fill(Path::Polygon({{32, 32}, rimPoint(angle - .1f), rimPoint(angle + .1f)}), Paint::Around(white, clear, 32, 32, 32));
      }
    });
  return {};
}

static Sprite FreeShape(std::string_view kind) {
  const Color white, clear = white.Alpha(0);
  // Along the axis on which the colour stays the same, 2 pixels suffice.
  const auto fadeDown = [](Color top, Color bottom) {
    return Sprite{.kind = Sprite::Free, .size = {2, 0}, .paint = [=](Drawing& d) {
                    d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Down(top, bottom, 0, d.height));
                  }};
  };
  const auto fadeAcross = [](Color left, Color right) {
    return Sprite{.kind = Sprite::Free, .size = {0, 2}, .paint = [=](Drawing& d) {
                    d.Fill(Path::Rectangle(0, 0, d.width, d.height), Paint::Across(left, right, 0, d.width));
                  }};
  };
  if (kind == "fade-up") return fadeDown(clear, white);
  if (kind == "fade-down") return fadeDown(white, clear);
  if (kind == "fade-right") return fadeAcross(clear, white);
  if (kind == "fade-left") return fadeAcross(white, clear);
  if (kind == "slope")
    return {.kind = Sprite::Free, .size = {0, 0}, .paint = [=](Drawing& d) {
              const float inset = d.height / 2;
              d.Fill(Path::Polygon({{inset, 0}, {d.width, 0}, {d.width - inset, d.height}, {0, d.height}}), white);
            }};
  return {};
}

// size: of the corners in units; of a ring: its thickness
static Sprite Shape(std::string_view kind, float size, Color) {
  if (Sprite sliced = SlicedShape(kind, size); sliced.paint) return sliced;
  if (Sprite icon = IconShape(kind, size); icon.paint) return icon;
  return FreeShape(kind);
}

static const SpriteFamily shapeFamily("shape", &Shape);

}  // namespace engine
