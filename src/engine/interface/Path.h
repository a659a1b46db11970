#pragma once
#include <initializer_list>
#include <vector>
#include "engine/core/Geometry.h"

namespace engine {

// The outlines of a shape that a Drawing paints. Lengths are in units; y points down. An outline within another outline is a hole.
class Path {
 public:
  // ---- step by step
  Path& Move(float x, float y) { return Add(x, y, PointKind::Start); }  // begins a new outline
  Path& Line(float x, float y) { return Add(x, y, PointKind::OnLine); }
  // Adds a quadratic Bézier curve to (x, y) with the control point (controlX, controlY).
  Path& Curve(float controlX, float controlY, float x, float y) {
    return Add(controlX, controlY, PointKind::Control).Add(x, y, PointKind::OnLine);
  }
  Path& Append(const Path& other) {
    points.insert(points.end(), other.points.begin(), other.points.end());
    return *this;
  }
  Path Moved(float x, float y, float scale = 1) const;  // a copy that is scaled from the origin, then moved

  // ---- rectangles; (x, y) is the upper left corner
  static Path Rectangle(float x, float y, float width, float height, float radius = 0);  // radius: of the corners
  // A rectangle whose bottom right corner is cut off at 45 degrees. The other corners are round.
  static Path CutRectangle(float x, float y, float width, float height, float radius, float cut);

  // ---- other shapes; (x, y) is the centre
  static Path Polygon(std::initializer_list<Vector2> corners);
  static Path Circle(float x, float y, float radius) { return Ellipse(x, y, radius, radius); }
  static Path Ellipse(float x, float y, float radiusX, float radiusY);
  static Path Arc(float x, float y, float radius, float fromDegrees, float toDegrees);  // open; clockwise from the top
  static Path Star(float x, float y, float radius, float innerRadius, int tips = 5);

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

}  // namespace engine
