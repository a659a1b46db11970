#include "content/tracks/Course.h"
#include <algorithm>
#include <cmath>

namespace content {

static float SmootherStep(float t) {
  t = std::clamp(t, 0.f, 1.f);
  return t * t * t * (t * (t * 6 - 15) + 10);
}

// Rises from 0 to 1 and falls back, level at both ends.
static float Bump(float t) {
  float a = std::clamp(t * (1 - t), 0.f, 0.25f);
  return 64 * a * a * a;
}

// Like Bump, for the depth of dips, but so level at the rims that fast cars don't fly out of a dip into the next bend.
static float Hollow(float t) {
  constexpr float rounding = .3f;  // fraction of its half, at the bottom
  const float distance = std::min(std::abs(2 * t - 1), 1.f);
  const float height = (std::hypot(distance, rounding) - rounding) / (std::hypot(1.f, rounding) - rounding);
  return (1 - height) * (1 - height);
}

float Plateau(float z, float from, float to, float ramp) { return SmootherStep((z - from) / ramp) * SmootherStep((to - z) / ramp); }

float Course::CentreX(float z) const {
  if (sweep) return sweep->At(z).x;
  return lateralShift * SmootherStep(z / length) + swing * Bump(z / length);
}

float Course::Hump(float z) const {
  const bool isDip = hump < 0;
  return hump * (isDip ? Hollow(z / length) : Bump(z / length));
}

float Course::LandHeight(float z) const { return climb * SmootherStep(z / length) + Hump(z); }

bool Course::IsCovered(float z) const {
  constexpr float margin = 3;  // m
  return HasCover() && z > coverFrom - margin && z < coverTo + margin;
}

float Course::Window(float z) const { return Plateau(z, 0, length, 28); }

float Course::RoofRaise(float z) const {
  if (shape == Shape::Jump) return style.maxRoofRaise * Plateau(z, rampEnd - 30, length, 34);
  return shape == Shape::Crest ? style.maxRoofRaise * Plateau(z, 20, length, 40) : 0;
}

float Course::RampHeight(float z, float d) const {
  const float rampLength = shape == Shape::Leap ? greatRampLength : jumpRampLength;
  if (!HasRamp() || z < rampEnd - rampLength || z > rampEnd + 0.2f) return 0;
  const float sideFactor = hasNarrowRamp ? rampProfile.HeightAt(d) : 1;
  if (shape == Shape::Leap) {
    constexpr float bend = 40;      // m in which the ramp gets to its full steepness
    constexpr float slope = .088f;  // rise per metre from there on
    const float distance = z - rampEnd + rampLength;
    return slope * (distance < bend ? distance * distance / (2 * bend) : distance - bend / 2) * sideFactor;
  }
  const float rise = (hasNarrowRamp ? 4.3f : 3) * style.rampHeightFactor;
  float t = (z - rampEnd + rampLength) / rampLength;
  return rise * t * t * (2 - t) * sideFactor;
}

static constexpr float narrowing = 2.4f;  // m by which each half of a narrow road is narrower

float Course::HalfWidth(float z) const {
  if (shape == Shape::Narrow) return halfRoadWidth - narrowing * Plateau(z, 20, length - 20, 50);
  if (shape == Shape::Fork) return halfRoadWidth + 6 * Plateau(z, 20, length - 20, 140);
  if (shape == Shape::Leap) return halfRoadWidth + 4.5f * Plateau(z, 24, length - 20, 60);  // room to drive past
  return halfRoadWidth + RunOff(z);
}

// Additional width of bends, for slides. It ends gradually, for cars that were carried out to the wall.
float Course::RunOff(float z) const {
  constexpr float width = 4, easeIn = 50, easeOut = 70;  // m
  const bool isBend = sweep || shape == Shape::S || shape == Shape::BendLeft || shape == Shape::BendRight;
  return isBend ? width * SmootherStep(z / easeIn) * SmootherStep((length - z) / easeOut) : 0;
}

// Avoids the roof of a gallery, widened road, and the flight from a ramp, which may lead beyond the piece.
float Course::LandmarkZ(float fraction) const {
  if (shape == Shape::Leap) return 16;  // ahead of the ramp
  if (HasRamp()) return rampEnd - 60;
  if (shape == Shape::Crest) return std::lerp(50.f, 95.f, fraction);  // between the places where cars land and where they take off
  bool isObstructed = shape == Shape::Fork || shape == Shape::Narrow || HasCover();
  if (!isObstructed) return length * fraction;
  return fraction < 0.5f ? 26 : length - 24;
}

float Course::Heading(float z) const {
  if (sweep) return sweep->At(z).heading;
  return std::atan2(CentreX(z + 0.5f) - CentreX(z - 0.5f), 1.f);
}

float Course::Curvature(float z) const {
  return sweep ? sweep->At(z).curvature : (CentreX(z + 4) - 2 * CentreX(z) + CentreX(z - 4)) / 16;
}

float Course::Banking(float z) const {
  if (z <= 0 || z >= float(bankSlopes.size()) - 1) return 0;
  const size_t i = size_t(z);
  return std::lerp(bankSlopes[i], bankSlopes[i + 1], z - float(i));
}

Vector2 Course::MapPosition(float z, float d) const {
  if (sweep) {
    // Perpendicular to the road, but straight on along the x axis further out, so that the inside of a bend doesn't fold.
    constexpr float maxPerpendicular = 40;  // m
    const Sweep::Point point = sweep->At(z);
    const float inner = std::clamp(d, -maxPerpendicular, maxPerpendicular);
    return {point.x + inner * std::cos(point.heading) + d - inner, point.z - inner * std::sin(point.heading)};
  }
  // Along the x axis. A road that runs at an angle to the z axis is cut obliquely, which makes the section longer.
  const float slope = CentreX(z + 0.5f) - CentreX(z - 0.5f);
  const float stretch = std::sqrt(1 + slope * slope);
  return {CentreX(z) + d * stretch, z};
}

Vector3 Course::At(float z, float d, float h) const {
  const float distance = std::abs(d);
  // The road's banking continues into the land beside it, and fades out from 14 to 34 m from the road's middle.
  const float tilt = Banking(z) * std::clamp(d, -12.f, 12.f) * SmootherStep((34 - distance) / 20);
  // The sea stays level where the road beside it rises.
  const bool isBySea = area == Area::Docks || area == Area::Ice;
  const float sea = isBySea ? Hump(z) * SmootherStep((distance - 16) / 18) : 0;
  const Vector2 position = MapPosition(z, d);
  return {position.x, LandHeight(z) - sea + h + tilt, position.y};
}

// Returns how far a corner of natural ground is off its place in the cross-section: outwards, and up. The offset is the same at every
// seam between pieces, and varies in between.
Vector2 Course::RoughnessOffset(const SectionPoint& point, int index, int side, float z) const {
  if (point.roughness == 0) return Vector2(0);
  const bool isMiddleOfRoof = point.d == 0;  // where both halves of a roof meet, and have to agree
  const uint32_t key = isMiddleOfRoof ? 7 : uint32_t(index * 2 + (side > 0));
  const float scale = 7 + point.roughness * 2;  // m
  const auto noise = [&](uint32_t seedFactor, uint32_t seamSeed) {
    const float atSeams = Noise(0.5f, float(key) * 1.7f, seamSeed);
    const float between = Noise(z / scale, float(index) * 3.3f, seed * seedFactor + key);
    return atSeams + (between - atSeams) * Window(z);
  };
  const float outwards = isMiddleOfRoof ? 0 : noise(57, 44) * 0.5f;
  return Vector2(outwards, noise(31, 99)) * point.roughness;
}

float Course::Widened(float z, float d) const {
  const float halfWidth = HalfWidth(z), distance = std::abs(d);
  const bool isOnRoad = distance < halfRoadWidth;
  return isOnRoad ? d * halfWidth / halfRoadWidth : std::copysign(distance + halfWidth - halfRoadWidth, d);
}

// A ramp usually ends at the road's edge: -1. Where cars would get stuck beside it, it continues to the wall.
int Course::LastRampCorner(const AreaStyle& areaStyle, int side) {
  constexpr float roomToPass = 6;  // m
  return areaStyle.WallDistance(side) - halfRoadWidth < roomToPass ? areaStyle.WallIndex(side) : -1;
}

float Course::GroundHeight(const AreaStyle& areaStyle, float z, float d) const {
  int side = d < 0 ? -1 : 1;
  const std::vector<SectionPoint>& section = areaStyle.Section(side);
  const int ramp = LastRampCorner(areaStyle, side);
  const auto lift = [&](int index) { return index <= ramp ? RampHeight(z, halfRoadWidth) : 0; };
  const float distance = std::abs(d);
  float fromD = HalfWidth(z), fromH = lift(-1);
  for (int i = 0; i < int(section.size()); ++i) {
    const Vector2 rough = RoughnessOffset(section[i], i, side, z);
    const float toD = Widened(z, section[i].d) + rough.x, toH = section[i].h + rough.y + lift(i);
    if (distance <= toD && toD > fromD) {
      const float fraction = std::clamp((distance - fromD) / (toD - fromD), 0.f, 1.f);
      return fromH + (toH - fromH) * fraction;
    }
    fromD = toD;
    fromH = toH;
  }
  return fromH;
}

Vector3 Course::Corner(const AreaStyle& areaStyle, int side, int index, float z, float lift) const {
  const SectionPoint& point = areaStyle.Section(side)[index];
  const Vector2 rough = RoughnessOffset(point, index, side, z);
  constexpr float minRoofHeight = 3;  // m; higher points belong to the roof
  const float raise = point.h > minRoofHeight ? RoofRaise(z) : 0;
  return At(z, float(side) * (Widened(z, point.d) + rough.x), point.h + rough.y + lift + raise);
}

// Arrows lead into a bend where the road still looks straight.
float Course::ArrowDirection(float z) const {
  constexpr float from = 16, to = 72, minShift = 30, minSwing = 10;  // m
  if (z < from || z >= to) return 0;
  if (sweep) return sweep->BeginsToTheRight() ? 1 : -1;
  const bool isBend = std::abs(lateralShift) > minShift || std::abs(swing) > minSwing;
  if (!isBend) return 0;
  return lateralShift + swing > 0 ? 1 : -1;
}

// Two lanes each way, as painted: clear of parked cars, islands, and the barriers of a chicane, between which there is one lane. A
// narrow road has a smaller verge.
Course::TrafficLanes Course::LanesAt(float z) const {
  constexpr float inner = 1.9f, verge = 3, narrowVerge = 1.4f, spacing = 3.1f, narrowSpacing = 2.8f;  // m
  if (shape == Shape::Chicane && z > 30 && z < 200) return {inner, spacing, 1};
  const float narrowness = std::clamp(-ExtraWidth(z) / narrowing, 0.f, 1.f);
  const float laneWidth = std::lerp(spacing, narrowSpacing, narrowness);
  const float laneEdge = PaintedHalfWidth(z) - std::lerp(verge, narrowVerge, narrowness);
  return {laneEdge - laneWidth / 2, laneWidth, 2};
}

SolidBox Course::WholePieceTunnel() const {
  if (!sweep) return {{CentreX(length / 2), 4, length / 2}, {40 + std::abs(lateralShift), 12, length}, 0};
  constexpr float distance = 20;  // m, from the road's middle to beyond its walls
  float left = 0, right = 0;
  for (float z : rows) {
    left = std::min(left, CentreX(z) - distance);
    right = std::max(right, CentreX(z) + distance);
  }
  return {{(left + right) / 2, 4 + climb / 2, At(length, 0).z / 2}, {right - left, 12 + std::abs(climb), At(length, 0).z}, 0};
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

bool Course::IsOutside(int side, float from, float to) const {
  return sweep && std::ranges::any_of(Bends(), [&](const Bend& bend) {
    return int(bend.outerSide) == side && from < bend.to && to > bend.from;
  });
}

Course::SweepCentre Course::FindSweepCentre() const {
  if (!sweep) return {};
  const std::vector<Bend> bends = Bends();
  const Bend& longest = *std::ranges::max_element(bends, {}, [](const Bend& bend) { return bend.to - bend.from; });
  return {(longest.from + longest.to) / 2, -longest.outerSide};
}

void Course::AddBand(
    Mesh& mesh, const Line& left, const Line& right, const Brush& brush, float from, float to, const DetailAt& detail) const {
  MeshBuilder builder(mesh);
  const uint32_t color = Color::Hex(brush.color).Packed();
  int count = 0;
  for (float z : rows) {
    if (z < from || z > to) continue;
    Vector3 a = left(z), b = right(z);
    Vector3 direction = (left(z + 1) + right(z + 1)) - (left(z - 1) + right(z - 1));
    Vector3 normal = Normalized(Cross(direction, b - a));
    float width = Magnitude(b - a);
    Vector4 leftDetail = detail ? detail(z, /*isRight=*/false) : Vector4(0, z, brush.c, brush.d);
    Vector4 rightDetail = detail ? detail(z, /*isRight=*/true) : Vector4(width, z, brush.c, brush.d);
    uint32_t first = builder.Add(a, normal, color, leftDetail, brush.surface);
    builder.Add(b, normal, color, rightDetail, brush.surface);
    if (count > 0)
      for (uint32_t i : {first - 2, first, first + 1, first - 2, first + 1, first - 1}) mesh.triangles.push_back(i);
    ++count;
  }
}

void Course::AddBandOnSide(Mesh& mesh, float side, const Line& inner, const Line& outer, const Brush& brush, float from, float to,
    const DetailAt& detail) const {
  if (side > 0) AddBand(mesh, inner, outer, brush, from, to, detail);
  else AddBand(mesh, outer, inner, brush, from, to, detail);
}

}  // namespace content
