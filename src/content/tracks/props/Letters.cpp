#include "content/tracks/props/Letters.h"
#include <algorithm>
#include <optional>
#include "content/pictures/Lettering.h"

using engine::Dot, engine::Normalized, engine::Vector2;

namespace content {

namespace {
enum class Edge { Left, Right };  // as seen in the direction of the stroke, where y points up
}

static Vector2 Sideways(Vector2 direction, Edge edge) {
  const Vector2 left(-direction.y, direction.x);
  return edge == Edge::Left ? left : -left;
}

// Returns a corner of a part at one of its ends. next: where the stroke continues from there, if it does; then the corner is
// mitred, so that bends have no notches
static Vector2 CornerAt(Vector2 end, Vector2 otherEnd, std::optional<Vector2> next, Edge edge, float halfWidth) {
  const Vector2 direction = Normalized(end - otherEnd), sideways = Sideways(direction, edge);
  if (next) {
    const Vector2 nextSideways = Sideways(Normalized(*next - end), edge);
    const float straightness = 1 + Dot(sideways, nextSideways);  // from 2, straight on, to 0, where the stroke turns back
    const bool isSharp = straightness <= .5f;                    // gets a blunt end, since a mitre would be too long
    if (!isSharp) return end + (sideways + nextSideways) * (halfWidth / straightness);
  }
  return end + (direction + sideways) * halfWidth;  // a blunt end, longer by half the stroke's width
}

// Appends the parts of one stroke, which runs straight from point to point.
static void AppendParts(std::vector<StrokePart>& parts, const std::vector<Vector2>& points, float halfWidth) {
  const int last = int(points.size()) - 1;
  const bool isRing = points.front() == points.back();
  const auto pointAt = [&](int i) -> std::optional<Vector2> {
    if (i >= 0 && i <= last) return points[size_t(i)];
    if (!isRing) return std::nullopt;
    return i < 0 ? points[size_t(last) - 1] : points[1];  // in a ring, the last point equals the first one
  };
  for (int i = 0; i < last; ++i) {
    const Vector2 from = points[size_t(i)], to = points[size_t(i) + 1];
    const std::optional<Vector2> before = pointAt(i - 1), after = pointAt(i + 2);
    // The corners at the start are found by looking back, so left and right are swapped.
    const Vector2 startLeft = CornerAt(from, to, before, Edge::Right, halfWidth);
    const Vector2 startRight = CornerAt(from, to, before, Edge::Left, halfWidth);
    const Vector2 endLeft = CornerAt(to, from, after, Edge::Left, halfWidth);
    const Vector2 endRight = CornerAt(to, from, after, Edge::Right, halfWidth);
    parts.push_back({startLeft, endLeft, endRight, startRight});
  }
}

std::vector<StrokePart> PaintedStrokes(char letter, const std::function<Vector2(Vector2)>& toWall, float halfWidth) {
  std::vector<StrokePart> parts;
  for (std::vector<Vector2> points : Lettering::Strokes(letter)) {
    std::ranges::transform(points, points.begin(), toWall);
    AppendParts(parts, points, halfWidth);
  }
  return parts;
}

}  // namespace content
