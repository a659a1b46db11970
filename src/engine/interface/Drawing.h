#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/interface/Path.h"

namespace engine {

// A single colour, or a gradient of two. A radial one changes faster near its centre than at its rim.
struct Paint {
  Color from;
  Color to;
  Vector2 start{0};  // where a gradient begins; the centre of a radial one
  Vector2 end{0};    // where the gradient ends; for a radial one, a point on its rim
  bool radial = false;
  Paint(Color c) : from(c), to(c) {}
  Paint(Color from, Color to, Vector2 start, Vector2 end) : from(from), to(to), start(start), end(end) {}
  static Paint Down(Color top, Color bottom, float topY, float bottomY) { return {top, bottom, {0, topY}, {0, bottomY}}; }
  static Paint Across(Color left, Color right, float leftX, float rightX) { return {left, right, {leftX, 0}, {rightX, 0}}; }
  static Paint Around(Color middle, Color rim, float x, float y, float radius) {
    Paint paint(middle, rim, {x, y}, {x + radius, y});
    paint.radial = true;
    return paint;
  }
  Color At(Vector2 p) const;
};

// Paints anti-aliased vector shapes, such as icons, into a picture in memory. Shapes are defined in units, so they can be painted
// in any size.
class Drawing {
 public:
  Drawing(int pixelWidth, int pixelHeight, float scale);  // scale: pixels per unit

  const int pixelWidth;
  const int pixelHeight;
  const float scale;            // pixels per unit
  const float width;            // units
  const float height;           // units
  std::vector<Vector4> pixels;  // premultiplied alpha; top row first

  // ---- shapes. blur: softness of their edges, in units; `transform` doesn't scale it
  void Fill(const Path& path, const Paint& paint, float blur = 0);
  // Outline closes the path, Stroke leaves it open, with flat ends. Half of the thickness lies on each side of the path.
  void Outline(const Path& path, float thickness, const Paint& paint, float blur = 0);
  void Stroke(const Path& path, float thickness, const Paint& paint, float blur = 0);

  void EraseOutside(const Path& path);  // erases what was painted outside of the path

  // ---- settings that affect everything painted afterwards
  Affine transform;             // from the units of shapes to those of the picture
  void Clip(const Path& path);  // limits the visible area; an empty path removes the limit

 private:
  struct Coverage {  // how much of each pixel of an area is covered, from 0 to 255; lengths in pixels
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    std::vector<uint8_t> values;
    int At(int px, int py) const {  // px, py: pixel of the drawing
      px -= x;
      py -= y;
      return px < 0 || py < 0 || px >= width || py >= height ? 0 : values[size_t(py * width + px)];
    }
  };
  enum class Shape { Fill, Outline, Stroke };  // see the functions of these names
  struct Edge {                                // lengths in units
    float thickness = 0;                       // thickness of an outline or a stroke
    float blur = 0;
  };
  Coverage CoverageOf(Path path, Shape shape, const Edge& edge) const;  // in DrawingCoverage.cpp
  Coverage AreaAround(const Path& path, float margin) const;
  void Blend(const Coverage& coverage, const Paint& paint);

  Coverage clip;
  bool isClipped = false;
};

}  // namespace engine
