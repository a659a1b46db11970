// Finds places along a course: bends, which get signs, and room for scenery.
#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"

namespace content {

// ---- bends

// Arrows announce a bend where the road still looks straight.
float Course::ArrowDirection(float z) const {
  constexpr float from = 16, to = 72;            // z
  constexpr float minShift = 30, minSwing = 10;  // m to the side; roads that bend less get no arrows
  if (z < from || z >= to) return 0;
  if (sweep) return sweep->BeginsToTheRight() ? 1 : -1;
  const bool isBend = std::abs(lateralShift) > minShift || std::abs(swing) > minSwing;
  if (!isBend) return 0;
  return lateralShift + swing > 0 ? 1 : -1;
}

std::vector<Course::Bend> Course::Bends() const {
  std::vector<Bend> bends;
  constexpr float minCurvature = .0057f;  // radians a metre; less where a bend is eased in and out
  for (float z : rows) {
    const float curvature = Curvature(z);
    if (std::abs(curvature) < minCurvature) continue;
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (bends.empty() || bends.back().outerSide != outerSide) bends.push_back({z, z, outerSide});
    bends.back().to = z;
  }
  return bends;
}

bool Course::IsOuterSideOfSweep(float side, float from, float to) const {
  if (!sweep) return false;
  return std::ranges::any_of(Bends(), [&](const Bend& bend) { return bend.outerSide == side && from < bend.to && to > bend.from; });
}

std::optional<Course::SweepCenter> Course::FindSweepCenter() const {
  if (!sweep) return std::nullopt;
  const std::vector<Bend> bends = Bends();
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return SweepCenter{(longest.from + longest.to) / 2, -longest.outerSide};
}

// ---- scenery

float Course::LandmarkZ(float fraction) const {
  constexpr float beforeLeap = 16;                  // z, ahead of the large ramp
  constexpr float beforeRampEnd = 60;               // m; cars may fly from the ramp's end to beyond the piece
  constexpr float crestLanding = 50, takeOff = 95;  // z; cars are on the road between these two
  constexpr float afterStart = 26, beforeEnd = 24;  // m; near its ends, every piece has its usual width and no roof
  if (shape == Shape::Leap) return beforeLeap;
  if (HasRamp()) return rampEnd - beforeRampEnd;
  if (shape == Shape::Crest) return std::lerp(crestLanding, takeOff, fraction);
  const bool isObstructed = shape == Shape::Fork || shape == Shape::Narrow || HasCover();
  if (!isObstructed) return length * fraction;
  return fraction < .5f ? afterStart : length - beforeEnd;
}

int Course::PickKind(int kinds) const {
  // Neighbouring pieces need different numbers. The formula must not change, since recorded races depend on it.
  const uint32_t pieceNumber = variant + uint32_t(area) / 4 + uint32_t(shape);
  return int(pieceNumber % uint32_t(kinds));
}

}  // namespace content
