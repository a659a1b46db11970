#include "content/tracks/CoursePlaces.h"
#include <algorithm>
#include <cmath>

namespace content {

// ---- bends

std::vector<Bend> BendsOf(const Course& course) {
  std::vector<Bend> bends;
  constexpr float minCurvature = .0057f;  // radians a metre; less where a bend is eased in and out
  for (float z : course.rows) {
    const float curvature = course.Curvature(z);
    if (std::abs(curvature) < minCurvature) continue;
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (bends.empty() || bends.back().outerSide != outerSide) bends.push_back({.from = z, .to = z, .outerSide = outerSide});
    bends.back().to = z;
  }
  return bends;
}

std::optional<SweepCenter> FindSweepCenter(const Course& course) {
  if (!course.sweep) return std::nullopt;
  const std::vector<Bend> bends = BendsOf(course);
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return SweepCenter{.z = (longest.from + longest.to) / 2, .side = -longest.outerSide};
}

bool IsOuterSideOfSweep(const Course& course, float side, float from, float to) {
  if (!course.sweep) return false;
  return std::ranges::any_of(
      BendsOf(course), [&](const Bend& bend) { return bend.outerSide == side && from < bend.to && to > bend.from; });
}

// ---- scenery

float LandmarkZ(const Course& course, float fraction) {
  switch (course.shape) {
    case Shape::Leap: return 16;                   // before the large ramp
    case Shape::Jump: return course.rampEnd - 60;  // before the ramp; cars may fly from its end to beyond the piece
    case Shape::Crest: {
      constexpr float landing = 50, takeOff = 95;  // z between which cars touch the road
      return std::lerp(landing, takeOff, fraction);
    }
    default: break;
  }
  const bool isObstructed = course.shape == Shape::Fork || course.shape == Shape::Narrow || course.HasCover();
  if (!isObstructed) return course.length * fraction;
  constexpr float afterStart = 26, beforeEnd = 24;  // m; near its ends, every piece has its usual width and no roof
  return fraction < .5f ? afterStart : course.length - beforeEnd;
}

int PickKind(const Course& course, int kinds) {
  // Neighbouring pieces need different numbers. The formula must not change, since recorded races depend on it.
  const uint32_t pieceNumber = course.variant + uint32_t(course.area) / 4 + uint32_t(course.shape);
  return int(pieceNumber % uint32_t(kinds));
}

}  // namespace content
