#include "content/tracks/Sweep.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Maths.h"

namespace content {

namespace {

constexpr float easedLength = 24;  // m over which the curvature rises from 0 to that of the arc

// One turn. Its curvature is eased in and out.
struct Arc {
  double angle;   // radians, positive to the right
  double radius;  // m
  // Curvature at both ends, as a share of that in the middle; above 0 where the bend continues into another arc.
  double startShare = 0;
  double endShare = 0;

  // While the curvature is eased, the road turns half as much as in the middle. So the arc gets longer by half of these stretches.
  double Length() const { return std::abs(angle) * radius + easedLength * (1 - (startShare + endShare) / 2); }

  // Returns the curvature in radians a meter, positive to the right. distance: m from the beginning of the arc
  double CurvatureAt(double distance) const {
    const double share = std::min(ShareNearEnd(startShare, distance), ShareNearEnd(endShare, Length() - distance));
    return std::copysign(share / radius, angle);
  }

 private:
  static double ShareNearEnd(double shareAtEnd, double distanceFromEnd) {
    const double t = std::clamp(distanceFromEnd / easedLength, 0., 1.);
    return std::lerp(shareAtEnd, 1., t * t * (3 - 2 * t));
  }
};

}  // namespace

static std::vector<Arc> ArcsOf(const std::vector<Sweep::Turn>& turns) {
  std::vector<Arc> arcs;
  double degrees = 0;
  for (const Sweep::Turn& turn : turns) {
    arcs.push_back({(double(turn.endDegrees) - degrees) * engine::Deg2Rad, turn.radius});
    degrees = turn.endDegrees;
  }

  for (size_t i = 1; i < arcs.size(); ++i) {
    Arc& before = arcs[i - 1];
    Arc& after = arcs[i];
    const bool isSameSide = before.angle * after.angle >= 0;
    if (!isSameSide) continue;  // between a left and a right turn, the road is straight
    before.endShare = std::min(before.radius / after.radius, 1.);
    after.startShare = std::min(after.radius / before.radius, 1.);
  }
  return arcs;
}

// Adapts the radii so that the whole length is a multiple of 20 m. Then lamps and lines on the road continue evenly in the next
// piece. Returns that length.
static double RoundLength(std::vector<Arc>& arcs) {
  constexpr float lengthStep = 20;  // m
  double lengthWithoutEasing = 0;
  double length = 0;
  for (const Arc& arc : arcs) {
    lengthWithoutEasing += std::abs(arc.angle) * arc.radius;
    length += arc.Length();
  }
  const double roundedLength = std::round(length / lengthStep) * lengthStep;
  const double radiusFactor = 1 + (roundedLength - length) / lengthWithoutEasing;
  for (Arc& arc : arcs) arc.radius *= radiusFactor;
  return roundedLength;
}

namespace {
struct ArcPlace {
  const Arc& arc;
  double start;  // m from the beginning of the sweep to that of the arc
};
}  // namespace

static ArcPlace FindArc(const std::vector<Arc>& arcs, double distance) {
  double start = 0;
  size_t i = 0;
  while (i + 1 < arcs.size() && distance >= start + arcs[i].Length()) {
    start += arcs[i].Length();
    ++i;
  }
  return {arcs[i], start};
}

// Follows the course in small steps, since no formula gives the position on an eased bend.
Sweep::Sweep(const std::vector<Turn>& turns) {
  std::vector<Arc> arcs = ArcsOf(turns);
  const double length = RoundLength(arcs);
  constexpr int stepsPerMeter = 8;
  const int lastStep = int(length) * stepsPerMeter;
  double x = 0, z = 0, heading = 0;
  for (int step = 0; step <= lastStep; ++step) {
    const double distance = double(step) / stepsPerMeter;
    const auto& [arc, arcStart] = FindArc(arcs, distance);
    if (step % stepsPerMeter == 0)
      points.push_back({float(x), float(z), float(heading), float(arc.CurvatureAt(distance - arcStart))});

    const double middleOfStep = distance + .5 / stepsPerMeter;
    const double headingChange = arc.CurvatureAt(middleOfStep - arcStart) / stepsPerMeter;
    x += std::sin(heading + headingChange / 2) / stepsPerMeter;
    z += std::cos(heading + headingChange / 2) / stepsPerMeter;
    heading += headingChange;
  }
  points.back().heading = 0;  // removes the rounding errors of the steps: the road ends straight ahead
}

bool Sweep::BeginsToTheRight() const { return points[1].heading > 0; }

Sweep::Point Sweep::At(float distance) const {
  if (distance <= 0) return {.x = 0, .z = distance, .heading = 0, .curvature = 0};
  const Point& end = points.back();
  if (distance >= Length()) return {.x = end.x, .z = end.z + distance - Length(), .heading = 0, .curvature = 0};
  const size_t i = size_t(distance);
  const float fraction = distance - float(i);
  const auto between = [&](float Point::*member) { return std::lerp(points[i].*member, points[i + 1].*member, fraction); };
  return {between(&Point::x), between(&Point::z), between(&Point::heading), between(&Point::curvature)};
}

}  // namespace content
