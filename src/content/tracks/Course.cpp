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

float Course::Heading(float z) const {
  if (sweep) return sweep->At(z).heading;
  return std::atan2(CenterX(z + .5f) - CenterX(z - .5f), 1.f);
}

float Course::Curvature(float z) const {
  if (sweep) return sweep->At(z).curvature;
  constexpr float step = 4;  // m
  return (CenterX(z + step) - 2 * CenterX(z) + CenterX(z - step)) / (step * step);
}

// The arrows are painted where the road still looks straight.
float Course::ArrowDirection(float z) const {
  constexpr float from = 16, to = 72;            // z
  constexpr float minShift = 30, minSwing = 10;  // m to the side; roads that bend less get no arrows
  if (z < from || z >= to) return 0;
  if (sweep) return sweep->BeginsToTheRight() ? 1 : -1;
  const bool isBend = std::abs(lateralShift) > minShift || std::abs(swing) > minSwing;
  if (!isBend) return 0;
  return lateralShift + swing > 0 ? 1 : -1;
}

float Course::HumpHeight(float z) const {
  const bool isDip = hump < 0;
  return hump * (isDip ? Hollow(z / length) : Bump(z / length));
}

float Course::LandHeight(float z) const { return climb * SmootherStep(z / length) + HumpHeight(z); }

float Course::Banking(float z) const {
  if (z <= 0 || z >= float(bankSlopes.size()) - 1) return 0;
  const size_t i = size_t(z);
  return std::lerp(bankSlopes[i], bankSlopes[i + 1], z - float(i));
}

// ---- positions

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
  // The road's banking continues into the land beside it. It fades out before a distance of `levelFrom`.
  constexpr float bankedHalfWidth = 12, levelFrom = 34, fadeWidth = 20;  // m
  const float tilt =
      Banking(z) * std::clamp(d, -bankedHalfWidth, bankedHalfWidth) * SmootherStep((levelFrom - distance) / fadeWidth);

  // The sea stays level where the road beside it rises or falls. The land between road and sea slopes accordingly.
  constexpr float shoreFrom = 16, shoreWidth = 18;  // m
  const bool isBySea = area == Area::Docks || area == Area::Ice;
  const float drop = isBySea ? HumpHeight(z) * SmootherStep((distance - shoreFrom) / shoreWidth) : 0;

  const Vector2 position = MapPosition(z, d);
  return {position.x, LandHeight(z) - drop + h + tilt, position.y};
}

// ---- ramps

// Returns the height of a large ramp in m. distance: m from its beginning
static float LargeRampHeight(float distance) {
  constexpr float curveLength = 40;  // length of the ramp's beginning, where it gets steeper, in m
  constexpr float slope = .088f;     // rise per metre from there on
  return slope * (distance < curveLength ? distance * distance / (2 * curveLength) : distance - curveLength / 2);
}

// Returns the height of any other ramp in m. t: from 0 at its beginning to 1 at its end, where it has the height `rise`
static float JumpRampHeight(float t, float rise) { return rise * t * t * (2 - t); }

float Course::RampHeight(float z, float d) const {
  constexpr float edge = .2f;                        // m after the ramp's end that still belong to the ramp
  constexpr float usualRise = 3, narrowRise = 4.3f;  // m
  const float rampLength = shape == Shape::Leap ? largeRampLength : jumpRampLength;
  if (!HasRamp() || z < rampEnd - rampLength || z > rampEnd + edge) return 0;
  const float sideFactor = hasNarrowRamp ? rampProfile.HeightAt(d) : 1;
  const float distance = z - rampEnd + rampLength;
  if (shape == Shape::Leap) return LargeRampHeight(distance) * sideFactor;
  const float rise = (hasNarrowRamp ? narrowRise : usualRise) * style.rampHeightFactor;
  return JumpRampHeight(distance / rampLength, rise) * sideFactor;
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

// Only bends have a run-off. It decreases gradually at their end, since cars may still be close to the wall there.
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

// There are two lanes, as painted on the road, but one between the barriers of a chicane. They keep clear of parked cars, islands
// and barriers. On a narrow road, the verge beside the lanes is smaller.
Course::TrafficLanes Course::LanesAt(float z) const {
  constexpr float spacing = 3.1f, narrowSpacing = 2.8f, verge = 3, narrowVerge = 1.4f;  // m
  constexpr float singleLaneDistance = 1.9f;                                            // m from the road's middle
  constexpr float before = 50, after = 55;  // m of single lane before the first barrier, and after the second one
  const bool isBetweenBarriers = shape == Shape::Chicane && z > firstBarrier - before && z < secondBarrier + after;
  if (isBetweenBarriers) return {.middleDistance = singleLaneDistance, .spacing = spacing, .count = 1};

  const float narrowness = std::clamp(-ExtraWidth(z) / narrowing, 0.f, 1.f);
  const float laneWidth = std::lerp(spacing, narrowSpacing, narrowness);
  const float laneEdge = PaintedHalfWidth(z) - std::lerp(verge, narrowVerge, narrowness);
  return {.middleDistance = laneEdge - laneWidth / 2, .spacing = laneWidth, .count = 2};
}

}  // namespace content
