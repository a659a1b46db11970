// The armoured body of a truck, and what the boss's truck has on top of that: a ram, spikes, and a face on its back whose mouth is
// the launcher. Everything is built for the right half; SheetMetal::Mirror adds the left one. Lengths are in m, and were chosen for
// the look of the truck.
#include <cmath>
#include "content/cars/BossTrim.h"
#include "content/cars/CarDetails.h"
#include "content/cars/CarMeshes.h"

namespace content {
namespace {

// Measures of the armoured body behind the cab
struct Casemate {
  float front, back;                   // z
  float base = 0, waist = 0, top = 0;  // heights
  float halfWidth = 0;                 // half width from base to waist
  float ridge = 0;                     // half width of the top
};

// The armoured body that some trucks have.
class WarRig : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildCasemate();  // only for trucks that have one

 protected:
  Casemate MeasureCasemate() const;

 private:
  void BuildBackDoor(const Casemate& casemate);
  void AddWheelGuard(const Casemate& casemate);
  void AddWarningStripes(const Casemate& casemate);
};

// What the boss's truck has in addition, as a separate mesh.
class BossRig : public WarRig {
 public:
  using WarRig::WarRig;
  Car BuildTrim();  // returns the trim alone, as a car without a body
  Vector3 ChimneyTop() const;

 private:
  void AddSpike(Vector3 base, Vector3 tip, float thickness);
  void BuildFlanks(const Casemate& casemate);
  void BuildFace(const Casemate& casemate);
  void AddBrow(Vector3 inner, Vector3 outer);
  void BuildChimneys();
  void BuildRam();
  void AddRoofLamps();
  void BuildLauncher(float back, float y);
};

}  // namespace

Casemate WarRig::MeasureCasemate() const {
  Casemate casemate{.front = shape.deckStart - .30f, .back = shell.tail - .02f};
  casemate.base = shell.DeckHeight(0, (casemate.front + casemate.back) * .5f) - .12f;  // sunk into the deck
  casemate.top = shape.height + .45f;                                                  // above the cab's roof
  casemate.halfWidth = shell.maxHalfWidth + .10f;                                      // wider than the cab
  casemate.waist = casemate.base + (casemate.top - casemate.base) * .52f;
  casemate.ridge = casemate.halfWidth * .66f;
  return casemate;
}

// Builds the armoured body. It is upright from its base to its waist, and then leans inwards to the roof.
void WarRig::BuildCasemate() {
  if (shape.cargo != Cargo::Casemate) return;
  const Casemate casemate = MeasureCasemate();
  const auto section = [&](float z) {
    return std::vector<Vector3>{{0, casemate.top, z}, {casemate.ridge, casemate.top, z}, {casemate.halfWidth, casemate.waist, z},
        {casemate.halfWidth, casemate.base, z}, {0, casemate.base, z}};
  };
  sheet.AddLoft({section(casemate.front), section(casemate.back)}, Finish::Paint, CarPart::Body, Crease{20});
  sheet.AddPlate(section(casemate.front), Vector3Forward, Finish::Paint);
  sheet.AddPlate(section(casemate.back), -Vector3Forward, Finish::Gap);
  BuildBackDoor(casemate);
  AddWheelGuard(casemate);
  AddWarningStripes(casemate);
}

// Builds the right back door: a flat box with two bars across it, hinged on the outer edge. The left door is its mirror image.
void WarRig::BuildBackDoor(const Casemate& casemate) {
  const float z = casemate.back - .01f, outerZ = z - .07f;
  const float low = casemate.base + .06f, high = casemate.top - .08f, innerEdge = .02f, outerEdge = casemate.halfWidth - .06f;
  const std::vector<Vector3> outer{{innerEdge, low, outerZ}, {outerEdge, low, outerZ}, {outerEdge, casemate.waist, outerZ},
      {casemate.ridge - .04f, high, outerZ}, {innerEdge, high, outerZ}};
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
  for (float y : {casemate.base + .35f, casemate.waist + .1f})
    sheet.AddHalfBlock(
        {casemate.halfWidth * .5f, y, outerZ - .02f}, {casemate.halfWidth * .8f, .09f, .05f}, .01f, Finish::Chrome, CarPart::DoorR);
  shell.AddMarker("doorHinge", CarPart::DoorR, {outerEdge, casemate.waist, outerZ});
}

// Adds the armour plate that hangs over the wheels.
void WarRig::AddWheelGuard(const Casemate& casemate) {
  const Vector3 middle(casemate.halfWidth - .02f, casemate.base - .16f, (casemate.front + casemate.back) * .5f);
  sheet.AddHalfBlock(middle, {.08f, .42f, (casemate.front - casemate.back) * .98f}, .02f, Finish::Plastic);
}

// Adds slanted warning stripes across the lower edge of the back.
void WarRig::AddWarningStripes(const Casemate& casemate) {
  constexpr int stripes = 4;
  const float z = casemate.back - .015f, low = casemate.base - .42f, high = casemate.base + .02f;
  sheet.AddPlate(
      {{0, low, z}, {casemate.halfWidth, low, z}, {casemate.halfWidth, high, z}, {0, high, z}}, -Vector3Forward, Finish::Plastic);
  for (int i = 0; i < stripes; i++) {
    const float x = casemate.halfWidth * i / stripes, width = casemate.halfWidth * .125f, stripeZ = z - .01f;
    sheet.AddPlate(
        {{x, low, stripeZ}, {x + width, low, stripeZ}, {x + casemate.halfWidth * .25f, high, stripeZ}, {x + width, high, stripeZ}},
        -Vector3Forward, Finish::Indicator);
  }
}

// ---- on the boss's truck only

Car BossRig::BuildTrim() {
  const Casemate casemate = MeasureCasemate();
  BuildFlanks(casemate);
  BuildFace(casemate);
  BuildChimneys();
  BuildRam();
  AddRoofLamps();
  sheet.Mirror();
  return shell.Assemble();
}

void BossRig::AddSpike(Vector3 base, Vector3 tip, float thickness) {
  const Vector3 direction = Normalized(tip - base);
  const Vector3 up = std::abs(direction.y) > .9f ? Vector3Forward : Vector3Up;  // any direction that isn't the spike's own
  const Vector3 a = Normalized(Cross(direction, up)) * thickness, b = Normalized(Cross(direction, a)) * thickness;
  const Vector3 ring[] = {base + a, base + b, base - a, base - b};
  for (int i = 0; i < 4; i++)
    sheet.AddPlate({ring[i], ring[(i + 1) % 4], tip}, ring[i] + ring[(i + 1) % 4] - 2.0f * base, Finish::Chrome);
}

// Builds armour plates with a glowing seam above them, and spikes.
void BossRig::BuildFlanks(const Casemate& casemate) {
  constexpr int plates = 5;
  constexpr float thickness = .12f, roofThickness = .10f, bevel = .03f;  // m, of the plates on the flank and on the roof
  const float length = casemate.front - casemate.back;
  const float halfLength = length * .085f;  // of a plate; leaves gaps between them
  const float plateHeight = (casemate.waist - casemate.base) * .80f, roofWidth = casemate.ridge * .86f;
  for (int i = 0; i < plates; i++) {
    const float z = casemate.back + length * (i + .5f) / plates;
    const Vector3 flankMiddle(casemate.halfWidth, (casemate.base + casemate.waist) * .5f + .03f, z),
        roofMiddle(casemate.ridge * .5f, casemate.top + .02f, z);
    sheet.AddHalfBlock(flankMiddle, {thickness, plateHeight, halfLength * 2}, bevel, Finish::Paint);
    sheet.AddHalfBlock(roofMiddle, {roofWidth, roofThickness, halfLength * 2}, bevel, Finish::Paint);

    // The seam is a strip that leans inwards, like the wall behind it.
    const float seamX = casemate.halfWidth + .02f, seamY = casemate.waist + .02f, edgeX = casemate.halfWidth - .03f,
                edgeY = casemate.waist + .11f;
    sheet.AddPlate({{seamX, seamY, z - halfLength}, {seamX, seamY, z + halfLength}, {edgeX, edgeY, z + halfLength},
                       {edgeX, edgeY, z - halfLength}},
        Vector3Right, Finish::LampRear);

    // One spike points outwards from the flank, the other upwards from the edge of the roof.
    AddSpike(
        {casemate.halfWidth + .05f, casemate.base + .30f, z}, {casemate.halfWidth + .42f, casemate.base + .36f, z - .10f}, .11f);
    AddSpike({casemate.ridge * .95f, casemate.top - .02f, z}, {casemate.ridge * 1.06f, casemate.top + .52f, z - .22f}, .09f);
  }
}

// Builds an angry face on the truck's back.
void BossRig::BuildFace(const Casemate& casemate) {
  BuildLauncher(casemate.back, casemate.base + .66f);
  const float y = casemate.waist + (casemate.top - casemate.waist) * .34f, z = casemate.back - .03f;  // position of the eye
  sheet.AddPlate(
      {{.16f, y - .10f, z}, {1.02f, y + .40f, z}, {.98f, y + .06f, z}, {.40f, y - .26f, z}}, -Vector3Forward, Finish::LampRear);
  AddBrow({.06f, y + .02f, z - .16f}, {1.10f, y + .62f, z - .16f});
  for (float x : {.30f, .66f, .98f})  // spikes for hair
    AddSpike({x, casemate.top - .03f, casemate.back + .05f}, {x * 1.12f, casemate.top + .55f, casemate.back - .16f}, .10f);
}

// Adds a thick bar over an eye. inner, outer: the ends of the bar's lower edge
void BossRig::AddBrow(Vector3 inner, Vector3 outer) {
  const Vector3 depth(0, .04f, .18f), height(0, .17f, 0);
  sheet.AddPlate({inner, outer, outer + height, inner + height}, -Vector3Forward, Finish::Paint);
  sheet.AddPlate({inner + height, outer + height, outer + height + depth, inner + height + depth}, Vector3Up, Finish::Paint);
  sheet.AddPlate({inner, outer, outer + depth, inner + depth}, -Vector3Up, Finish::Plastic);
}

void BossRig::BuildChimneys() {
  constexpr int sides = 10;
  struct Section {
    float height, radius;
  };
  const Vector3 base = ChimneyTop() * Vector3(1, 0, 1);
  const Section opening{ChimneyTop().y, .10f}, rim{ChimneyTop().y, .16f}, bend{shape.height + .25f, .16f},
      foot{shape.height - 1.75f, .20f};
  std::vector<std::vector<Vector3>> rings;
  for (const Section& section : {opening, rim, bend, foot}) {
    std::vector<Vector3> ring;
    for (int i = sides; i > 0; i--) {
      const float angle = i * Pi / (sides / 2);
      ring.push_back(base + Vector3(std::cos(angle) * section.radius, section.height, std::sin(angle) * section.radius));
    }
    rings.push_back(ring);
  }
  sheet.AddTube(rings, Finish::Chrome);
}

Vector3 BossRig::ChimneyTop() const { return {shell.maxHalfWidth * .82f, shape.height + 1.15f, shape.deckStart - .12f}; }

// Adds a plough with spikes ahead of the bumper.
void BossRig::BuildRam() {
  const float keel = shell.nose + .72f;          // z of the blade in the middle
  const float edge = shell.nose + .02f;          // z of its ends
  const float side = shell.maxHalfWidth + .12f;  // x of its right end
  const Vector3 keelFoot(0, .24f, keel), keelTop(0, 1.26f, keel - .38f), sideFoot(side, .24f, edge),
      sideTop(side, 1.12f, edge - .22f);
  const Vector3 backMiddle(0, 1.2f, edge - .5f), backCorner(side, 1.0f, edge - .5f), backFoot(side, .24f, edge - .5f);
  sheet.AddPlate({keelFoot, sideFoot, sideTop, keelTop}, {.4f, .3f, 1}, Finish::Paint);    // the blade
  sheet.AddPlate({keelTop, sideTop, backCorner, backMiddle}, Vector3Up, Finish::Chrome);   // its upper side
  sheet.AddPlate({sideFoot, sideTop, backCorner, backFoot}, Vector3Right, Finish::Paint);  // its end
  for (float fraction : {.22f, .52f, .82f}) {
    const float x = side * fraction, z = keel + (edge - keel) * fraction;
    AddSpike({x, .62f, z - .16f}, {x, .56f, z + .42f}, .10f);
  }
}

void BossRig::AddRoofLamps() {
  for (float x : {.24f, .66f})
    sheet.AddHalfBlock({x, shape.height + .05f, shape.header - .18f}, {.30f, .13f, .14f}, .02f, Finish::LampFront);
}

// Builds a short fat barrel with a ring of teeth, and fire inside.
void BossRig::BuildLauncher(float back, float y) {
  const float mouth = back - .78f, radius = .62f;  // mouth: z
  constexpr int sides = 8, teeth = 4;              // number of flat faces and of teeth on the barrel's right half
  const auto ring = [&](float r, float z) {
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {
      const float angle = Pi * i / sides;
      points.push_back({std::sin(angle) * r, y + std::cos(angle) * r, z});
    }
    return points;
  };
  sheet.AddLoft({ring(radius * 1.12f, back), ring(radius, mouth + .14f)}, Finish::Plastic);
  sheet.AddLoft({ring(radius * 1.1f, mouth + .14f), ring(radius * 1.1f, mouth), ring(radius * .86f, mouth)}, Finish::Indicator);
  sheet.AddLoft({ring(radius * .86f, mouth), ring(radius * .70f, mouth + .45f)}, Finish::Gap);
  sheet.AddPlate(ring(radius * .72f, mouth + .42f), -Vector3Forward, Finish::LampRear);
  for (int i = 0; i < teeth; i++) {
    const float angle = Pi * (i + .5f) / teeth;
    const Vector3 outward(std::sin(angle), std::cos(angle), 0), base = Vector3(0, y, mouth + .03f) + outward * (radius * .95f);
    AddSpike(base, base - outward * .34f + Vector3(0, 0, -.12f), .085f);
  }
}

BossTrim MakeBossTrim() {
  CarShell shell(ShapeOf("truckTrailer", CarClass::None, /*tier=*/1), {});
  BossRig rig(shell);
  const Car trim = rig.BuildTrim();
  const Vector3 toAxleHeight(0, -trim.wheels[Car::FrontLeft].radius, 0);
  BossTrim result{Owned<Mesh>(new Mesh), rig.ChimneyTop() + toAxleHeight};
  for (const CarPiece& piece : trim.pieces)
    AppendPiece(*result.mesh, piece, glm::translate(Matrix4(1), toAxleHeight), {.tint = Color::Hex(0x6E100E), .lamps = Lamps::On});
  return result;
}

void AddCasemate(CarShell& shell) { WarRig(shell).BuildCasemate(); }

}  // namespace content
