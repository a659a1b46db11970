#include "content/tracks/props/Letters.h"
#include "content/pictures/Lettering.h"

using engine::Dot, engine::Normalized, engine::Vector2;

namespace content {

// Returns the end of one edge of a painted stroke. If the stroke continues to `next`, the edges are mitered, so that bends have no
// notches. side: -1 or 1
static Vector2 StrokeEdge(Vector2 from, Vector2 to, const Vector2* next, float side, float halfWidth) {
  const auto sideways = [=](Vector2 direction) { return Vector2(-direction.y, direction.x) * side; };
  const Vector2 direction = Normalized(to - from), edge = sideways(direction);
  if (next) {
    const Vector2 nextEdge = sideways(Normalized(*next - to));
    const float straightness = 1 + Dot(edge, nextEdge);  // from 2, straight on, to 0, where the stroke turns back
    const bool isSharp = straightness <= .5f;            // gets a blunt end, since a mitre would be too long
    if (!isSharp) return to + (edge + nextEdge) * (halfWidth / straightness);
  }
  return to + (direction + edge) * halfWidth;  // a blunt end, longer by half the stroke's width
}

void DrawLetter(char letter, const std::function<Vector2(Vector2)>& toWall, float halfWidth,
    const std::function<void(const std::array<Vector2, 4>&)>& draw) {
  for (std::vector<Vector2> stroke : Lettering::Strokes(letter)) {
    if (stroke.empty()) continue;  // a space
    std::ranges::transform(stroke, stroke.begin(), toWall);
    const size_t last = stroke.size() - 1;
    const bool isRing = stroke.front() == stroke.back();
    for (size_t i = 0; i < last; ++i) {
      const Vector2 &from = stroke[i], &to = stroke[i + 1];
      const Vector2 *before = nullptr, *after = nullptr;
      if (i > 0) before = &stroke[i - 1];
      else if (isRing) before = &stroke[last - 1];  // in a ring, the last point equals the first one
      if (i + 1 < last) after = &stroke[i + 2];
      else if (isRing) after = &stroke[1];
      // The corners at the start are found in the other direction, in which left and right are swapped.
      const Vector2 startLeft = StrokeEdge(to, from, before, -1, halfWidth),
                    startRight = StrokeEdge(to, from, before, 1, halfWidth);
      const Vector2 endLeft = StrokeEdge(from, to, after, 1, halfWidth), endRight = StrokeEdge(from, to, after, -1, halfWidth);
      draw({startLeft, endLeft, endRight, startRight});
    }
  }
}

}  // namespace content
