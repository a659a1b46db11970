#include "content/tracks/props/TransitionHill.h"
#include <algorithm>
#include <cmath>

namespace content {

TransitionHill::End TransitionHill::EndAt(const AreaStyle& own, const AreaStyle& other, float portalZ) const {
  if (own.closed) return {.style = other, .z = course.length / 2, .isAtTop = true};
  return {.style = own, .z = portalZ, .isAtTop = false};
}

// ---- the faces

void TransitionHill::AddTo(MeshBuilder& builder) const {
  const Brush before = begin.style.landscape.Land(), after = end.style.landscape.Land();
  constexpr int border = sections * 2 / 3;  // the next area's ground begins beyond the top
  builder.SetOrigin(Vector3(0));
  for (int i = 0; i + 1 < columns; ++i) {
    for (int j = 0; j < sections; ++j) {
      const Brush& ground = j < border ? before : after;
      builder.Triangle(PointAt(i, j), PointAt(i, j + 1), PointAt(i + 1, j + 1), ground);
      builder.Triangle(PointAt(i, j), PointAt(i + 1, j + 1), PointAt(i + 1, j), ground);
    }
    AddEndWalls(builder, i);
  }
}

// Closes the gap below both ends of the hill with walls, except above the tunnel's mouth. column: that on the left of the walls
void TransitionHill::AddEndWalls(MeshBuilder& builder, int column) const {
  constexpr float mouthHalfWidth = 13;  // m
  const int next = column + 1;
  const bool isAboveMouth = std::abs(DistanceOf(column)) <= mouthHalfWidth && std::abs(DistanceOf(next)) <= mouthHalfWidth;
  if (isAboveMouth) return;
  const Vector3 down(0, -40, 0);
  if (!begin.isAtTop) {
    const Vector3 left = PointAt(column, 0), right = PointAt(next, 0);
    builder.Quad(left + down, left, right, right + down, begin.style.landscape.Land());
  }
  if (!end.isAtTop) {
    const Vector3 left = PointAt(column, sections), right = PointAt(next, sections);
    builder.Quad(right + down, right, left, left + down, end.style.landscape.Land());  // faces away from the wall at the other end
  }
}

// ---- the points

float TransitionHill::DistanceOf(int column) {
  constexpr int half = columns / 2;
  constexpr float distances[half] = {5, 13, 20, 27, 34, 48, 70, 110, 170, 240, 330};  // denser near the road
  return column < half ? -distances[half - 1 - column] : distances[column - half];
}

// Returns how high the hill is at a fraction of its length: from 0 to 1, at its top.
float TransitionHill::RiseAt(float fraction) const {
  constexpr float roundedQuarterTurn = 1.57f, roundedHalfTurn = 3.14f;  // radians; exact angles would move existing hills
  if (end.isAtTop) return std::sin(fraction * roundedQuarterTurn);
  return begin.isAtTop ? std::cos(fraction * roundedQuarterTurn) : std::sin(fraction * roundedHalfTurn);
}

// Returns the height of an open area's land, slightly below its surface. Raised roads have none beside them.
float TransitionHill::LandHeight(const End& hillEnd, float x) const {
  return hillEnd.style.HasLand() ? course.GroundHeight(hillEnd.style, hillEnd.z, x) - .6f : -25;
}

// Returns how high the hill has to be at least, so that it covers the back of the portals.
static float MinHillHeight(float x) {
  constexpr float top = 15, aboveTunnel = 9, tunnelHalfWidth = 14, portalHalfWidth = 30;  // m
  const float height = top - x * x / 70;
  if (std::abs(x) < tunnelHalfWidth) return std::max(height, aboveTunnel);
  return std::abs(x) < portalHalfWidth ? height : -Infinity;
}

Vector3 TransitionHill::PointAt(int column, int section) const {
  const float x = DistanceOf(column), fraction = float(section) / sections;
  const float z = begin.z + (end.z - begin.z) * fraction;

  // A wide, round hill with bumps
  constexpr float height = 34, squaredWidth = 22000;     // m, m²
  constexpr float meanHeight = 1.15f, unevenness = .4f;  // factors on the height
  constexpr float bumpWidth = 36, bumpLength = 26;       // m, across the road and along it
  const float roughness = meanHeight + unevenness * Noise(x / bumpWidth, z / bumpLength, course.seed);
  const float hill = height * std::exp(-x * x / squaredWidth) * roughness;

  const float land = LandHeight(begin, x) * (1 - fraction) + LandHeight(end, x) * fraction;
  return course.At(z, x, std::max(land + hill * RiseAt(fraction), MinHillHeight(x)));
}

}  // namespace content
