// Builds the body in the right order, adds markers, and returns the finished car. ShellSkin.cpp and ShellFloor.cpp build its
// surfaces.
#include "content/cars/CarShell.h"
#include <algorithm>
#include <cmath>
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

void CarShell::AddMarker(const std::string& name, CarPart part, Vector3 position) {
  if (position.x == 0) {
    markers.push_back({name, part, position});
    return;
  }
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
    // Hidden headlamps have no lit faces, but still need a light position. Tail lamps are always visible.
    const Vector2 hiddenLamp = PointOnFace(Face::Front, .70f, .70f);
    const Vector3 position = totalWeight > 0 ? sum / totalWeight : Vector3(hiddenLamp, nose - .15f);
    AddMarker(isRear ? "lampRear" : "lampFront", isRear ? CarPart::Rear : CarPart::Front, position);
  }
}

Car CarShell::Assemble() const {
  constexpr float mirrorReach = .145f;  // distance in m from the car's side to the mirror's outer end
  Car car = CarFromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(shape.MirrorZ()) + mirrorReach));

  constexpr float tyreInset = .02f;  // how far the tyre's outer side lies within the wheel arch, in m
  for (auto [z, radius] : axles) {
    // Wheels stand out together with the arch, but not quite as far.
    const float archX = HalfWidth(z) + shape.flare * .9f + shape.overfender * .8f;
    const float wheelX = archX - tyreInset - shape.tyreWidth * .5f;
    for (float x : {-wheelX, wheelX}) car.wheels.push_back({{x, radius, z}, radius, shape.tyreWidth});
  }
  car.markers = markers;
  car.rimFamily = shape.rim;
  car.rimPaint = LinearToSrgb(shape.rimPaint);
  car.sidewall = shape.chromeTrim ? Sidewall::White : Sidewall::Black;
  car.paint = LinearToSrgb(shape.paint);
  return car;
}

}  // namespace content
