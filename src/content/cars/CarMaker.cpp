#include "content/cars/CarMaker.h"

#include "content/cars/CarBuilder.h"
#include "content/cars/PartLooks.h"

namespace content {
std::vector<Vector2> Circle(Vector2 centre, float radius, int sides) {
  std::vector<Vector2> points;
  for (int i = 0; i < sides; i++) {
    float angle = (i + 0.5f) * 2 * Pi / sides;
    points.push_back(centre + radius * Vector2(std::cos(angle), std::sin(angle)));
  }
  return points;
}

CarBuilder::CarBuilder(const CarShape& carShape, const PartStyles& partStyles) : shape(WithParts(carShape, partStyles)) {
  frontAxle = shape.wheelBase * 0.5f;
  rearAxle = -frontAxle;
  nose = frontAxle + shape.frontOverhang;
  tail = nose - shape.length;
  maxHalfWidth = shape.width * 0.5f;
  rearRadius = shape.wheelRadius * shape.rearWheelScale;
  axles = {{frontAxle, shape.wheelRadius}, {rearAxle, rearRadius}};
  for (int i = 1; i <= shape.extraAxles; i++) axles.push_back({rearAxle + i * rearRadius * 2.25f, rearRadius});
  // The body needs some metal above its wheel arches.
  for (int rear = 0; rear < 2; rear++) {
    float& heightAboveAxle = shape.shoulder[rear ? 4 : 1];
    heightAboveAxle = std::max(heightAboveAxle, (rear ? rearRadius : shape.wheelRadius) * 2.055f + 0.105f);
  }
  // Where the rear wheel stands close to the tail, the bumper's foot keeps clear of its arch.
  const float behindArch = rearAxle - rearRadius * 1.055f - .04f - tail;
  shape.tailLean = std::min(shape.tailLean, behindArch / .2f);
  std::array<float, 6> positions{nose - shape.noseCurveLength * 0.5f, frontAxle, shape.cowl - 0.05f,
      (shape.cowl + rearAxle) * 0.5f - 0.1f, rearAxle, tail + 0.05f};
  shoulderHeight = {positions, shape.shoulder};
  centreHeight = {positions, shape.centreline};
  plan = {positions, shape.plan};
}

Car CarBuilder::Build() {
  MakeOutline();
  BuildShell();
  BuildFloor();
  CutArches();
  BuildUnderside();
  CutFront();
  CutRear();
  CutSides();
  CutHood();
  CutBoot();
  CutBed();
  BuildCabin();
  BuildInterior();
  BuildMirrors();
  BuildCargo();
  BuildCasemate();
  BuildSkirts();
  BuildSillTrim();
  BuildBumpers();
  BuildWing();
  AddMarker("wingLeg", CarPart::Body, {.4f, WingBaseHeight(.4f, WingZ()) - .03f, WingZ()});
  BuildExhausts();
  sheet.Simplify(/*error=*/0.005f);
  AddLampMarkers();
  sheet.Mirror();
  WriteOnPlate();
  return AssembleCar();
}

// Adds a marker on the car's centre line, or a pair beside it, of which `position` is the right one.
void CarBuilder::AddMarker(const std::string& name, CarPart part, Vector3 position) {
  if (position.x == 0) return markers.push_back({name, part, position});
  markers.push_back({name + "R", part, position});
  markers.push_back({name + "L", part == CarPart::DoorR ? CarPart::DoorL : part, position * Vector3(-1, 1, 1)});
}

// Places the lamp markers at the centre of the lit faces.
void CarBuilder::AddLampMarkers() {
  for (bool isRear : {false, true}) {
    Vector3 sum(0);
    float area = 0;
    for (const Triangle& triangle : sheet.triangles) {
      if (triangle.finish != (isRear ? Finish::LampRear : Finish::LampFront)) continue;
      Vector3 a = triangle.corners[0].position, b = triangle.corners[1].position, c = triangle.corners[2].position;
      float weight = Magnitude(Cross(b - a, c - a));
      sum += (a + b + c) / 3.0f * weight;
      area += weight;
    }
    // Hidden pop-up lamps have no lit faces, but still need a light position.
    Vector2 lampPoint = PointOnFace(/*rear=*/false, .70f, .70f);
    Vector3 position = area > 0 ? sum / area : Vector3(lampPoint, nose - 0.15f);
    AddMarker(isRear ? "lampRear" : "lampFront", isRear ? CarPart::Rear : CarPart::Front, position);
  }
}

// Fills in pieces and dimensions; the caller adds wheels and markers.
Car CarFromSheet(const SheetMetal& sheet) {
  Car car;
  car.pieces = MakePieces(sheet);
  float low = 9, high = 0, halfWidth = 0, front = -9, rear = 9;
  for (const Triangle& triangle : sheet.triangles)
    for (const Vertex& vertex : triangle.corners) {
      low = std::min(low, vertex.position.y);
      high = std::max(high, vertex.position.y);
      halfWidth = std::max(halfWidth, vertex.position.x);
      front = std::max(front, vertex.position.z);
      rear = std::min(rear, vertex.position.z);
    }
  car.centreZ = (front + rear) * 0.5f;
  car.length = front - rear;
  car.width = halfWidth * 2;
  car.height = high;
  return car;
}

Car CarBuilder::AssembleCar() {
  Car car = CarFromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(shape.cowl - .34f) + .145f));
  for (auto [axle, radius] : axles) {
    float x = HalfWidth(axle) + shape.flare * 0.9f + shape.overfender * 0.8f - 0.02f - shape.tyreWidth * 0.5f;
    for (float side : {-x, x}) car.wheels.push_back({{side, radius, axle}, radius, shape.tyreWidth});
  }
  car.markers = markers;
  car.rimFamily = shape.rim;
  car.rimPaint = LinearToSrgb(shape.rimPaint);
  car.whiteWalls = shape.chromeTrim;
  car.paint = LinearToSrgb(shape.paint);
  return car;
}

Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles) {
  return id.find("Treaded") != id.npos ? MakeTank(id) : CarBuilder(ShapeOf(id, carClass, tier), styles).Build();
}
}  // namespace content
