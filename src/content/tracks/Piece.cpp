#include "content/tracks/Piece.h"
#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"

namespace content {

const char* NameOf(Shape shape) {
  static const char* const names[] = {
      "straight", "bendLeft", "bendRight", "S", "crest", "dip", "jump", "fork", "chicane", "narrow", "tunnel", "leap", "sweep"};
  static_assert(std::size(names) == size_t(Shape::Count));
  return names[int(shape)];
}

bool CanBeIn(Area area, Shape shape) { return shape != Shape::Leap || !StyleOf(area).closed; }

bool CanFollow(Shape before, Shape shape) {
  using enum Shape;
  if (IsRamp(before) && (shape == BendLeft || shape == BendRight || shape == Sweep)) return false;
  const bool mayFly = IsRamp(before) || before == Crest;
  return !(mayFly && (shape == Chicane || shape == Tunnel));
}

float RampProfile::HeightAt(float d) const {
  return std::clamp((baseHalfWidth - std::abs(d - center)) / (baseHalfWidth - topHalfWidth), 0.f, 1.f);
}

// A ramp on one side of the road only has a post on its outer side. On a narrow ramp the posts stand inside the ramp's edges, since
// cars fit between the ramp and the wall.
std::vector<float> RampPosts(const RampProfile& profile, bool isNarrow) {
  const float distance = isNarrow ? profile.baseHalfWidth - .3f : Course::halfRoadWidth + .4f;
  std::vector<float> posts;
  for (float side : {-1.f, 1.f})
    if (side * profile.center >= 0) posts.push_back(profile.center + side * distance);
  return posts;
}

namespace {
// A place along a piece, between two points of its edges.
struct EdgePlace {
  size_t index;  // index of the last point before this place
  float fraction;
  template <class T> T In(const std::vector<T>& values) const { return Lerp(values[index], values[index + 1], fraction); }
};
}  // namespace

static EdgePlace EdgePlaceAt(const Piece& piece, float z) {
  constexpr float justBefore = .001f;  // keeps the place before the last point, so that a next point always exists
  const float lastStep = float(piece.leftEdge.size()) - (1 + justBefore);
  const float step = std::clamp(z / Piece::edgeStep, 0.f, lastStep);
  const size_t index = size_t(step);
  return {index, step - float(index)};
}

Vector3 Piece::PositionAt(float z, float d, float h) const {
  const EdgePlace place = EdgePlaceAt(*this, z);
  const Vector3 left = place.In(leftEdge), right = place.In(rightEdge);
  const float onRamp = ramp.empty() ? 0 : place.In(ramp) * rampProfile.HeightAt(d);
  float offset = d;
  if (!runOff.empty()) {
    // Positions in the last 2 m of a road of usual width move outwards gradually; those beyond, by the whole run-off.
    constexpr float edgeWidth = 2;
    const float shareOfRunOff = std::clamp((std::abs(d) - (Course::halfRoadWidth - edgeWidth)) / edgeWidth, 0.f, 1.f);
    offset += std::copysign(place.In(runOff) * shareOfRunOff, d);
  }
  return (left + right) * .5f + Normalized(right - left) * offset + Vector3(0, h + onRamp, 0);
}

Vector3 Piece::PositionBeside(float z, float d, float h) const {
  if (widening.empty()) return PositionAt(z, d, h);
  return PositionAt(z, d + std::copysign(EdgePlaceAt(*this, z).In(widening), d), h);
}

float Piece::Yaw(float z) const {
  const Vector3 direction = PositionAt(z + 2, 0) - PositionAt(z - 2, 0);
  return std::atan2(direction.x, direction.z);
}

}  // namespace content
