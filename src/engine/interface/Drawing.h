#pragma once
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Geometry.h"

namespace engine {

// Outlines for Drawing. Lengths in units, y down from the top left. Shapes inside others are holes.
class Path {
 public:
  Path& Move(float x, float y) { return Add(x, y, PointKind::Start); }
  Path& Line(float x, float y) { return Add(x, y, PointKind::OnLine); }
  // Adds a quadratic Bézier curve to (x, y) with the control point (cx, cy).
  Path& Curve(float cx, float cy, float x, float y) { return Add(cx, cy, PointKind::Control).Add(x, y, PointKind::OnLine); }
  Path& Append(const Path& other) {
    points.insert(points.end(), other.points.begin(), other.points.end());
    return *this;
  }
  Path Moved(float x, float y, float scale = 1) const;  // scaled from the origin first

  static Path Polygon(std::initializer_list<Vector2> corners);
  static Path Rectangle(float x, float y, float w, float h, float radius = 0);
  // A rectangle whose bottom right corner is cut off at 45 degrees. The other corners are round.
  static Path CutRectangle(float x, float y, float w, float h, float radius, float cut);
  static Path Circle(float x, float y, float radius) { return Ellipse(x, y, radius, radius); }
  static Path Ellipse(float x, float y, float rx, float ry);
  static Path Arc(float x, float y, float radius, float fromDegrees, float toDegrees);  // open; clockwise from the top
  static Path Star(float x, float y, float radius, float innerRadius, int points = 5);

  enum class PointKind { Start, OnLine, Control };  // Start: begins a new outline
  struct Point {
    Vector2 position;
    PointKind kind;
  };
  std::vector<Point> points;

 private:
  Path& Add(float x, float y, PointKind kind) {
    points.push_back({{x, y}, kind});
    return *this;
  }
};

// A single colour, or a gradient of two. A radial one changes faster near its centre than at its rim.
struct Paint {
  Color from;
  Color to;
  Vector2 start{0};  // where a gradient begins; the centre of a radial one
  Vector2 end{0};    // where the gradient ends; for a radial one, a point on its rim
  bool radial = false;
  Paint(Color c) : from(c), to(c) {}
  Paint(Color from, Color to, Vector2 start, Vector2 end) : from(from), to(to), start(start), end(end) {}
  static Paint Down(Color top, Color bottom, float y0, float y1) { return {top, bottom, {0, y0}, {0, y1}}; }
  static Paint Across(Color left, Color right, float x0, float x1) { return {left, right, {x0, 0}, {x1, 0}}; }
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
  // blur: softness of the edges, in units; `transform` doesn't scale it
  void Fill(const Path& path, const Paint& paint, float blur = 0);
  // Outline closes the path, Stroke leaves it open, with flat ends. Half of the thickness lies on each side of the path.
  void Outline(const Path& path, float thickness, const Paint& paint, float blur = 0);
  void Stroke(const Path& path, float thickness, const Paint& paint, float blur = 0);
  void Clip(const Path& path);          // clips everything painted afterwards; an empty path removes the clipping
  void EraseOutside(const Path& path);  // erases what was painted outside of the path
  const int pixelWidth;
  const int pixelHeight;
  const float scale;            // pixels per unit
  const float width;            // units
  const float height;           // units
  Affine transform;             // moves, turns and scales everything painted afterwards
  std::vector<Vector4> pixels;  // premultiplied alpha; top row first

 private:
  struct Coverage {  // how much of each pixel of an area is covered, from 0 to 255; lengths in pixels
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    std::vector<uint8_t> values;
    int At(int px, int py) const {
      px -= x;
      py -= y;
      return px < 0 || py < 0 || px >= width || py >= height ? 0 : values[size_t(py * width + px)];
    }
  };
  enum class Shape { Fill, Outline, Stroke };  // see the functions of these names
  struct Edge {                                // how the edge of a shape is drawn; lengths in units
    float thickness = 0;                       // thickness of the line or outline; 0 for an area
    float blur = 0;
  };
  Coverage AreaAround(const Path& path, float margin) const;
  Coverage CoverageOf(Path path, Shape shape, const Edge& edge) const;
  Coverage CoverageOf(Path path, Shape shape) const { return CoverageOf(std::move(path), shape, {}); }
  void Blend(const Coverage& coverage, const Paint& paint);
  Coverage clip;
  bool isClipped = false;
};

}  // namespace engine
