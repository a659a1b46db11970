#include "content/tracks/Sweep.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Maths.h"

namespace content {

static constexpr float ease = 24;  // m, from straight ahead to the full curve

// Share of the full curve, in a bend of that length
static double Curve(double at, double length) {
  const double t = std::clamp(std::min(at, length - at) / ease, 0., 1.);
  return t * t * (3 - 2 * t);
}

Sweep::Sweep(const std::vector<float>& headings, float radius) {
  constexpr float beat = 20;  // m: lamps and lines on the road go on evenly in the next piece
  std::vector<double> turns;
  double heading = 0, all = 0;  // radians
  for (size_t i = 0; i <= headings.size(); ++i) {
    const double to = i < headings.size() ? double(headings[i]) * engine::Deg2Rad : 0;
    turns.push_back(to - heading);
    all += std::abs(to - heading);
    heading = to;
  }
  const double eased = ease * double(turns.size()), length = std::round((all * radius + eased) / beat) * beat,
               evenRadius = (length - eased) / all;
  constexpr int steps = 8;  // a metre
  size_t bend = 0;
  double from = 0, x = 0, z = 0;
  heading = 0;
  for (int step = 0;; ++step) {
    const double along = double(step) / steps;
    const auto endOf = [&] { return from + std::abs(turns[bend]) * evenRadius + ease; };
    while (bend + 1 < turns.size() && along >= endOf()) from = endOf(), ++bend;
    const auto curveAt = [&](double at) { return std::copysign(Curve(at - from, endOf() - from) / evenRadius, turns[bend]); };
    if (step % steps == 0) points.push_back({float(x), float(z), float(heading), float(curveAt(along))});
    if (along >= length) break;
    const double turn = curveAt(along + .5 / steps) / steps;
    x += std::sin(heading + turn / 2) / steps;
    z += std::cos(heading + turn / 2) / steps;
    heading += turn;
  }
  points.back().heading = 0;
}

Sweep::Point Sweep::At(float along) const {
  if (along <= 0) return {0, along, 0, 0};
  const Point& end = points.back();
  if (along >= Length()) return {end.x, end.z + along - Length(), 0, 0};
  const size_t i = size_t(along);
  const float share = along - float(i);
  const auto between = [&](float Point::*what) { return std::lerp(points[i].*what, points[i + 1].*what, share); };
  return {between(&Point::x), between(&Point::z), between(&Point::heading), between(&Point::curve)};
}

}  // namespace content
