#include "engine/interface/Path.h"

namespace engine {

Path Path::Moved(float x, float y, float scale) const {
  Path moved = *this;
  for (auto& p : moved.points) p.position = p.position * scale + Vector2(x, y);
  return moved;
}

// ---- rectangles

// If `cut` isn't 0, the bottom right corner isn't round: this length is cut off both of its sides.
static Path RoundedRectangle(float x, float y, float width, float height, float radius, float cut) {
  const float right = x + width;
  const float bottom = y + height;
  Path path;
  const auto addRoundCorner = [&](float centerX, float centerY, float fromDegrees) {
    const Path arc = Path::Arc(centerX, centerY, radius, fromDegrees, fromDegrees + 90);
    for (auto& p : arc.points) path.Line(p.position.x, p.position.y);
  };
  addRoundCorner(right - radius, y + radius, 0);
  if (cut > 0) path.Line(right, bottom - cut).Line(right - cut, bottom);
  else addRoundCorner(right - radius, bottom - radius, 90);
  addRoundCorner(x + radius, bottom - radius, 180);
  addRoundCorner(x + radius, y + radius, 270);
  path.points.front().kind = Path::PointKind::Start;
  return path;
}

Path Path::Rectangle(float x, float y, float width, float height, float radius) {
  if (radius > 0) return RoundedRectangle(x, y, width, height, radius, /*cut=*/0);
  return Polygon({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}});
}

Path Path::CutRectangle(float x, float y, float width, float height, float radius, float cut) {
  return RoundedRectangle(x, y, width, height, radius, cut);
}

// ---- other shapes

Path Path::Polygon(std::initializer_list<Vector2> corners) {
  Path path;
  for (Vector2 c : corners) path.Add(c.x, c.y, path.points.empty() ? PointKind::Start : PointKind::OnLine);
  return path;
}

Path Path::Ellipse(float x, float y, float radiusX, float radiusY) {
  Path path = Arc(0, 0, 1, 0, 360);
  for (auto& p : path.points) p.position = Vector2(x, y) + p.position * Vector2(radiusX, radiusY);
  return path;
}

Path Path::Arc(float x, float y, float radius, float fromDegrees, float toDegrees) {
  Path path;
  constexpr float degreesPerLine = 3.75f;
  constexpr float radiansPerDegree = 0.01745329f;  // not Deg2Rad: its last digit differs, which would change the pictures
  const int lines = std::max(2, int(std::abs(toDegrees - fromDegrees) / degreesPerLine));
  for (int i = 0; i <= lines; ++i) {
    const float angle = (fromDegrees + (toDegrees - fromDegrees) * float(i) / float(lines)) * radiansPerDegree;
    path.Add(x + std::sin(angle) * radius, y - std::cos(angle) * radius, i ? PointKind::OnLine : PointKind::Start);
  }
  return path;
}

Path Path::Star(float x, float y, float radius, float innerRadius, int tips) {
  Path path;
  for (int i = 0; i < tips * 2; ++i) {  // a tip, then the corner between it and the next one
    const float angle = Pi * float(i) / float(tips);
    const float r = i % 2 ? innerRadius : radius;
    path.Add(x + std::sin(angle) * r, y - std::cos(angle) * r, i ? PointKind::OnLine : PointKind::Start);
  }
  return path;
}

}  // namespace engine
