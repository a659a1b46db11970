#include "content/cars/CarMeasures.h"
#include <algorithm>
#include <cmath>
#include <ranges>
#include "engine/core/Hermite.h"

namespace content {

// ---- lines along the body

float BodyLine::operator()(float z) const {
  if (z >= positions.front()) return values.front();
  if (z <= positions.back()) return values.back();
  int i = 0;
  while (z < positions[i + 1]) i++;
  const float length = positions[i] - positions[i + 1];
  return Hermite(values[i], Slope(i) * length, values[i + 1], Slope(i + 1) * length, (positions[i] - z) / length);
}

float BodyLine::Slope(int i) const {
  constexpr int last = CarShape::Places - 1;
  const auto step = [&](int k) { return (values[k + 1] - values[k]) / (positions[k] - positions[k + 1]); };
  if (i == 0) return step(0);
  if (i == last) return step(last - 1);
  const float before = step(i - 1), after = step(i);
  const bool isPeakOrLow = before * after <= 0;
  return isPeakOrLow ? 0 : 2 * before * after / (before + after);  // the harmonic mean
}

// ---- from the car's shape

static CarShape WithRoomForArches(CarShape shape, const CarMeasures::Axle& rear, float tail) {
  // Height of an arch, relative to the wheel's radius. It isn't written as 1 + archScale, because the sum is rounded differently,
  // which would change existing cars.
  constexpr float archTop = 2.055f;
  constexpr float metalAboveArch = .105f;  // m
  const auto raiseOverArch = [&](float& shoulder, float radius) {
    shoulder = std::max(shoulder, radius * archTop + metalAboveArch);
  };
  raiseOverArch(shape.shoulder[CarShape::AtFrontAxle], shape.wheelRadius);
  raiseOverArch(shape.shoulder[CarShape::AtRearAxle], rear.radius);

  // Where the rear wheel stands close to the tail, the bumper leans less, so that its foot keeps clear of the arch.
  constexpr float minGap = .04f, roomForFullLean = .2f;                              // m
  const float room = rear.z - rear.radius * CarMeasures::archScale - minGap - tail;  // m between arch and tail
  shape.tailLean = std::min(shape.tailLean, room / roomForFullLean);
  return shape;
}

static std::vector<Vector2> OutlineNormals(const std::vector<Vector2>& outline) {
  std::vector<Vector2> normals;
  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 previous = outline[i ? i - 1 : 0], next = outline[std::min(i + 1, outline.size() - 1)];
    normals.push_back(Normalized(Vector2(previous.y - next.y, next.x - previous.x)));
  }
  normals.front() = {0, 1};
  normals.back() = {0, -1};
  return normals;
}

CarMeasures::CarMeasures(const CarShape& originalShape)
    : frontAxle(originalShape.wheelBase * .5f),
      rearAxle(-frontAxle),
      nose(frontAxle + originalShape.frontOverhang),
      tail(nose - originalShape.length),
      maxHalfWidth(originalShape.width * .5f),
      rearRadius(originalShape.wheelRadius * originalShape.rearWheelScale),
      shape(WithRoomForArches(originalShape, {rearAxle, rearRadius}, tail)),
      axles(MakeAxles()),
      shoulderHeight(LineThrough(shape.shoulder)),
      centerHeight(LineThrough(shape.centerline)),
      relativeWidth(LineThrough(shape.plan)),
      outline(MakeOutline()),
      outlineNormals(OutlineNormals(outline)),
      columns(MakeColumns()) {}

std::vector<CarMeasures::Axle> CarMeasures::MakeAxles() const {
  constexpr float distance = 2.25f;  // between the rear axles of trucks, relative to the wheels' radius
  std::vector<Axle> result{{frontAxle, shape.wheelRadius}, {rearAxle, rearRadius}};
  for (int i = 1; i <= shape.extraAxles; i++) result.push_back({rearAxle + i * rearRadius * distance, rearRadius});
  return result;
}

// Returns a line through the values that a shape has for the six places along the car.
BodyLine CarMeasures::LineThrough(const std::array<float, CarShape::Places>& values) const {
  std::array<float, CarShape::Places> positions;
  positions[CarShape::AtNose] = nose - shape.noseCurveLength * .5f;
  positions[CarShape::AtFrontAxle] = frontAxle;
  positions[CarShape::AtCowl] = shape.cowl - .05f;
  positions[CarShape::AtDoor] = (shape.cowl + rearAxle) * .5f - .1f;
  positions[CarShape::AtRearAxle] = rearAxle;
  positions[CarShape::AtTail] = tail + .05f;
  return {positions, values};
}

float CarMeasures::DeckHeight(float x, float z) const {
  constexpr float shoulderInset = .10f;  // m from the car's side to the edge of the deck
  const float shoulderX = HalfWidth(z) - shoulderInset;
  const float inward = Clamp01(1 - x / shoulderX);  // 0 at the shoulder, 1 in the car's middle
  const float rise = centerHeight(z) - shoulderHeight(z);
  // If the car's middle is higher than the shoulders, the deck is a crown; otherwise it is a valley between the wings.
  constexpr float crownSharpness = 2.4f, valleyWidth = .62f;
  const float crown = 1 - std::pow(1 - inward, crownSharpness);
  const float valley = glm::smoothstep(.0f, valleyWidth, inward);
  return shoulderHeight(z) + rise * (rise > 0 ? crown : valley);
}

Vector3 CarMeasures::DeckNormal(float x, float z) const {
  constexpr float step = .02f;  // m
  // On the centre line, the slopes of both halves cancel each other out.
  const float slopeX = x > 0 ? DeckHeight(std::max(x - step, .0f), z) - DeckHeight(x + step, z) : 0;
  const float slopeZ = DeckHeight(x, z - step) - DeckHeight(x, z + step);
  return Normalized(Vector3(slopeX, 2 * step, slopeZ));
}

float CarMeasures::BottomHeight(float z) const {
  // The sill's height changes to that of the nose and of the tail within these distances from the axles.
  const float front = glm::smoothstep(frontAxle, frontAxle + .45f, z);
  const float rear = glm::smoothstep(rearAxle - .3f, rearAxle - .65f, z);  // rises towards the tail, so the larger z comes first
  return LerpUnclamped(LerpUnclamped(shape.sill, shape.chin, front), shape.tailChin, rear);
}

// ---- the outline

// Each end of a car seen from above is a rounded rectangle, a superellipse: (x / halfWidth)^squareness + (z / length)^squareness =
// 1. Returns one of its points. fraction: 0 in the car's middle, 1 at its side
Vector2 CarMeasures::PointOfEnd(const EndCurve& curve, float fraction) const {
  const auto& [flankEnd, length, squareness] = curve;
  const float reach = std::pow(1 - std::pow(fraction, squareness), 1 / squareness);   // relative to the length
  const float bulge = std::min(.3f, .055f / std::abs(length)) * fraction * fraction;  // no car's face is quite flat
  return {HalfWidth(flankEnd) * fraction, flankEnd + length * (1 - bulge) * reach};
}

std::vector<Vector2> CarMeasures::MakeOutline() const {
  constexpr float maxStep = .112f;  // m between two points of the flank
  // Places of the points at each end of the car: 0 is its middle, 1 its side.
  constexpr std::array<float, cornerColumns> fractions{0, .2f, .4f, .57f, .70f, .80f, .88f, .94f, .98f};
  const EndCurve noseCurve{FlankFront(), shape.noseCurveLength, shape.noseSquareness};
  const EndCurve tailCurve{FlankRear(), -shape.tailCurveLength, shape.tailSquareness};

  std::vector<Vector2> points;
  for (float fraction : fractions) points.push_back(PointOfEnd(noseCurve, fraction));
  const int steps = int(std::ceil((FlankFront() - FlankRear()) / maxStep));
  for (int i = 0; i <= steps; i++) {
    const float z = LerpUnclamped(FlankFront(), FlankRear(), float(i) / steps);
    points.push_back({HalfWidth(z), z});
  }
  for (float fraction : std::views::reverse(fractions)) points.push_back(PointOfEnd(tailCurve, fraction));
  return points;
}

Vector2 CarMeasures::InsetOutline(size_t i, const Insets& insets) const {
  constexpr float minScale = .1f;  // the curves at the car's ends keep at least this fraction of their length
  const float frontScale = std::max(minScale, 1 - insets.front / shape.noseCurveLength);
  const float rearScale = std::max(minScale, 1 - insets.rear / shape.tailCurveLength);
  const float z = outline[i].y;
  const float x = outline[i].x * (1 - insets.side / HalfWidth(z));
  if (z > FlankFront()) return {x, FlankFront() + (z - FlankFront()) * frontScale};
  if (z < FlankRear()) return {x, FlankRear() + (z - FlankRear()) * rearScale};
  return {x, z};
}

CarMeasures::ColumnRange CarMeasures::ColumnsBetween(float front, float rear) const {
  const auto first = std::ranges::find_if(outline, [&](Vector2 point) { return point.y < front; });
  const auto end = std::ranges::find_if(outline, [&](Vector2 point) { return point.y <= rear; });
  return {size_t(first - outline.begin()), size_t(end - outline.begin()) - 1};
}

// ---- points on the skin

std::vector<CarMeasures::Column> CarMeasures::MakeColumns() const {
  std::vector<Column> result;
  for (size_t i = 0; i < outline.size(); i++) result.push_back(MakeSkinColumn(*this, i));
  return result;
}

Vector3 CarMeasures::FlankPoint(size_t column, float height) const {
  const Column& wall = columns[column];
  size_t i = 1;
  while (i + 1 < size_t(wallRows) && wall[i].y < height) i++;
  const Vector3 below = wall[i - 1], rise = wall[i] - below;
  return below + rise * Clamp01((height - below.y) / std::max(rise.y, .001f));
}

float CarMeasures::FlankX(float z, float y) const {
  Vector3 previous = FlankPoint(0, y);
  for (size_t i = 1; i < outline.size(); i++) {
    const Vector3 next = FlankPoint(i, y);
    if (next.z < z) return LerpUnclamped(previous.x, next.x, Clamp01((previous.z - z) / (previous.z - next.z)));
    previous = next;
  }
  return previous.x;
}

Vector2 CarMeasures::PointOnFace(Face face, float widthFraction, float heightFraction) const {
  constexpr float besideMiddle = .3f;                             // x where the height of the face's upper edge is measured
  const float z = face == Face::Rear ? tail + .1f : nose - .15f;  // where the face has its full width and height
  return {widthFraction * HalfWidth(z), LerpUnclamped(BottomHeight(z), DeckHeight(besideMiddle, z), heightFraction)};
}

// ---- bumpers

float CarMeasures::InnerTyreX() const { return HalfWidth(rearAxle) - shape.tyreWidth - tyreInset; }

float CarMeasures::BumperCutHeight(Vector2 point) const {
  const float cutTop = rearRadius * 1.6f;  // the camera behind the car doesn't see more of the tyre
  const float fullHeight = std::max(cutTop - BottomHeight(point.y), 0.f);
  const float behindWheel = glm::smoothstep(rearAxle - .2f, rearAxle - .4f, point.y);
  const float inLineWithTyre = glm::smoothstep(InnerTyreX() - .12f, InnerTyreX(), point.x);
  return fullHeight * behindWheel * inLineWithTyre;
}

static constexpr float seamArchHeight = .42f, seamLampHeight = .84f;  // m; the seam runs from the wheel arch to the lamp

float CarMeasures::SeamZ(float y) const {
  constexpr float aheadOfTyre = .05f, minBumperLength = .24f, maxLampDepth = .30f;  // m
  const float archZ = std::min(frontAxle + shape.wheelRadius + aheadOfTyre, nose - minBumperLength);
  const float lampZ = nose - std::min(maxLampDepth, shape.noseCurveLength * .6f);
  const float progress = (y - seamArchHeight) / (seamLampHeight - seamArchHeight);
  return LerpUnclamped(archZ, std::max(lampZ, archZ), progress);
}

float CarMeasures::SeamTopHeight() const {
  constexpr float typicalHeight = .7f, belowShoulder = .03f;  // m
  const float top = shoulderHeight(SeamZ(typicalHeight)) - belowShoulder;
  return std::min(top, seamLampHeight);  // trucks have higher lamps, but a seam up to them would end in front of the nose
}

float CarMeasures::FlankXAtSeam(float y) const { return FlankX(SeamZ(std::min(y, seamLampHeight)), y); }

}  // namespace content
