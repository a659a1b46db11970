#include "content/cars/CarMaker.h"

#include "content/cars/Builder.h"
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

Builder::Builder(const CarShape& carShape, const PartStyles& partStyles) : s(WithParts(carShape, partStyles)) {
  frontAxle = s.wheelBase * 0.5f;
  rearAxle = -frontAxle;
  nose = frontAxle + s.frontOverhang;
  tail = nose - s.length;
  half = s.width * 0.5f;
  rearRadius = s.wheelRadius * s.rearWheelScale;
  axles = {{frontAxle, s.wheelRadius}, {rearAxle, rearRadius}};
  for (int i = 1; i <= s.extraAxles; i++) axles.push_back({rearAxle + i * rearRadius * 2.25f, rearRadius});
  // The body needs some metal above its wheel arches.
  for (int rear = 0; rear < 2; rear++) {
    float& over = s.shoulder[rear ? 4 : 1];
    over = std::max(over, (rear ? rearRadius : s.wheelRadius) * 2.055f + 0.105f);
  }
  // Where the rear wheel stands close to the tail, the bumper's foot keeps clear of its arch.
  const float behindArch = rearAxle - rearRadius * 1.055f - .04f - tail;
  s.tailLean = std::min(s.tailLean, behindArch / .2f);
  std::array<float, 6> at{
      nose - s.noseRound * 0.5f, frontAxle, s.cowl - 0.05f, (s.cowl + rearAxle) * 0.5f - 0.1f, rearAxle, tail + 0.05f};
  shoulder = {at, s.shoulder};
  middle = {at, s.middle};
  plan = {at, s.plan};
}

Car Builder::Build() {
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
  BuildInside();
  BuildMirrors();
  BuildCargo();
  BuildCasemate();
  BuildSkirts();
  BuildSillTrim();
  BuildBumpers();
  BuildWing();
  Mark("wingLeg", CarPart::Body, {.4f, WingBaseHeight(.4f, WingZ()) - .03f, WingZ()});
  BuildExhausts();
  sheet.Simplify(0.005f);
  MarkLamps();
  sheet.Mirror();
  WriteOnPlate();
  return AssembleCar();
}

// Adds a marker; one beside the centre line also gets a twin on the left.
void Builder::Mark(const std::string& name, CarPart part, Vector3 right) {
  if (right.x == 0) return markers.push_back({name, part, right});
  markers.push_back({name + "R", part, right});
  markers.push_back({name + "L", part == CarPart::DoorR ? CarPart::DoorL : part, right * Vector3(-1, 1, 1)});
}

// Places the lamp markers at the centre of the lit faces.
void Builder::MarkLamps() {
  for (bool rear : {false, true}) {
    Vector3 sum(0);
    float area = 0;
    for (const Triangle& t : sheet.triangles) {
      if (t.finish != (rear ? Finish::LampRear : Finish::LampFront)) continue;
      Vector3 a = t.corners[0].position, b = t.corners[1].position, c = t.corners[2].position;
      float weight = Magnitude(Cross(b - a, c - a));
      sum += (a + b + c) / 3.0f * weight;
      area += weight;
    }
    // Hidden pop-up lamps have no lit faces, but still need a light position.
    Vector2 spot = PointOnFace(false, .70f, .70f);
    Vector3 place = area > 0 ? sum / area : Vector3(spot, nose - 0.15f);
    Mark(rear ? "lampRear" : "lampFront", rear ? CarPart::Rear : CarPart::Front, place);
  }
}

// Fills in pieces and dimensions; the caller adds wheels and markers.
Car FromSheet(const SheetMetal& sheet) {
  Car car;
  car.pieces = Pieces(sheet);
  float low = 9, high = 0, wide = 0, front = -9, rear = 9;
  for (const Triangle& t : sheet.triangles)
    for (const Vertex& v : t.corners) {
      low = std::min(low, v.position.y);
      high = std::max(high, v.position.y);
      wide = std::max(wide, v.position.x);
      front = std::max(front, v.position.z);
      rear = std::min(rear, v.position.z);
    }
  car.middle = (front + rear) * 0.5f;
  car.length = front - rear;
  car.width = wide * 2;
  car.height = high;
  return car;
}

Car Builder::AssembleCar() {
  Car car = FromSheet(sheet);
  // Collisions with walls and traffic leave room for the mirrors.
  car.width = std::max(car.width, 2 * (HalfWidth(s.cowl - .34f) + .145f));
  for (auto [axle, r] : axles) {
    float x = HalfWidth(axle) + s.flare * 0.9f + s.overfender * 0.8f - 0.02f - s.tyreWidth * 0.5f;
    for (float side : {-x, x}) car.wheels.push_back({{side, r, axle}, r, s.tyreWidth});
  }
  car.markers = markers;
  car.rimFamily = s.rim;
  car.rimPaint = LinearToSrgb(s.rimPaint);
  car.whiteWalls = s.chromeTrim;
  car.paint = LinearToSrgb(s.paint);
  return car;
}

Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles) {
  return id.find("Treaded") != id.npos ? MakeTank(id) : Builder(ShapeOf(id, carClass, tier), styles).Build();
}
}  // namespace content
