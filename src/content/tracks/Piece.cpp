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
  return (!IsRamp(before) && before != Crest) || (shape != Chicane && shape != Tunnel);
}

float RampProfile::HeightAt(float d) const {
  return std::clamp((baseHalfWidth - std::abs(d - centre)) / (baseHalfWidth - topHalfWidth), 0.f, 1.f);
}

Vector3 Piece::PositionAt(float z, float d, float h) const {
  const float step = std::clamp(z / edgeStep, 0.f, float(leftEdge.size()) - 1.001f);
  const size_t i = size_t(step);
  const float fraction = step - float(i);
  const Vector3 left = Lerp(leftEdge[i], leftEdge[i + 1], fraction);
  const Vector3 right = Lerp(rightEdge[i], rightEdge[i + 1], fraction);
  if (!ramp.empty()) h += Lerp(ramp[i], ramp[i + 1], fraction) * rampProfile.HeightAt(d);
  if (!runOff.empty()) {
    constexpr float inner = Course::halfRoadWidth - 2;  // m; things further out belong to the road's edge
    const float shareOfRunOff = std::clamp((std::abs(d) - inner) / 2, 0.f, 1.f);
    d += std::copysign(Lerp(runOff[i], runOff[i + 1], fraction) * shareOfRunOff, d);
  }
  return (left + right) * 0.5f + Normalized(right - left) * d + Vector3(0, h, 0);
}

float Piece::Yaw(float z) const {
  const Vector3 direction = PositionAt(z + 2, 0) - PositionAt(z - 2, 0);
  return std::atan2(direction.x, direction.z);
}

}  // namespace content
