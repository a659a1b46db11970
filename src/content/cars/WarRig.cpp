// An armoured truck, and the boss's version of it: with a ram, spikes, and a face on its back whose mouth is the launcher.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"
#include "content/cars/Models.h"

namespace content {
namespace {

// Measures of the armoured body behind the cab, in m
struct Casemate {
  float front, back;                   // z
  float base = 0, waist = 0, top = 0;  // heights
  float halfWidth = 0;                 // from base to waist
  float ridge = 0;                     // half width of the top
};

class WarRig : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildCasemate();
  Car BuildBossTrim();
  Vector3 ChimneyTop() const;

 private:
  void AddSpike(Vector3 base, Vector3 tip, float thickness, Finish finish);
  Casemate MeasureCasemate() const;
  void BuildBackDoors();
  void BuildFlanks();
  void BuildFace();
  void BuildChimneys();
  void BuildRam();
  void BuildLauncher(float back, float y);
};

}  // namespace

void WarRig::AddSpike(Vector3 base, Vector3 tip, float thickness, Finish finish) {
  const Vector3 direction = Normalized(tip - base);
  const Vector3 up = std::abs(direction.y) > .9f ? Vector3Forward : Vector3Up;  // any direction that isn't the spike's own
  const Vector3 a = Normalized(Cross(direction, up)) * thickness, b = Normalized(Cross(direction, a)) * thickness;
  const Vector3 ring[] = {base + a, base + b, base - a, base - b};
  for (int i = 0; i < 4; i++) sheet.AddPlate({ring[i], ring[(i + 1) % 4], tip}, ring[i] + ring[(i + 1) % 4] - 2.0f * base, finish);
}

Casemate WarRig::MeasureCasemate() const {
  Casemate c{shape.deckStart - .30f, shell.tail - .02f};
  c.base = shell.DeckHeight(0, (c.front + c.back) * .5f) - .12f;
  c.top = shape.height + .45f;
  c.halfWidth = shell.maxHalfWidth + .10f;
  c.waist = c.base + (c.top - c.base) * .52f;
  c.ridge = c.halfWidth * .66f;
  return c;
}

void WarRig::BuildCasemate() {
  if (shape.cargo != Cargo::Casemate) return;
  const auto [front, back, base, waist, top, halfWidth, ridge] = MeasureCasemate();
  auto section = [&](float z) {
    return std::vector<Vector3>{{0, top, z}, {ridge, top, z}, {halfWidth, waist, z}, {halfWidth, base, z}, {0, base, z}};
  };
  sheet.AddLoft({section(front), section(back)}, Finish::Paint, CarPart::Body, Crease{20});
  sheet.AddPlate(section(front), Vector3Forward, Finish::Paint);
  sheet.AddPlate(section(back), -Vector3Forward, Finish::Gap);
  BuildBackDoors();

  // A beam over the wheels
  sheet.AddHalfBlock(
      {halfWidth - .02f, base - .16f, (front + back) * .5f}, {.08f, .42f, (front - back) * .98f}, .02f, Finish::Plastic);

  // Warning stripes
  const float z = back - .015f, low = base - .42f, high = base + .02f;
  sheet.AddPlate({{0, low, z}, {halfWidth, low, z}, {halfWidth, high, z}, {0, high, z}}, -Vector3Forward, Finish::Plastic);
  for (int i = 0; i < 4; i++) {
    const float x = halfWidth * i / 4, width = halfWidth * .125f, stripeZ = z - .01f;
    sheet.AddPlate(
        {{x, low, stripeZ}, {x + width, low, stripeZ}, {x + halfWidth * .25f, high, stripeZ}, {x + width, high, stripeZ}},
        -Vector3Forward, Finish::Indicator);
  }
}

// Two back doors, each a flat box with a bar across it, hinged on the outer edge.
void WarRig::BuildBackDoors() {
  const auto [front, back, base, waist, top, halfWidth, ridge] = MeasureCasemate();
  const float z = back - .01f, outerZ = z - .07f;
  const float low = base + .06f, high = top - .08f, innerEdge = .02f, outerEdge = halfWidth - .06f;
  const std::vector<Vector3> outer{{innerEdge, low, outerZ}, {outerEdge, low, outerZ}, {outerEdge, waist, outerZ},
      {ridge - .04f, high, outerZ}, {innerEdge, high, outerZ}};
  std::vector<Vector3> inner = outer;
  for (Vector3& corner : inner) corner.z = z;
  const Vector3 middle = (outer[0] + outer[2]) * .5f;
  sheet.AddPlate(outer, -Vector3Forward, Finish::Paint, CarPart::DoorR);
  sheet.AddPlate(inner, Vector3Forward, Finish::Plastic, CarPart::DoorR);
  for (size_t i = 0; i < outer.size(); i++) {
    const size_t next = (i + 1) % outer.size();
    const Vector3 outward = (outer[i] + outer[next]) * .5f - middle;
    sheet.AddPlate({outer[i], outer[next], inner[next], inner[i]}, outward * Vector3(1, 1, 0), Finish::Paint, CarPart::DoorR);
  }
  for (float y : {base + .35f, waist + .1f})
    sheet.AddHalfBlock({halfWidth * .5f, y, outerZ - .02f}, {halfWidth * .8f, .09f, .05f}, .01f, Finish::Chrome, CarPart::DoorR);
  shell.AddMarker("doorHinge", CarPart::DoorR, {outerEdge, waist, outerZ});
}

// ---- on the boss's own truck only

Car WarRig::BuildBossTrim() {
  BuildFlanks();
  BuildFace();
  BuildChimneys();
  BuildRam();
  sheet.Mirror();
  return shell.Assemble();
}

// Armour plates with a glowing seam above them, and spikes.
void WarRig::BuildFlanks() {
  const auto [front, back, base, waist, top, halfWidth, ridge] = MeasureCasemate();
  const float length = front - back;
  for (int i = 0; i < 5; i++) {
    const float z = back + length * (i + .5f) / 5, halfLength = length * .085f;
    sheet.AddHalfBlock(
        {halfWidth, (base + waist) * .5f + .03f, z}, {.12f, (waist - base) * .80f, halfLength * 2}, .03f, Finish::Paint);
    sheet.AddHalfBlock({ridge * .5f, top + .02f, z}, {ridge * .86f, .10f, halfLength * 2}, .03f, Finish::Paint);
    const float seamHeight = waist + .02f, edgeHeight = waist + .11f;
    sheet.AddPlate({{halfWidth + .02f, seamHeight, z - halfLength}, {halfWidth + .02f, seamHeight, z + halfLength},
                       {halfWidth - .03f, edgeHeight, z + halfLength}, {halfWidth - .03f, edgeHeight, z - halfLength}},
        Vector3Right, Finish::LampRear);
    AddSpike({halfWidth + .05f, base + .30f, z}, {halfWidth + .42f, base + .36f, z - .10f}, .11f, Finish::Chrome);
    AddSpike({ridge * .95f, top - .02f, z}, {ridge * 1.06f, top + .52f, z - .22f}, .09f, Finish::Chrome);
  }
}

// An angry face on the truck's back.
void WarRig::BuildFace() {
  const auto [front, back, base, waist, top, halfWidth, ridge] = MeasureCasemate();
  BuildLauncher(back, base + .66f);
  const float y = waist + (top - waist) * .34f, z = back - .03f;
  sheet.AddPlate(
      {{.16f, y - .10f, z}, {1.02f, y + .40f, z}, {.98f, y + .06f, z}, {.40f, y - .26f, z}}, -Vector3Forward, Finish::LampRear);

  // The brow
  const Vector3 inner(.06f, y + .02f, z - .16f), outer(1.10f, y + .62f, z - .16f), depth(0, .04f, .18f), height(0, .17f, 0);
  sheet.AddPlate({inner, outer, outer + height, inner + height}, -Vector3Forward, Finish::Paint);
  sheet.AddPlate({inner + height, outer + height, outer + height + depth, inner + height + depth}, Vector3Up, Finish::Paint);
  sheet.AddPlate({inner, outer, outer + depth, inner + depth}, -Vector3Up, Finish::Plastic);
  for (float x : {.30f, .66f, .98f})
    AddSpike({x, top - .03f, back + .05f}, {x * 1.12f, top + .55f, back - .16f}, .10f, Finish::Chrome);
}

void WarRig::BuildChimneys() {
  const Vector3 base = ChimneyTop() * Vector3(1, 0, 1);
  std::vector<std::vector<Vector3>> rings;
  for (auto [height, radius] :
      {std::pair(ChimneyTop().y, .10f), {ChimneyTop().y, .16f}, {shape.height + .25f, .16f}, {shape.height - 1.75f, .20f}}) {
    std::vector<Vector3> ring;
    for (int i = 10; i > 0; i--)
      ring.push_back(base + Vector3(std::cos(i * Pi / 5) * radius, height, std::sin(i * Pi / 5) * radius));
    rings.push_back(ring);
  }
  sheet.AddTube(rings, Finish::Chrome);
}

Vector3 WarRig::ChimneyTop() const { return {shell.maxHalfWidth * .82f, shape.height + 1.15f, shape.deckStart - .12f}; }

void WarRig::BuildRam() {
  const float keel = shell.nose + .72f, edge = shell.nose + .02f, side = shell.maxHalfWidth + .12f;
  sheet.AddPlate(
      {{0, .24f, keel}, {side, .24f, edge}, {side, 1.12f, edge - .22f}, {0, 1.26f, keel - .38f}}, {.4f, .3f, 1}, Finish::Paint);
  sheet.AddPlate({{0, 1.26f, keel - .38f}, {side, 1.12f, edge - .22f}, {side, 1.0f, edge - .5f}, {0, 1.2f, edge - .5f}}, Vector3Up,
      Finish::Chrome);
  sheet.AddPlate({{side, .24f, edge}, {side, 1.12f, edge - .22f}, {side, 1.0f, edge - .5f}, {side, .24f, edge - .5f}}, Vector3Right,
      Finish::Paint);
  for (float fraction : {.22f, .52f, .82f}) {
    const float x = side * fraction, z = keel + (edge - keel) * fraction;
    AddSpike({x, .62f, z - .16f}, {x, .56f, z + .42f}, .10f, Finish::Chrome);
  }
  for (float x : {.24f, .66f})
    sheet.AddHalfBlock({x, shape.height + .05f, shape.header - .18f}, {.30f, .13f, .14f}, .02f, Finish::LampFront);
}

// A short fat barrel with a ring of teeth, and fire inside.
void WarRig::BuildLauncher(float back, float y) {
  const float mouth = back - .78f, radius = .62f;
  constexpr int sides = 8;  // of the right half
  auto ring = [&](float r, float z) {
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) points.push_back({std::sin(Pi * i / sides) * r, y + std::cos(Pi * i / sides) * r, z});
    return points;
  };
  sheet.AddLoft({ring(radius * 1.12f, back), ring(radius, mouth + .14f)}, Finish::Plastic);
  sheet.AddLoft({ring(radius * 1.1f, mouth + .14f), ring(radius * 1.1f, mouth), ring(radius * .86f, mouth)}, Finish::Indicator);
  sheet.AddLoft({ring(radius * .86f, mouth), ring(radius * .70f, mouth + .45f)}, Finish::Gap);
  sheet.AddPlate(ring(radius * .72f, mouth + .42f), -Vector3Forward, Finish::LampRear);
  for (int i = 0; i < 4; i++) {
    const float angle = Pi * (i + .5f) / 4;
    const Vector3 outward(std::sin(angle), std::cos(angle), 0), base = Vector3(0, y, mouth + .03f) + outward * (radius * .95f);
    AddSpike(base, base - outward * .34f + Vector3(0, 0, -.12f), .085f, Finish::Chrome);
  }
}

BossTrim MakeBossTrim() {
  CarShell shell(ShapeOf("truckTrailer", CarClass::None, 0), {});
  WarRig rig(shell);
  const Car trim = rig.BuildBossTrim();
  const Vector3 toAxleHeight(0, -trim.wheels[0].radius, 0);
  BossTrim result{Owned<Mesh>(new Mesh), rig.ChimneyTop() + toAxleHeight};
  for (const CarPiece& piece : trim.pieces)
    AppendPiece(*result.mesh, piece, glm::translate(Matrix4(1), toAxleHeight), Color::Hex(0x6E100E), Lamps::On);
  return result;
}

void AddCasemate(CarShell& shell) { WarRig(shell).BuildCasemate(); }

}  // namespace content
