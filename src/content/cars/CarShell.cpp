// Measures of the body, its markers, and the finished car. ShellSkin.cpp and ShellFloor.cpp build its surfaces.
#include "content/cars/CarShell.h"
#include <algorithm>
#include <cmath>
#include "content/cars/PartLooks.h"
#include "engine/core/Hermite.h"

namespace content {

// ---- shapes

std::vector<Vector2> Circle(Vector2 centre, float radius, int sides) {
  std::vector<Vector2> points;
  for (int i = 0; i < sides; i++) {
    const float angle = (i + 0.5f) * 2 * Pi / sides;
    points.push_back(centre + radius * Vector2(std::cos(angle), std::sin(angle)));
  }
  return points;
}

std::vector<Vector2> Rectangle(Vector2 low, Vector2 high) { return {low, {high.x, low.y}, high, {low.x, high.y}}; }

float Profile6::operator()(float z) const {
  if (z >= positions[0]) return values[0];
  if (z <= positions[5]) return values[5];
  int i = 0;
  while (z < positions[i + 1]) i++;
  const float length = positions[i] - positions[i + 1];
  return Hermite(values[i], Slope(i) * length, values[i + 1], Slope(i + 1) * length, (positions[i] - z) / length);
}

float Profile6::Slope(int i) const {
  const auto step = [&](int k) { return (values[k + 1] - values[k]) / (positions[k] - positions[k + 1]); };
  if (i == 0) return step(0);
  if (i == 5) return step(4);
  const float a = step(i - 1), b = step(i);
  return a * b <= 0 ? 0 : 2 * a * b / (a + b);
}

// ---- measures

CarShell::CarShell(const CarShape& carShape, const PartStyles& partStyles) : shape(WithParts(carShape, partStyles)) {
  frontAxle = shape.wheelBase * 0.5f;
  rearAxle = -frontAxle;
  nose = frontAxle + shape.frontOverhang;
  tail = nose - shape.length;
  maxHalfWidth = shape.width * 0.5f;
  rearRadius = shape.wheelRadius * shape.rearWheelScale;
  axles = {{frontAxle, shape.wheelRadius}, {rearAxle, rearRadius}};
  for (int i = 1; i <= shape.extraAxles; i++) axles.push_back({rearAxle + i * rearRadius * 2.25f, rearRadius});
  // The body needs some metal above its wheel arches. The places of `shoulder` are listed at CarShape.
  constexpr float archTop = 2.055f;  // height of an arch, relative to the wheel's radius: 1 + archScale
  const auto raiseOverArch = [&](float& shoulder, float radius) { shoulder = std::max(shoulder, radius * archTop + 0.105f); };
  raiseOverArch(shape.shoulder[1], shape.wheelRadius);
  raiseOverArch(shape.shoulder[4], rearRadius);
  // Where the rear wheel stands close to the tail, the bumper's foot keeps clear of its arch.
  const float behindArch = rearAxle - rearRadius * archScale - .04f - tail;
  shape.tailLean = std::min(shape.tailLean, behindArch / .2f);

  const std::array<float, 6> positions{nose - shape.noseCurveLength * 0.5f, frontAxle, shape.cowl - 0.05f,
      (shape.cowl + rearAxle) * 0.5f - 0.1f, rearAxle, tail + 0.05f};
  shoulderHeight = {positions, shape.shoulder};
  centreHeight = {positions, shape.centreline};
  plan = {positions, shape.plan};
}

float CarShell::HalfWidth(float z) const { return maxHalfWidth * plan(z); }

float CarShell::DeckHeight(float x, float z) const {
  const float shoulderX = HalfWidth(z) - 0.10f;
  const float inward = Clamp(1 - x / shoulderX, 0.0f, 1.0f);  // 0 at the shoulder, 1 in the car's middle
  const float rise = centreHeight(z) - shoulderHeight(z);
  // A middle that is higher than the shoulders makes a crown; a lower one makes a valley between the wings.
  const float crown = 1 - std::pow(1 - inward, 2.4f);
  const float valley = glm::smoothstep(0.0f, 0.62f, inward);
  return shoulderHeight(z) + rise * (rise > 0 ? crown : valley);
}

Vector3 CarShell::DeckNormal(float x, float z) const {
  constexpr float step = 0.02f;  // m
  // On the centre line, the left half mirrors the slope.
  const float slopeX = x > 0 ? DeckHeight(std::max(x - step, 0.0f), z) - DeckHeight(x + step, z) : 0;
  const float slopeZ = DeckHeight(x, z - step) - DeckHeight(x, z + step);
  return Normalized(Vector3(slopeX, 2 * step, slopeZ));
}

float CarShell::BottomHeight(float z) const {
  const float front = glm::smoothstep(frontAxle, frontAxle + 0.45f, z);
  const float rear = glm::smoothstep(rearAxle - 0.3f, rearAxle - 0.65f, z);
  return LerpUnclamped(LerpUnclamped(shape.sill, shape.chin, front), shape.tailChin, rear);
}

float CarShell::InnerTyreX() const { return HalfWidth(rearAxle) - shape.tyreWidth - .02f; }

float CarShell::BumperCutHeight(Vector2 point) const {
  const float fullHeight = std::max(rearRadius * 1.6f - BottomHeight(point.y), 0.f);
  const float behindWheel = glm::smoothstep(rearAxle - .2f, rearAxle - .4f, point.y);
  const float behindTyre = glm::smoothstep(InnerTyreX() - .12f, InnerTyreX(), point.x);
  return fullHeight * behindWheel * behindTyre;
}

void CarShell::MakeOutline() {
  const float fractions[cornerColumns] = {0, .2f, .4f, .57f, .70f, .80f, .88f, .94f, .98f};  // of the half width
  // The ends are superellipses: (x / halfWidth)^squareness + (z / curveLength)^squareness = 1
  const auto cornerPoint = [&](float end, float curveLength, float squareness, float fraction) {
    const float z = end - curveLength, halfWidth = HalfWidth(z);
    const float bulge = std::min(0.3f, 0.055f / std::abs(curveLength)) * fraction * fraction;  // no car's face is quite flat
    return Vector2(
        halfWidth * fraction, z + curveLength * (1 - bulge) * std::pow(1 - std::pow(fraction, squareness), 1 / squareness));
  };
  for (float f : fractions) outline.push_back(cornerPoint(nose, shape.noseCurveLength, shape.noseSquareness, f));
  const float from = nose - shape.noseCurveLength, to = tail + shape.tailCurveLength;
  const int steps = int(std::ceil((from - to) / 0.112f));  // a point every 11 cm
  for (int i = 0; i <= steps; i++) {
    const float z = LerpUnclamped(from, to, float(i) / steps);
    outline.push_back({HalfWidth(z), z});
  }
  for (size_t i = cornerColumns; i-- > 0;)
    outline.push_back(cornerPoint(tail, -shape.tailCurveLength, shape.tailSquareness, fractions[i]));

  for (size_t i = 0; i < outline.size(); i++) {
    const Vector2 a = outline[i ? i - 1 : 0], b = outline[std::min(i + 1, outline.size() - 1)];
    Vector2 normal = Normalized(Vector2(a.y - b.y, b.x - a.x));
    if (i == 0) normal = {0, 1};
    if (i + 1 == outline.size()) normal = {0, -1};
    outlineNormals.push_back(normal);
  }
}

Vector2 CarShell::InsetOutline(size_t i, float side, float front, float rear) const {
  Vector2 point = outline[i];
  const float halfWidth = HalfWidth(point.y);
  const float from = nose - shape.noseCurveLength, to = tail + shape.tailCurveLength;  // the straight part between the ends
  point.x *= 1 - side / halfWidth;
  if (point.y > from) point.y = from + (point.y - from) * std::max(0.1f, 1 - front / shape.noseCurveLength);
  if (point.y < to) point.y = to + (point.y - to) * std::max(0.1f, 1 - rear / shape.tailCurveLength);
  return point;
}

Vector3 CarShell::FlankPoint(size_t column, float height) const {
  const std::vector<Vector3> wall = ShellColumn(column);
  size_t i = 1;
  while (i + 1 < size_t(wallRows) && wall[i].y < height) i++;
  const Vector3 below = wall[i - 1], rise = wall[i] - below;
  return below + rise * Clamp01((height - below.y) / std::max(rise.y, .001f));
}

std::pair<size_t, size_t> CarShell::ColumnsBetween(float front, float rear) const {
  size_t from = 0, to = 0;
  for (size_t i = 0; i < outline.size(); i++) {
    if (!from && outline[i].y < front) from = i;
    if (outline[i].y > rear) to = i;
  }
  return {from, to};
}

Vector2 CarShell::PointOnFace(Face face, float x, float y) const {
  const float z = face == Face::Rear ? tail + 0.1f : nose - 0.15f;
  return {x * HalfWidth(z), LerpUnclamped(BottomHeight(z), DeckHeight(0.3f, z), y)};
}

float CarShell::FlankX(float z, float y) const {
  Vector3 previous = FlankPoint(0, y);
  for (size_t i = 1; i < outline.size(); i++) {
    const Vector3 next = FlankPoint(i, y);
    if (next.z < z) return LerpUnclamped(previous.x, next.x, Clamp01((previous.z - z) / (previous.z - next.z)));
    previous = next;
  }
  return previous.x;
}

// ---- the seam between the front bumper and the front wing, which leans forward from the wheel arch to the lamp

static constexpr float archHeight = .42f, lampHeight = .84f;  // m

Vector2 CarShell::SeamPoint(float y) const {
  const float archZ = std::min(frontAxle + shape.wheelRadius + 0.05f, nose - 0.24f);
  const float lampZ = nose - std::min(0.30f, shape.noseCurveLength * 0.6f);
  return {LerpUnclamped(archZ, std::max(lampZ, archZ), (y - archHeight) / (lampHeight - archHeight)), y};
}

// On trucks the lamps are higher, but there the seam would end in front of the nose.
float CarShell::SeamTopHeight() const { return std::min(shoulderHeight(SeamPoint(.7f).x) - .03f, lampHeight); }

float CarShell::FlankXAtSeam(float y) const { return FlankX(SeamPoint(std::min(y, lampHeight)).x, y); }

// ---- building

void CarShell::Build() {
  MakeOutline();
  BuildSkin();
  BuildFloor();
  CutArches();
  BuildUnderside();
}

void CarShell::AddMarker(const std::string& name, CarPart part, Vector3 position) {
  if (position.x == 0) return markers.push_back({name, part, position});
  markers.push_back({name + "R", part, position});
  markers.push_back({name + "L", part == CarPart::DoorR ? CarPart::DoorL : part, position * Vector3(-1, 1, 1)});
}

void CarShell::AddLampMarkers() {
  for (bool isRear : {false, true}) {
    Vector3 sum(0);
    float totalWeight = 0;
    for (const Triangle& triangle : sheet.triangles) {
      if (triangle.finish != (isRear ? Finish::LampRear : Finish::LampFront)) continue;
      const float weight = Magnitude(triangle.Normal());  // twice its area
      sum += triangle.Centre() * weight;
      totalWeight += weight;
    }
    // Hidden pop-up lamps have no lit faces, but still need a light position.
    const Vector2 hiddenLamp = PointOnFace(Face::Front, .70f, .70f);
    const Vector3 position = totalWeight > 0 ? sum / totalWeight : Vector3(hiddenLamp, nose - 0.15f);
    AddMarker(isRear ? "lampRear" : "lampFront", isRear ? CarPart::Rear : CarPart::Front, position);
  }
}

Car CarShell::Assemble() const {
  Car car = CarFromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(shape.MirrorZ()) + .145f));
  for (auto [axle, radius] : axles) {
    const float archX = HalfWidth(axle) + shape.flare * 0.9f + shape.overfender * 0.8f;
    const float wheelX = archX - 0.02f - shape.tyreWidth * 0.5f;  // the tyre is almost flush with the arch
    for (float x : {-wheelX, wheelX}) car.wheels.push_back({{x, radius, axle}, radius, shape.tyreWidth});
  }
  car.markers = markers;
  car.rimFamily = shape.rim;
  car.rimPaint = LinearToSrgb(shape.rimPaint);
  car.whiteWalls = shape.chromeTrim;
  car.paint = LinearToSrgb(shape.paint);
  return car;
}

}  // namespace content
