#include "content/tracks/props/CableCar.h"
#include <algorithm>
#include <cmath>

namespace content {

static constexpr float ropeDistance = 25, mastTopHeight = 22;  // from the road's middle, and above the road
static constexpr float ropeSag = 5;
static const Brush cableSteel{0x59636F}, cableRed{0xE0452C};

// A usual piece has a single mast. A long bend has more, so that the rope can follow it.
static int MastsOf(const Course& course) {
  constexpr float spanInBends = 110;  // roughly, since the masts divide the piece evenly
  return course.sweep ? int(std::round(course.length / spanInBends)) : 1;
}

CableCar::CableCar(const Site& site) : CommonProps(site), masts(MastsOf(course)), span(course.length / float(masts)) {}

void CableCar::Add() {
  for (int mast = 0; mast < masts; ++mast) {
    AddRope(mast);
    for (const float offset : {.2f, .72f}) {
      const float position = float(mast) + offset;
      props.SetOrigin(RopeAt(position), course.Heading(position * span));
      AddCabin();
    }
    props.SetOrigin(MastTop(mast), course.Heading(MastZ(mast)));
    AddMast();
  }
}

// ---- the rope

Vector3 CableCar::MastTop(int mast) const { return course.At(MastZ(mast), ropeDistance, mastTopHeight); }

Vector3 CableCar::LowestPointBefore(int mast) const {
  const bool isAtEndOfPiece = mast == 0 || mast == masts;
  if (isAtEndOfPiece) return course.At(float(mast) * span, ropeDistance, mastTopHeight - ropeSag);
  return (MastTop(mast - 1) + MastTop(mast)) / 2.f - Vector3(0, ropeSag, 0);
}

// On each side of a mast, the rope is half of a parabola.
Vector3 CableCar::RopeAt(float position) const {
  const int mast = std::min(int(position), masts - 1);
  const float fraction = position - float(mast);  // of the span, with the mast at .5
  const Vector3 lowest = LowestPointBefore(fraction < .5f ? mast : mast + 1), top = MastTop(mast);
  const float nearness = 1 - std::abs(fraction - .5f) * 2;  // 0 at the lowest point, 1 at the mast
  return Vector3(Lerp(lowest.x, top.x, nearness), Lerp(lowest.y, top.y, nearness * nearness), Lerp(lowest.z, top.z, nearness));
}

void CableCar::AddRope(int mast) {
  constexpr float segmentLength = 16;  // roughly
  const int segments = int(span / segmentLength);
  const auto jointAt = [&](int i) { return RopeAt(float(mast) + float(i) / float(segments)); };
  props.SetOrigin(Vector3(0));
  for (int i = 0; i < segments; ++i) props.Beam(jointAt(i), jointAt(i + 1), .14f, cableSteel);
}

// ---- cabins and masts

void CableCar::AddCabin() {
  props.Beam({0, -3, 0}, Vector3(0), .16f, cableSteel);
  props.Box({0, -5.6f, 0}, {2.2f, 2.6f, 3}, cableRed, {0xF0EDE6});
  props.Box({0, -4.6f, 0}, {2.26f, 1, 2.6f}, {0x1C2630});  // windows
}

void CableCar::AddMast() {
  constexpr float height = 34;
  for (float x : {-2.6f, 2.6f}) props.Beam({x, -height, 0}, {x * .2f, 0, 0}, .7f, cableSteel);  // legs, which converge upwards

  // Braces from the left leg up to the right one. These slopes keep their ends on the legs, roughly.
  constexpr float braceHeight = 7, leftSlope = .07f, rightSlope = .05f;
  for (float y = -26; y < -4; y += braceHeight)
    props.Beam({y * leftSlope, y, 0}, {-y * rightSlope, y + braceHeight, 0}, .3f, cableSteel);

  props.Beam({-4, 0, 0}, {4, 0, 0}, .8f, cableRed);  // carries the rope
}

}  // namespace content
