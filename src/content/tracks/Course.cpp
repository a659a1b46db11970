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

// Returns the height of a great ramp in m. distance: m from its beginning
static float GreatRampHeight(float distance) {
  constexpr float curveLength = 40;  // length of the ramp's beginning, where it gets steeper, in m
  constexpr float slope = .088f;     // rise per meter from there on
  return slope * (distance < curveLength ? distance * distance / (2 * curveLength) : distance - curveLength / 2);
}

// Returns the height of any other ramp in m. t: from 0 at its beginning to 1 at its end, where it has the height `rise`
static float JumpRampHeight(float t, float rise) { return rise * t * t * (2 - t); }

float Course::RampHeight(float z, float d) const {
  constexpr float edge = .2f;                        // length behind the ramp's end that still belongs to the ramp, in m
  constexpr float usualRise = 3, narrowRise = 4.3f;  // m
  const float rampLength = shape == Shape::Leap ? greatRampLength : jumpRampLength;
  if (!HasRamp() || z < rampEnd - rampLength || z > rampEnd + edge) return 0;
  const float sideFactor = hasNarrowRamp ? rampProfile.HeightAt(d) : 1;
  const float distance = z - rampEnd + rampLength;
  if (shape == Shape::Leap) return GreatRampHeight(distance) * sideFactor;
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
  switch (shape) {
    // The roof begins to rise while the car is still on the ramp.
    case Shape::Jump: return style.maxRoofRaise * Plateau(z, /*from=*/rampEnd - 30, length, /*easing=*/34);
    case Shape::Crest: return style.maxRoofRaise * Plateau(z, /*from=*/20, length, /*easing=*/40);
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
  constexpr float forkWidening = 6, leapWidening = 4.5f;  // m on each side; beside a great ramp there is room to drive past
  constexpr float margin = 20;                            // m at each end where the road has its usual width
  switch (shape) {
    case Shape::Narrow: return halfRoadWidth - narrowing * Plateau(z, margin, length - margin, /*easing=*/50);
    case Shape::Fork: return halfRoadWidth + forkWidening * Plateau(z, margin, length - margin, /*easing=*/140);
    case Shape::Leap: return halfRoadWidth + leapWidening * Plateau(z, margin + 4, length - margin, /*easing=*/60);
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

// ---- the cross-section

// Returns how far a corner of natural ground is off its place in the cross-section: outwards, and up. The offset is the same at
// every seam between pieces, and varies in between.
Vector2 Course::RoughnessOffset(const SectionPoint& point, int index, float side, float z) const {
  if (point.roughness == 0) return Vector2(0);
  const bool isMiddleOfRoof = point.d == 0;  // where both halves of a roof meet, and have to agree
  const uint32_t cornerSeed = isMiddleOfRoof ? 7 : uint32_t(index * 2 + (side > 0));
  const float featureSize = 7 + point.roughness * 2;  // m
  // The bare numbers below only have to differ, so that each corner and each axis gets its own noise.
  const auto noiseFor = [&](uint32_t axisFactor, uint32_t axisSeed) {
    const float atSeams = Noise(.5f, float(cornerSeed) * 1.7f, axisSeed);
    const float between = Noise(z / featureSize, float(index) * 3.3f, seed * axisFactor + cornerSeed);
    return atSeams + (between - atSeams) * SeamFade(z);
  };
  const float outwards = isMiddleOfRoof ? 0 : noiseFor(57, 44) * .5f;
  return Vector2(outwards, noiseFor(31, 99)) * point.roughness;
}

// A ramp usually ends at the road's edge. Where cars would get stuck beside it, it continues to the wall.
int Course::CornersOnRamp(const AreaStyle& areaStyle, float side) {
  constexpr float roomToPass = 6;  // m
  const bool canPass = areaStyle.WallDistance(side) - halfRoadWidth >= roomToPass;
  return canPass ? 0 : areaStyle.WallIndex(side) + 1;
}

float Course::GroundHeight(const AreaStyle& areaStyle, float z, float d) const {
  const float side = d < 0 ? -1.f : 1.f, distance = std::abs(d);
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  // The section is a line of corners that begins at the road's edge. A ramp as wide as the road lifts the first ones.
  const int cornersOnRamp = CornersOnRamp(areaStyle, side);
  const float rampAtEdge = RampHeight(z, halfRoadWidth);
  float fromD = HalfWidth(z), fromH = rampAtEdge;
  for (int i = 0; i < int(section.size()); ++i) {
    const Vector2 rough = RoughnessOffset(section[i], i, side, z);
    const float lift = i < cornersOnRamp ? rampAtEdge : 0;
    const float toD = Widened(z, section[i].d) + rough.x, toH = section[i].h + rough.y + lift;
    const bool leadsOutwards = toD > fromD;  // otherwise it is a part of a roof or an underside
    if (distance <= toD && leadsOutwards) {
      const float fraction = std::clamp((distance - fromD) / (toD - fromD), 0.f, 1.f);
      return fromH + (toH - fromH) * fraction;
    }
    fromD = toD;
    fromH = toH;
  }
  return fromH;
}

Vector3 Course::Corner(const AreaStyle& areaStyle, float side, int index, float z, float lift) const {
  const SectionPoint& point = areaStyle.Section(side)[index];
  const Vector2 rough = RoughnessOffset(point, index, side, z);
  constexpr float minRoofHeight = 3;  // m; higher points belong to the roof
  const float raise = point.h > minRoofHeight ? RoofRaise(z) : 0;
  return At(z, side * (Widened(z, point.d) + rough.x), point.h + rough.y + lift + raise);
}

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
  constexpr float minCurvature = .0057f;  // radians a meter; less where a bend is eased in and out
  for (float z : rows) {
    const float curvature = Curvature(z);
    if (std::abs(curvature) < minCurvature) continue;
    const float outerSide = curvature < 0 ? 1.f : -1.f;
    if (bends.empty() || bends.back().outerSide != outerSide) bends.push_back({z, z, outerSide});
    bends.back().to = z;
  }
  return bends;
}

bool Course::IsOuterSideOfBend(float side, float from, float to) const {
  return sweep &&
      std::ranges::any_of(Bends(), [&](const Bend& bend) { return bend.outerSide == side && from < bend.to && to > bend.from; });
}

std::optional<Course::SweepCenter> Course::FindSweepCenter() const {
  if (!sweep) return std::nullopt;
  const std::vector<Bend> bends = Bends();
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return SweepCenter{(longest.from + longest.to) / 2, -longest.outerSide};
}

// ---- for props

float Course::LandmarkZ(float fraction) const {
  if (shape == Shape::Leap) return 16;  // ahead of the ramp
  if (HasRamp()) return rampEnd - 60;   // not below the flight from the ramp, which may lead beyond the piece
  if (shape == Shape::Crest) return std::lerp(50.f, 95.f, fraction);  // between the places where cars land and where they take off
  const bool isObstructed = shape == Shape::Fork || shape == Shape::Narrow || HasCover();
  if (!isObstructed) return length * fraction;
  constexpr float fromStart = 26, fromEnd = 24;  // m; near its ends, every piece has its usual width and no roof
  return fraction < .5f ? fromStart : length - fromEnd;
}

int Course::PickKind(int kinds) const {
  // Any number would do that differs between neighbors. Recorded races depend on this one.
  const uint32_t pieceNumber = variant + uint32_t(area) / 4 + uint32_t(shape);
  return int(pieceNumber % uint32_t(kinds));
}

}  // namespace content
