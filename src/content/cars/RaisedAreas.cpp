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

// Returns the area's corners after all sides have moved inwards by this distance. With a and b, the inward directions of the two
// sides at a corner, the corner moves by (a + b) / (1 + a·b) for each metre: this vector leads 1 m inwards from both sides.
std::vector<Vector2> InsetCorners(const std::vector<AreaSide>& sides, float distance) {
  std::vector<Vector2> inset;
  for (size_t i = 0; i < sides.size(); i++) {
    const Vector2 a = sides[i].inwards, b = sides[(i + sides.size() - 1) % sides.size()].inwards;
    inset.push_back(sides[i].from + (a + b) * (distance / (1 + glm::dot(a, b))));
  }
  return inset;
}

}  // namespace

void SheetMetal::RaiseArea(const std::vector<Vector2>& corners, float height, float edgeWidth) {
  const std::vector<AreaSide> sides = SidesOf(corners);
  Tool cut;
  cut.axis = {0, 1, 0};
  // Two strips along the edge give it corners at which it can be rounded. The outer one is narrow, as the edge is steepest there.
  for (auto [from, to] : {std::pair(0.f, .25f), {.25f, 1.f}}) {
    const std::vector<Vector2> outer = InsetCorners(sides, edgeWidth * from), inner = InsetCorners(sides, edgeWidth * to);
    for (size_t i = 0; i < corners.size(); i++) {
      const size_t next = (i + 1) % corners.size();
      cut.outline = {outer[i], outer[next], inner[next], inner[i]};  // only splits triangles, since the tool has no depth
      Apply(cut);
    }
  }

  for (Triangle& t : triangles) {
    if (!(t.layer & cut.layers) || Normalized(t.Normal()).y < cut.minCosine) continue;
    const Vector3 center = t.Centre();
    const AreaSide& nearest =
        *std::ranges::min_element(sides, {}, [&](const AreaSide& side) { return side.InwardDistance(center); });
    if (nearest.InwardDistance(center) <= 0) continue;  // outside the area
    for (Vertex& v : t.corners) {
      // The edge follows a quarter of a circle.
      const float horizontal = 1 - Clamp01(nearest.InwardDistance(v.position) / edgeWidth);
      const float vertical = std::sqrt(1 - horizontal * horizontal);
      v.position.y += height * vertical;
      v.normal = Normalized(v.normal * vertical - Vector3(nearest.inwards.x, 0, nearest.inwards.y) * horizontal);
    }
  }
}

}  // namespace content
