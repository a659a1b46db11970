// Builds the right half of the boss's trim; SheetMetal::Mirror adds the left one. Lengths are in m, and were chosen for the look of
// the truck.
#include "content/cars/BossTrim.h"
#include <cmath>
#include "content/cars/CarDetails.h"
#include "content/cars/CarMeshes.h"
#include "content/cars/Casemate.h"

namespace content {
namespace {

class BossTrimBuilder : public CarDetails {
 public:
  explicit BossTrimBuilder(CarShell& truck) : CarDetails(truck), casemate(truck) {}
  Car Build();  // returns the trim alone, as a car without a body
  Vector3 ChimneyTop() const;

 private:
  // ---- flanks and roof
  void BuildArmour();
  void AddArmourPlates(float z, float length);

  // ---- a face on the back, whose mouth is the launcher
  void BuildFace();
  void BuildLauncher(float mouthY);
  void AddBrow(Vector3 inner, Vector3 outer);

  // ---- on and ahead of the cab
  void BuildChimneys();
  void BuildRam();
  void AddRoofLamps();

  void AddSpike(Vector3 base, Vector3 tip, float thickness);

  const Casemate casemate;
};

}  // namespace

Car BossTrimBuilder::Build() {
  BuildArmour();
  BuildFace();
  BuildChimneys();
  BuildRam();
  AddRoofLamps();
  sheet.Mirror();
  return shell.Assemble();
}

// ---- flanks and roof

void BossTrimBuilder::BuildArmour() {
  constexpr int plates = 5;
  constexpr float plateLength = .17f;  // relative to the casemate's length; leaves gaps between the plates
  for (int i = 0; i < plates; i++)
    AddArmourPlates(casemate.back + casemate.Length() * (i + .5f) / plates, casemate.Length() * plateLength);
}

// Adds a plate on the flank and one on the roof, with a glowing seam and spikes. z: of their middle
void BossTrimBuilder::AddArmourPlates(float z, float length) {
  constexpr float bevel = .03f;
  const Vector3 flankMiddle(casemate.halfWidth, (casemate.base + casemate.waist) * .5f + .03f, z);
  const Vector3 flankSize(.12f, (casemate.waist - casemate.base) * .80f, length);
  sheet.AddHalfBlock(flankMiddle, flankSize, bevel, Finish::Paint);
  const Vector3 roofMiddle(casemate.roofHalfWidth * .5f, casemate.top + .02f, z);
  const Vector3 roofSize(casemate.roofHalfWidth * .86f, .10f, length);
  sheet.AddHalfBlock(roofMiddle, roofSize, bevel, Finish::Paint);

  // The seam is a strip above the flank's plate that leans inwards, like the wall behind it.
  const float front = z + length / 2;
  const float rear = z - length / 2;
  const Vector2 seamFoot(casemate.halfWidth + .02f, casemate.waist + .02f);  // x and y
  const Vector2 seamTop(casemate.halfWidth - .03f, casemate.waist + .11f);
  sheet.AddPlate({Vector3(seamFoot, rear), Vector3(seamFoot, front), Vector3(seamTop, front), Vector3(seamTop, rear)}, Vector3Right,
      Finish::LampRear);

  const Vector3 flankSpike(casemate.halfWidth + .05f, casemate.base + .30f, z);
  AddSpike(flankSpike, {casemate.halfWidth + .42f, casemate.base + .36f, z - .10f}, .11f);
  const Vector3 roofSpike(casemate.roofHalfWidth * .95f, casemate.top - .02f, z);
  AddSpike(roofSpike, {casemate.roofHalfWidth * 1.06f, casemate.top + .52f, z - .22f}, .09f);
}

// ---- a face on the back, whose mouth is the launcher

void BossTrimBuilder::BuildFace() {
  BuildLauncher(casemate.base + .66f);

  const float eyeY = casemate.waist + (casemate.top - casemate.waist) * .34f;
  const float eyeZ = casemate.back - .03f;
  const Vector3 innerCorner(.16f, eyeY - .10f, eyeZ);
  const Vector3 upperCorner(1.02f, eyeY + .40f, eyeZ);
  const Vector3 outerCorner(.98f, eyeY + .06f, eyeZ);
  const Vector3 lowerCorner(.40f, eyeY - .26f, eyeZ);
  sheet.AddPlate({innerCorner, upperCorner, outerCorner, lowerCorner}, -Vector3Forward, Finish::LampRear);
  const float browZ = eyeZ - .16f;
  AddBrow({.06f, eyeY + .02f, browZ}, {1.10f, eyeY + .62f, browZ});

  for (float x : {.30f, .66f, .98f}) {  // spikes for hair
    const Vector3 base(x, casemate.top - .03f, casemate.back + .05f);
    AddSpike(base, {x * 1.12f, casemate.top + .55f, casemate.back - .16f}, .10f);
  }
}

// Adds a thick bar over an eye. inner, outer: the ends of the bar's lower edge
void BossTrimBuilder::AddBrow(Vector3 inner, Vector3 outer) {
  const Vector3 depth(0, .04f, .18f);
  const Vector3 height(0, .17f, 0);
  sheet.AddPlate({inner, outer, outer + height, inner + height}, -Vector3Forward, Finish::Paint);
  sheet.AddPlate({inner + height, outer + height, outer + height + depth, inner + height + depth}, Vector3Up, Finish::Paint);
  sheet.AddPlate({inner, outer, outer + depth, inner + depth}, -Vector3Up, Finish::Plastic);
}

// Builds a short fat barrel with a ring of teeth, and fire inside.
void BossTrimBuilder::BuildLauncher(float mouthY) {
  constexpr int sides = 8;  // number of flat faces of the barrel's right half
  constexpr float radius = .62f;
  const float mouthZ = casemate.back - .78f;
  const float rimZ = mouthZ + .14f;             // from here to the mouth, the barrel has a bright rim
  const auto ring = [&](float size, float z) {  // size: relative to the barrel's
    std::vector<Vector3> points;
    for (int i = 0; i <= sides; i++) {
      const float angle = Pi * i / sides;
      points.push_back({std::sin(angle) * (radius * size), mouthY + std::cos(angle) * (radius * size), z});
    }
    return points;
  };
  sheet.AddLoft({ring(1.12f, casemate.back), ring(1, rimZ)}, Finish::Plastic);
  sheet.AddLoft({ring(1.1f, rimZ), ring(1.1f, mouthZ), ring(.86f, mouthZ)}, Finish::Indicator);
  sheet.AddLoft({ring(.86f, mouthZ), ring(.70f, mouthZ + .45f)}, Finish::Gap);
  sheet.AddPlate(ring(.72f, mouthZ + .42f), -Vector3Forward, Finish::LampRear);

  constexpr int teeth = 4;  // in the right half
  for (int i = 0; i < teeth; i++) {
    const float angle = Pi * (i + .5f) / teeth;
    const Vector3 outward(std::sin(angle), std::cos(angle), 0);
    const Vector3 base = Vector3(0, mouthY, mouthZ + .03f) + outward * (radius * .95f);
    AddSpike(base, base - outward * .34f + Vector3(0, 0, -.12f), .085f);
  }
}

// ---- on and ahead of the cab

Vector3 BossTrimBuilder::ChimneyTop() const { return {shell.maxHalfWidth * .82f, shape.height + 1.15f, shape.deckStart - .12f}; }

void BossTrimBuilder::BuildChimneys() {
  constexpr int sides = 10;
  struct Section {
    float height, radius;
  };
  const Vector3 top = ChimneyTop();
  const Section sections[] = {
      {.height = top.y, .radius = .10f},  // the opening
      {.height = top.y, .radius = .16f},
      {.height = shape.height + .25f, .radius = .16f},  // the radius grows from here down
      {.height = shape.height - 1.75f, .radius = .20f},
  };
  SheetMetal::Lines rings;
  for (const Section& section : sections) {
    std::vector<Vector3>& ring = rings.emplace_back();
    for (int i = sides; i > 0; i--) {
      const float angle = i * Pi / (sides / 2);
      ring.push_back({top.x + std::cos(angle) * section.radius, section.height, top.z + std::sin(angle) * section.radius});
    }
  }
  sheet.AddTube(rings, Finish::Chrome);
}

// Adds a plough with spikes ahead of the bumper. Its blade is furthest ahead in the middle.
void BossTrimBuilder::BuildRam() {
  const float middleZ = shell.nose + .72f;
  const float sideZ = shell.nose + .02f;
  const float backZ = sideZ - .5f;
  const float sideX = shell.maxHalfWidth + .12f;
  const Vector3 middleFoot(0, .24f, middleZ);
  const Vector3 middleTop(0, 1.26f, middleZ - .38f);
  const Vector3 sideFoot(sideX, .24f, sideZ);
  const Vector3 sideTop(sideX, 1.12f, sideZ - .22f);
  const Vector3 backFoot(sideX, .24f, backZ);
  const Vector3 backTop(sideX, 1.0f, backZ);
  const Vector3 backMiddle(0, 1.2f, backZ);
  sheet.AddPlate({middleFoot, sideFoot, sideTop, middleTop}, {.4f, .3f, 1}, Finish::Paint);  // the blade
  sheet.AddPlate({middleTop, sideTop, backTop, backMiddle}, Vector3Up, Finish::Chrome);      // its upper side
  sheet.AddPlate({sideFoot, sideTop, backTop, backFoot}, Vector3Right, Finish::Paint);       // its end

  for (float fraction : {.22f, .52f, .82f}) {  // places of the spikes: fractions of the way from the middle to the side
    const float x = sideX * fraction;
    const float z = middleZ + (sideZ - middleZ) * fraction;
    AddSpike({x, .62f, z - .16f}, {x, .56f, z + .42f}, .10f);
  }
}

void BossTrimBuilder::AddRoofLamps() {
  for (float x : {.24f, .66f})
    sheet.AddHalfBlock({x, shape.height + .05f, shape.header - .18f}, {.30f, .13f, .14f}, .02f, Finish::LampFront);
}

// Adds a pyramid with four sides.
void BossTrimBuilder::AddSpike(Vector3 base, Vector3 tip, float thickness) {
  const Vector3 direction = Normalized(tip - base);
  const Vector3 other = std::abs(direction.y) > .9f ? Vector3Forward : Vector3Up;  // any direction that isn't the spike's own
  const Vector3 a = Normalized(Cross(direction, other)) * thickness;
  const Vector3 b = Normalized(Cross(direction, a)) * thickness;
  const Vector3 corners[] = {base + a, base + b, base - a, base - b};
  for (int i = 0; i < 4; i++) {
    const Vector3 from = corners[i];
    const Vector3 to = corners[(i + 1) % 4];
    sheet.AddPlate({from, to, tip}, from + to - 2.0f * base, Finish::Chrome);
  }
}

BossTrim MakeBossTrim() {
  CarShell truck(ShapeOf("truckTrailer", CarClass::None, /*tier=*/1), {});
  BossTrimBuilder builder(truck);
  const Car trim = builder.Build();
  // A car has its origin on the ground, the trim at the height of the axles.
  const Vector3 toAxleHeight(0, -trim.wheels[Car::FrontLeft].radius, 0);
  BossTrim result{.mesh = Owned<Mesh>(new Mesh), .chimney = builder.ChimneyTop() + toAxleHeight};
  for (const CarPiece& piece : trim.pieces)
    AppendPiece(*result.mesh, piece, glm::translate(Matrix4(1), toAxleHeight), {.tint = Color::Hex(0x6E100E), .lamps = Lamps::On});
  return result;
}

}  // namespace content
