// Raised areas of the deck, such as bulges of a bonnet.
#include <algorithm>
#include <cmath>
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

// A side of an area on the deck, in x and z.
struct AreaSide {
  Vector2 from;
  Vector2 inwards;  // direction into the area, at right angles to the side
  float InwardDistance(Vector3 p) const { return glm::dot(Vector2(p.x, p.z) - from, inwards); }
};

// corners: clockwise, seen from above
std::vector<AreaSide> SidesOf(const std::vector<Vector2>& corners) {
  std::vector<AreaSide> sides;
  for (size_t i = 0; i < corners.size(); i++) {
    const Vector2 along = Normalized(corners[(i + 1) % corners.size()] - corners[i]);
    sides.push_back({corners[i], {along.y, -along.x}});
  }
  return sides;
}

// Returns the area's corners after all sides have moved inwards by this distance in m. At a corner whose two sides move in the
// directions a and b, the vector (a + b) / (1 + a·b) leads 1 m inwards from both sides.
std::vector<Vector2> InsetCorners(const std::vector<AreaSide>& sides, float distance) {
  std::vector<Vector2> inset;
  for (size_t i = 0; i < sides.size(); i++) {
    const Vector2 a = sides[i].inwards, b = sides[(i + sides.size() - 1) % sides.size()].inwards;
    inset.push_back(sides[i].from + (a + b) * (distance / (1 + glm::dot(a, b))));
  }
  return inset;
}

// Raises a triangle of the area. The area's edge follows a quarter of a circle.
void RaiseTriangle(Triangle& triangle, const AreaSide& nearest, float height, float edgeWidth) {
  for (Vertex& v : triangle.corners) {
    const float horizontal = 1 - Clamp01(nearest.InwardDistance(v.position) / edgeWidth);
    const float vertical = std::sqrt(1 - horizontal * horizontal);
    v.position.y += height * vertical;
    v.normal = Normalized(v.normal * vertical - Vector3(nearest.inwards.x, 0, nearest.inwards.y) * horizontal);
  }
}

}  // namespace

void SheetMetal::RaiseArea(const std::vector<Vector2>& corners, float height, float edgeWidth) {
  const std::vector<AreaSide> sides = SidesOf(corners);
  Tool cut;  // without depth, so it only splits triangles
  cut.axis = {0, 1, 0};

  // Two strips along the edge give it corners at which it can be rounded. The outer strip is narrow, as the edge is steepest there.
  const std::vector<Vector2> middle = InsetCorners(sides, edgeWidth * .25f), inner = InsetCorners(sides, edgeWidth);
  const auto cutStrip = [&](const std::vector<Vector2>& from, const std::vector<Vector2>& to) {
    for (size_t i = 0; i < corners.size(); i++) {
      const size_t next = (i + 1) % corners.size();
      cut.outline = {from[i], from[next], to[next], to[i]};
      Apply(cut);
    }
  };
  cutStrip(corners, middle);
  cutStrip(middle, inner);

  for (Triangle& t : triangles) {
    const bool isDeck = t.layer & cut.layers && Normalized(t.Normal()).y >= cut.minCosine;
    if (!isDeck) continue;
    const Vector3 center = t.Centre();
    const AreaSide& nearest =
        *std::ranges::min_element(sides, {}, [&](const AreaSide& side) { return side.InwardDistance(center); });
    const bool isInside = nearest.InwardDistance(center) > 0;
    if (isInside) RaiseTriangle(t, nearest, height, edgeWidth);
  }
}

}  // namespace content
