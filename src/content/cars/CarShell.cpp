// Builds the body in the right order, adds markers, and returns the finished car. ShellSkin.cpp and ShellFloor.cpp build its
// surfaces.
#include "content/cars/CarShell.h"
#include <algorithm>
#include <cmath>
#include <optional>
#include "content/LinearColor.h"
#include "content/cars/PartLooks.h"

namespace content {

std::vector<Vector2> Circle(Vector2 center, float radius, int sides) {
  std::vector<Vector2> points;
  for (int i = 0; i < sides; i++) {
    const float angle = (i + .5f) * 2 * Pi / sides;  // turned by half a side, so that there are flat sides on the left and right
    points.push_back(center + radius * Vector2(std::cos(angle), std::sin(angle)));
  }
  return points;
}

std::vector<Vector2> Rectangle(Vector2 low, Vector2 high) { return {low, {high.x, low.y}, high, {low.x, high.y}}; }

CarShell::CarShell(const CarShape& originalShape, const PartStyles& styles) : CarMeasures(WithParts(originalShape, styles)) {}

void CarShell::Build() {
  BuildSkin();
  BuildFloor();
  for (const Axle& axle : axles) CutArch(axle);
  BuildUnderside();
}

// ---- markers

void CarShell::AddMarker(const std::string& name, CarPart part, Vector3 position) {
  if (position.x == 0) {
    markers.push_back({name, part, position});
    return;
  }
  markers.push_back({name + "R", part, position});
  markers.push_back({name + "L", part == CarPart::DoorR ? CarPart::DoorL : part, position * Vector3(-1, 1, 1)});
}

// Returns the centre of all faces with this finish; none if there are no such faces.
static std::optional<Vector3> CenterOfFaces(const SheetMetal& sheet, Finish finish) {
  Vector3 sum(0);
  float totalWeight = 0;
  for (const Triangle& triangle : sheet.triangles) {
    if (triangle.finish != finish) continue;
    const float weight = Magnitude(triangle.Normal());  // twice its area
    sum += triangle.Centre() * weight;
    totalWeight += weight;
  }
  if (totalWeight == 0) return {};
  return sum / totalWeight;
}

void CarShell::AddLampMarkers() {
  // Hidden headlamps have no lit faces. Their light comes from the place of usual lamps.
  const Vector3 hiddenHeadlamp(PointOnFace(Face::Front, .70f, .70f), nose - .15f);
  AddMarker("lampFront", CarPart::Front, CenterOfFaces(sheet, Finish::LampFront).value_or(hiddenHeadlamp));
  AddMarker("lampRear", CarPart::Rear, CenterOfFaces(sheet, Finish::LampRear).value());  // every car has visible tail lamps
}

// ---- the finished car

Car CarShell::Assemble() const {
  constexpr float mirrorReach = .145f;  // distance in m from the car's side to the mirror's outer end
  Car car = CarFromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(shape.MirrorZ()) + mirrorReach));
  car.markers = markers;
  car.paint = LinearToSrgb(shape.paint);

  for (auto [z, radius] : axles) {
    // Wheels stand out together with the arch, but not quite as far.
    const float archX = HalfWidth(z) + shape.flare * .9f + shape.overfender * .8f;
    const float wheelX = archX - tyreInset - shape.tyreWidth * .5f;
    for (float x : {-wheelX, wheelX}) car.wheels.push_back({{x, radius, z}, radius, shape.tyreWidth});
  }
  car.rimFamily = shape.rim;
  car.rimPaint = LinearToSrgb(shape.rimPaint);
  car.sidewall = shape.chromeTrim ? Sidewall::White : Sidewall::Black;
  return car;
}

}  // namespace content
