// Simple shapes, such as "shape/round12". They are white, to be tinted by the element that shows them.
//   plain, round, top, cut, frame, rim, cutframe, glow: rectangles that keep their corners
//   ring, disc, halo, rays: icons
//   fade-up, fade-down, fade-left, fade-right, slope: shapes for any size
#include <cmath>
#include <utility>
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

namespace engine {

// Each of the following functions returns an empty sprite for a kind that it doesn't know.

static Sprite SlicedShape(std::string_view kind, float corner) {
  const auto sliced = [](float border, std::function<void(Drawing&)> paint) {
    return Sprite{.kind = Sprite::Sliced, .size = {0, 0}, .border = border, .paint = std::move(paint)};
  };
  // The line lies inside the shape: its middle is half of its thickness away from the edge.
  const auto lined = [&](float thickness) {
    return sliced(corner, [=](Drawing& d) {
      const float inset = thickness / 2;
      const Path path = Path::Rectangle(inset, inset, d.width - thickness, d.height - thickness, corner - inset);
      d.Outline(path, thickness, colors::White);
    });
  };

  if (kind == "plain") return sliced(0, [](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height), colors::White); });
  if (kind == "round")
    return sliced(corner, [=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, d.width, d.height, corner), colors::White); });
  if (kind == "top")  // only the upper corners are round: the lower ones lie outside the picture
    return sliced(corner, [=](Drawing& d) {
      constexpr float smoothEdge = 2;
      d.Fill(Path::Rectangle(0, 0, d.width, d.height + corner + smoothEdge, corner), colors::White);
    });
  if (kind == "cut")  // the bottom right corner is cut off
    return sliced(corner * 2,
        [=](Drawing& d) { d.Fill(Path::CutRectangle(0, 0, d.width, d.height, corner, /*cut=*/corner * 2), colors::White); });
  if (kind == "frame") return lined(/*thickness=*/2);
  if (kind == "rim") return lined(/*thickness=*/6);
  if (kind == "cutframe")
    return sliced(corner * 2, [=](Drawing& d) {
      constexpr float thickness = 2, inset = thickness / 2;
      const Path path =
          Path::CutRectangle(inset, inset, d.width - thickness, d.height - thickness, corner - inset, corner * 2 - inset);
      d.Outline(path, thickness, colors::White);
    });
  // A blurred rectangle, which fades out at the edges of the picture. The border has to be at least the sum of inset, radius and
  // blur, since everything beyond it is stretched.
  if (kind == "glow")
    return sliced(corner * 1.5f, [=](Drawing& d) {
      const float inset = corner * .75f, radius = corner * .3f, blur = corner * .42f;
      d.Fill(Path::Rectangle(inset, inset, d.width - inset * 2, d.height - inset * 2, radius), colors::White, blur);
    });
  return {};
}

static Sprite IconShape(std::string_view kind, float ringWidth) {
  constexpr float size = 64, middle = size / 2;  // icons are painted on a square of 64 units
  constexpr float radius = middle - 1;           // leaves room for a smooth edge
  const auto icon = [](std::function<void(Drawing&)> paint) { return Sprite{.kind = Sprite::Icon, .paint = std::move(paint)}; };
  const Paint fading = Paint::Around(colors::White, colors::White.Alpha(0), middle, middle, middle);

  if (kind == "ring")
    return icon([=](Drawing& d) { d.Outline(Path::Circle(middle, middle, radius - ringWidth / 2), ringWidth, colors::White); });
  if (kind == "disc") return icon([](Drawing& d) { d.Fill(Path::Circle(middle, middle, radius), colors::White); });
  if (kind == "halo") return icon([=](Drawing& d) { d.Fill(Path::Rectangle(0, 0, size, size), fading); });
  if (kind == "rays")
    return icon([=](Drawing& d) {
      constexpr int count = 14;
      constexpr float halfWidth = .1f;  // radians
      const auto rimPoint = [](float angle) {
        return Vector2(middle + middle * std::sin(angle), middle - middle * std::cos(angle));
      };
      for (int i = 0; i < count; ++i) {
        const float angle = 2 * Pi * float(i) / count;
        d.Fill(Path::Polygon({{middle, middle}, rimPoint(angle - halfWidth), rimPoint(angle + halfWidth)}), fading);
      }
    });
  return {};
}

static Sprite FreeShape(std::string_view kind) {
  const Color white = colors::White, clear = white.Alpha(0);
  // The size is 2 pixels across the gradient, where the colour doesn't change, and 0 along it: as many as are shown.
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
  if (kind == "slope")  // a parallelogram
    return {.kind = Sprite::Free, .size = {0, 0}, .paint = [=](Drawing& d) {
              const float inset = d.height / 2;  // its sides are slanted by half of its height
              d.Fill(Path::Polygon({{inset, 0}, {d.width, 0}, {d.width - inset, d.height}, {0, d.height}}), white);
            }};
  return {};
}

// Makes the sprite for a name such as "round12". size: the number in the name, in units: size of the corners, or thickness of a
// ring
static Sprite Shape(std::string_view kind, float size, Color /*unused: the element tints it*/) {
  if (Sprite sliced = SlicedShape(kind, size); sliced.paint) return sliced;
  if (Sprite icon = IconShape(kind, size); icon.paint) return icon;
  return FreeShape(kind);
}

static const SpriteFamily shapeFamily("shape", &Shape);

}  // namespace engine
