#include "content/tracks/Course.h"
#include <algorithm>
#include <cmath>

namespace content {

// ---- curves

static float SmootherStep(float t) {
  t = std::clamp(t, 0.f, 1.f);
  return t * t * t * (t * (t * 6 - 15) + 10);
}

// Returns a value that rises from 0 to 1 and falls back, level at both ends.
static float Bump(float t) {
  const float a = std::clamp(t * (1 - t), 0.f, .25f);
  return 64 * a * a * a;  // (4a)³, which is 1 at the top
}

// Like Bump, for the depth of dips, but so level at the rims that fast cars don't fly out of a dip into the next bend.
static float Hollow(float t) {
  constexpr float rounding = .3f;  // share of each half of the dip that is rounded, at its bottom
  const float distance = std::min(std::abs(2 * t - 1), 1.f);
  const float height = (std::hypot(distance, rounding) - rounding) / (std::hypot(1.f, rounding) - rounding);
  return (1 - height) * (1 - height);
}

float Plateau(float z, float from, float to, float easing) {
  return SmootherStep((z - from) / easing) * SmootherStep((to - z) / easing);
}

float Course::SeamFade(float z) const {
  constexpr float easing = 28;  // m
  return Plateau(z, 0, length, easing);
}

// ---- where the road runs

float Course::CenterX(float z) const {
  if (sweep) return sweep->At(z).x;
  return lateralShift * SmootherStep(z / length) + swing * Bump(z / length);
}

float Course::Hump(float z) const {
  const bool isDip = hump < 0;
  return hump * (isDip ? Hollow(z / length) : Bump(z / length));
}

float Course::LandHeight(float z) const { return climb * SmootherStep(z / length) + Hump(z); }

float Course::Heading(float z) const {
  if (sweep) return sweep->At(z).heading;
  return std::atan2(CenterX(z + .5f) - CenterX(z - .5f), 1.f);
}

float Course::Curvature(float z) const {
  if (sweep) return sweep->At(z).curvature;
  constexpr float step = 4;  // m
  return (CenterX(z + step) - 2 * CenterX(z) + CenterX(z - step)) / (step * step);
}

float Course::Banking(float z) const {
  if (z <= 0 || z >= float(bankSlopes.size()) - 1) return 0;
  const size_t i = size_t(z);
  return std::lerp(bankSlopes[i], bankSlopes[i + 1], z - float(i));
}

Vector2 Course::MapPosition(float z, float d) const {
  if (sweep) {
    // The cross-section is perpendicular to the road, but continues along the x axis further out, so that the inside of a bend
    // doesn't fold.
    constexpr float maxPerpendicular = 40;  // m
    const Sweep::Point point = sweep->At(z);
    const float inner = std::clamp(d, -maxPerpendicular, maxPerpendicular);
    return {point.x + inner * std::cos(point.heading) + d - inner, point.z - inner * std::sin(point.heading)};
  }
  // The cross-section runs along the x axis. A road that runs at an angle to the z axis is cut obliquely, which makes the section
  // longer.
  const float slope = CenterX(z + .5f) - CenterX(z - .5f);
  const float stretch = std::sqrt(1 + slope * slope);
  return {CenterX(z) + d * stretch, z};
}

Vector3 Course::At(float z, float d, float h) const {
  const float distance = std::abs(d);
  // The road's banking continues into the land beside it, and fades out there.
  constexpr float bankedHalfWidth = 12, levelFrom = 34, leveling = 20;  // m
  const float tilt =
      Banking(z) * std::clamp(d, -bankedHalfWidth, bankedHalfWidth) * SmootherStep((levelFrom - distance) / leveling);
  // The sea stays level where the road beside it rises.
  constexpr float shore = 16, shoreWidth = 18;  // m
  const bool isBySea = area == Area::Docks || area == Area::Ice;
  const float sea = isBySea ? Hump(z) * SmootherStep((distance - shore) / shoreWidth) : 0;
  const Vector2 position = MapPosition(z, d);
  return {position.x, LandHeight(z) - sea + h + tilt, position.y};
}

// ---- ramps

// Returns the height of a large ramp in m. distance: m from its beginning
static float LargeRampHeight(float distance) {
  constexpr float curveLength = 40;  // length of the ramp's beginning, where it gets steeper, in m
  constexpr float slope = .088f;     // rise per meter from there on
  return slope * (distance < curveLength ? distance * distance / (2 * curveLength) : distance - curveLength / 2);
}

// Returns the height of any other ramp in m. t: from 0 at its beginning to 1 at its end, where it has the height `rise`
static float JumpRampHeight(float t, float rise) { return rise * t * t * (2 - t); }

float Course::RampHeight(float z, float d) const {
  constexpr float edge = .2f;                        // length behind the ramp's end that still belongs to the ramp, in m
  constexpr float usualRise = 3, narrowRise = 4.3f;  // m
  const float rampLength = shape == Shape::Leap ? largeRampLength : jumpRampLength;
  if (!HasRamp() || z < rampEnd - rampLength || z > rampEnd + edge) return 0;
  const float sideFactor = hasNarrowRamp ? rampProfile.HeightAt(d) : 1;
  const float distance = z - rampEnd + rampLength;
  if (shape == Shape::Leap) return LargeRampHeight(distance) * sideFactor;
  return JumpRampHeight(distance / rampLength, (hasNarrowRamp ? narrowRise : usualRise) * style.rampHeightFactor) * sideFactor;
}

// ---- roofs

bool Course::IsCovered(float z) const {
  constexpr float margin = 3;  // m
  return HasCover() && z > coverFrom - margin && z < coverTo + margin;
}

// Returns by how many m low roofs are raised. They are higher where cars fly: from the end of a ramp on, and behind the top of a
// crest.
float Course::RoofRaise(float z) const {
  constexpr float beforeRampEnd = 30, easingAtRamp = 34;  // m; the roof begins to rise while the car is still on the ramp
  constexpr float crestFrom = 20, easingAtCrest = 40;     // z, m
  switch (shape) {
    case Shape::Jump: return style.maxRoofRaise * Plateau(z, rampEnd - beforeRampEnd, length, easingAtRamp);
    case Shape::Crest: return style.maxRoofRaise * Plateau(z, crestFrom, length, easingAtCrest);
    default: return 0;
  }
}

SolidBox Course::WholePieceTunnel() const {
  constexpr float distance = 20;            // m, from the road's middle to beyond its walls
  constexpr float height = 12, middle = 4;  // m: of the box, and of its middle above the road
  if (!sweep) return {{CenterX(length / 2), middle, length / 2}, {2 * distance + std::abs(lateralShift), height, length}};
  float left = 0, right = 0;
  for (float z : rows) {
    left = std::min(left, CenterX(z) - distance);
    right = std::max(right, CenterX(z) + distance);
  }
  const float endZ = At(length, 0).z;  // a sweep is longer than the way along the z axis
  return {{(left + right) / 2, middle + climb / 2, endZ / 2}, {right - left, height + std::abs(climb), endZ}};
}

// ---- widths

static constexpr float narrowing = 2.4f;  // how much narrower than usual each half of a narrow road is, in m

float Course::HalfWidth(float z) const {
  constexpr float forkWidening = 6, leapWidening = 4.5f;  // m on each side; beside a large ramp there is room to drive past
  constexpr float margin = 20, leapMargin = 24;           // m at the ends where the road has its usual width
  switch (shape) {
    case Shape::Narrow: return halfRoadWidth - narrowing * Plateau(z, margin, length - margin, /*easing=*/50);
    case Shape::Fork: return halfRoadWidth + forkWidening * Plateau(z, margin, length - margin, /*easing=*/140);
    case Shape::Leap: return halfRoadWidth + leapWidening * Plateau(z, leapMargin, length - margin, /*easing=*/60);
    default: return halfRoadWidth + RunOff(z);
  }
}

// Returns the additional width of a bend on each side, in m, which gives cars room to slide. It decreases gradually at the end,
// since cars may still be close to the wall there.
float Course::RunOff(float z) const {
  constexpr float width = 4, easeIn = 50, easeOut = 70;  // m
  const bool isBend = sweep || shape == Shape::S || shape == Shape::BendLeft || shape == Shape::BendRight;
  return isBend ? width * SmootherStep(z / easeIn) * SmootherStep((length - z) / easeOut) : 0;
}

float Course::Widened(float z, float d) const {
  const float halfWidth = HalfWidth(z), distance = std::abs(d);
  const bool isOnRoad = distance < halfRoadWidth;
  return isOnRoad ? d * halfWidth / halfRoadWidth : std::copysign(distance + halfWidth - halfRoadWidth, d);
}

// Returns the traffic's lanes in each direction: two, as painted on the road, but one between the barriers of a chicane. They keep
// clear of parked cars, islands and barriers. On a narrow road, the verge beside the lanes is smaller.
Course::TrafficLanes Course::LanesAt(float z) const {
  constexpr float inner = 1.9f, verge = 3, narrowVerge = 1.4f, spacing = 3.1f, narrowSpacing = 2.8f;  // m
  constexpr float before = 50, behind = 55;  // m of single lane ahead of the first barrier, and behind the second one
  const bool isBetweenBarriers = shape == Shape::Chicane && z > firstBarrier - before && z < secondBarrier + behind;
  if (isBetweenBarriers) return {.middleDistance = inner, .spacing = spacing, .count = 1};
  const float narrowness = std::clamp(-ExtraWidth(z) / narrowing, 0.f, 1.f);
  const float laneWidth = std::lerp(spacing, narrowSpacing, narrowness);
  const float laneEdge = PaintedHalfWidth(z) - std::lerp(verge, narrowVerge, narrowness);
  return {.middleDistance = laneEdge - laneWidth / 2, .spacing = laneWidth, .count = 2};
}

}  // namespace content
