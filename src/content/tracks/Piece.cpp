#include "content/tracks/Piece.h"
#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"

namespace content {

namespace {
// A place along a piece, between two points of its edges.
struct EdgePlace {
  size_t previous;  // index of the last point before this place
  float fraction;   // 0 at the previous point, 1 at the next point
  template <class T> T In(const std::vector<T>& values) const { return Lerp(values[previous], values[previous + 1], fraction); }
};
}  // namespace

static EdgePlace EdgePlaceAt(const Piece& piece, float z) {
  constexpr float justBefore = .001f;  // keeps the place before the last point, so that a next point always exists
  const float lastPlace = float(piece.leftEdge.size()) - (1 + justBefore);
  const float place = std::clamp(z / Piece::edgeStep, 0.f, lastPlace);
  const size_t previous = size_t(place);
  return {previous, place - float(previous)};
}

// Returns where a bend's run-off moves a position that is d metres to the right of the road's middle. Positions near the edge of a
// road of usual width move outwards gradually; those beyond the edge, by the whole run-off.
static float MovedByRunOff(float d, float runOff) {
  constexpr float edgeWidth = 2;  // m
  const float share = std::clamp((std::abs(d) - (Course::halfRoadWidth - edgeWidth)) / edgeWidth, 0.f, 1.f);
  return d + std::copysign(runOff * share, d);
}

Vector3 Piece::PositionAt(float z, float d, float h) const {
  const EdgePlace place = EdgePlaceAt(*this, z);
  const Vector3 left = place.In(leftEdge), right = place.In(rightEdge);
  const Vector3 middle = (left + right) * .5f;
  const float distance = runOff.empty() ? d : MovedByRunOff(d, place.In(runOff));
  const float rampHeight = ramp.empty() ? 0 : place.In(ramp) * rampProfile.HeightAt(d);
  return middle + Normalized(right - left) * distance + Vector3(0, h + rampHeight, 0);
}

Vector3 Piece::PositionBeside(float z, float d, float h) const {
  if (widening.empty()) return PositionAt(z, d, h);
  const float extraWidth = EdgePlaceAt(*this, z).In(widening);
  return PositionAt(z, d + std::copysign(extraWidth, d), h);
}

float Piece::Yaw(float z) const {
  const Vector3 direction = PositionAt(z + 2, 0) - PositionAt(z - 2, 0);
  return std::atan2(direction.x, direction.z);
}

}  // namespace content
