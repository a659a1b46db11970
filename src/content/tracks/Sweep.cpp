#include "content/tracks/Sweep.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Maths.h"

namespace content {

static constexpr float ease = 24;  // length in m over which the curvature rises from 0 to its full value

namespace {
struct Arc {
  double angle, radius;  // angle in radians, positive to the right; radius in m
  // Fractions of the full curvature at both ends, where the bend continues into another one.
  double startFraction = 0, endFraction = 0;

  // In an eased stretch the road turns half as much as it would at the full curvature, so the arc gets longer by half the stretch.
  double Length() const { return std::abs(angle) * radius + ease * (1 - (startFraction + endFraction) / 2); }
  double CurvatureAt(double along) const {  // radians a meter, to the right
    // Returns the curvature near one end, as a fraction of the full one. fraction: at the end itself; distance: m from there
    const auto eased = [&](double fraction, double distance) {
      const double t = std::clamp(distance / ease, 0., 1.);
      return std::lerp(fraction, 1., t * t * (3 - 2 * t));
    };
    return std::copysign(std::min(eased(startFraction, along), eased(endFraction, Length() - along)) / radius, angle);
  }
};
}  // namespace

static std::vector<Arc> ArcsOf(const std::vector<Sweep::Turn>& turns) {
  std::vector<Arc> arcs;
  double heading = 0;  // degrees
  for (const Sweep::Turn& turn : turns) {
    arcs.push_back({(double(turn.heading) - heading) * engine::Deg2Rad, turn.radius});
    heading = turn.heading;
  }
  for (size_t i = 1; i < arcs.size(); ++i) {
    Arc &before = arcs[i - 1], &after = arcs[i];
    if (before.angle * after.angle < 0) continue;  // bends to different sides: the road is straight between them
    before.endFraction = std::min(before.radius / after.radius, 1.);
    after.startFraction = std::min(after.radius / before.radius, 1.);
  }
  return arcs;
}

// Adapts the radii so that the whole length is a multiple of 20 m. Then lamps and lines on the road continue evenly in the next
// piece. Returns that length.
static double RoundLength(std::vector<Arc>& arcs) {
  constexpr float lengthStep = 20;  // m
  double arcLength = 0, length = 0;
  for (const Arc& arc : arcs) {
    arcLength += std::abs(arc.angle) * arc.radius;
    length += arc.Length();
  }
  const double roundedLength = std::round(length / lengthStep) * lengthStep;
  const double radiusFactor = 1 + (roundedLength - length) / arcLength;
  for (Arc& arc : arcs) arc.radius *= radiusFactor;
  return roundedLength;
}

Sweep::Sweep(const std::vector<Turn>& turns) {
  std::vector<Arc> arcs = ArcsOf(turns);
  const double length = RoundLength(arcs);

  // Drives along the course in small steps, since no formula gives the position on an eased bend. Notes a point after each meter.
  constexpr int steps = 8;  // a meter
  size_t arcIndex = 0;
  double arcStart = 0;  // distance at which this arc begins
  double x = 0, z = 0, heading = 0;
  for (int step = 0;; ++step) {
    const double distance = double(step) / steps;
    while (arcIndex + 1 < arcs.size() && distance >= arcStart + arcs[arcIndex].Length()) {
      arcStart += arcs[arcIndex].Length();
      ++arcIndex;
    }
    const auto curvatureAt = [&](double position) { return arcs[arcIndex].CurvatureAt(position - arcStart); };
    if (step % steps == 0) points.push_back({float(x), float(z), float(heading), float(curvatureAt(distance))});
    if (distance >= length) break;
    const double headingChange = curvatureAt(distance + .5 / steps) / steps;  // uses the curvature in the middle of the step
    x += std::sin(heading + headingChange / 2) / steps;
    z += std::cos(heading + headingChange / 2) / steps;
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
