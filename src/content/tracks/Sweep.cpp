#include "content/tracks/Sweep.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Maths.h"

namespace content {

static constexpr float ease = 24;  // m, from straight ahead to the full curve

namespace {
struct Bend {
  double turn, radius;      // radians; m
  double from = 0, to = 0;  // shares of the full curve at both ends, where the bend continues into another one

  double Length() const { return std::abs(turn) * radius + ease * (1 - (from + to) / 2); }
  double CurveAt(double along) const {  // radians a metre, to the right
    const auto eased = [&](double share, double since) {
      const double t = std::clamp(since / ease, 0., 1.);
      return std::lerp(share, 1., t * t * (3 - 2 * t));
    };
    return std::copysign(std::min(eased(from, along), eased(to, Length() - along)) / radius, turn);
  }
};
}  // namespace

static std::vector<Bend> BendsOf(const std::vector<Sweep::Turn>& turns) {
  std::vector<Bend> bends;
  double heading = 0;  // degrees
  for (const Sweep::Turn& turn : turns) {
    bends.push_back({(double(turn.to) - heading) * engine::Deg2Rad, turn.radius});
    heading = turn.to;
  }
  for (size_t i = 1; i < bends.size(); ++i) {
    Bend &before = bends[i - 1], &after = bends[i];
    if (before.turn * after.turn < 0) continue;
    before.to = std::min(before.radius / after.radius, 1.);
    after.from = std::min(after.radius / before.radius, 1.);
  }
  return bends;
}

Sweep::Sweep(const std::vector<Turn>& turns) {
  // In m. The length is a multiple of this, so that lamps and lines on the road continue evenly in the next piece.
  constexpr float beat = 20;
  std::vector<Bend> bends = BendsOf(turns);
  double round = 0, length = 0;
  for (const Bend& bend : bends) {
    round += std::abs(bend.turn) * bend.radius;
    length += bend.Length();
  }
  const double wider = 1 + (std::round(length / beat) * beat - length) / round;
  length = std::round(length / beat) * beat;
  for (Bend& bend : bends) bend.radius *= wider;
  constexpr int steps = 8;  // a metre
  size_t now = 0;
  double from = 0, x = 0, z = 0, heading = 0;
  for (int step = 0;; ++step) {
    const double along = double(step) / steps;
    while (now + 1 < bends.size() && along >= from + bends[now].Length()) from += bends[now++].Length();
    const auto curveAt = [&](double at) { return bends[now].CurveAt(at - from); };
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
