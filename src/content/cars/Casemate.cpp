// The armoured body of some trucks. Builds its right half; SheetMetal::Mirror adds the left one. Lengths are in m, and were chosen
// for the look of the truck.
#include "content/cars/Casemate.h"
#include "content/cars/CarDetails.h"

namespace content {

Casemate::Casemate(const CarShell& truck) {
  constexpr float sunkIn = .12f;  // depth to which it is sunk into the truck's deck
  front = truck.shape.deckStart - .30f;
  back = truck.tail - .02f;
  base = truck.DeckHeight(0, (front + back) * .5f) - sunkIn;
  top = truck.shape.height + .45f;        // above the cab's roof
  halfWidth = truck.maxHalfWidth + .10f;  // wider than the cab
  waist = base + (top - base) * .52f;
  roofHalfWidth = halfWidth * .66f;
}

namespace {

class CasemateBuilder : public CarDetails {
 public:
  explicit CasemateBuilder(CarShell& shell) : CarDetails(shell), casemate(shell) {}
  void Build();

 private:
  void BuildBackDoor();
  void AddWheelGuard();
  void AddWarningStripes();

  const Casemate casemate;
};

}  // namespace

void CasemateBuilder::Build() {
  const auto sectionAt = [&](float z) {
    const Vector3 roofMiddle(0, casemate.top, z);
    const Vector3 roofEdge(casemate.roofHalfWidth, casemate.top, z);
    const Vector3 waist(casemate.halfWidth, casemate.waist, z);
    const Vector3 foot(casemate.halfWidth, casemate.base, z);
    const Vector3 floorMiddle(0, casemate.base, z);
    return std::vector{roofMiddle, roofEdge, waist, foot, floorMiddle};
  };
  const std::vector<Vector3> front = sectionAt(casemate.front);
  const std::vector<Vector3> back = sectionAt(casemate.back);
  sheet.AddLoft({front, back}, Finish::Paint, CarPart::Body, Crease{.degrees = 20});
  sheet.AddPlate(front, Vector3Forward, Finish::Paint);
  sheet.AddPlate(back, -Vector3Forward, Finish::Gap);  // the dark inside, which shows when the doors are open
  BuildBackDoor();
  AddWheelGuard();
  AddWarningStripes();
}

// Builds the right back door: a flat box with two bars across it, hinged on the outer edge. The left door is its mirror image.
void CasemateBuilder::BuildBackDoor() {
  const float innerZ = casemate.back - .01f;
  const float outerZ = innerZ - .07f;
  const float bottom = casemate.base + .06f;
  const float top = casemate.top - .08f;
  const float middleEdge = .02f;  // x; leaves a gap between the two doors
  const float hingeEdge = casemate.halfWidth - .06f;
  const std::vector<Vector3> outer{
      {middleEdge, bottom, outerZ},
      {hingeEdge, bottom, outerZ},
      {hingeEdge, casemate.waist, outerZ},
      {casemate.roofHalfWidth - .04f, top, outerZ},
      {middleEdge, top, outerZ},
  };
  std::vector<Vector3> inner = outer;
  for (Vector3& corner : inner) corner.z = innerZ;
  sheet.AddPlate(outer, -Vector3Forward, Finish::Paint, CarPart::DoorR);
  sheet.AddPlate(inner, Vector3Forward, Finish::Plastic, CarPart::DoorR);

  const Vector3 middle = (outer[0] + outer[2]) * .5f;
  for (size_t i = 0; i < outer.size(); i++) {  // the narrow sides
    const size_t next = (i + 1) % outer.size();
    const Vector3 outward = ((outer[i] + outer[next]) * .5f - middle) * Vector3(1, 1, 0);
    sheet.AddPlate({outer[i], outer[next], inner[next], inner[i]}, outward, Finish::Paint, CarPart::DoorR);
  }

  for (float y : {casemate.base + .35f, casemate.waist + .1f}) {
    const Vector3 barSize(casemate.halfWidth * .8f, .09f, .05f);
    sheet.AddHalfBlock({casemate.halfWidth * .5f, y, outerZ - .02f}, barSize, .01f, Finish::Chrome, CarPart::DoorR);
  }
  shell.AddMarker("doorHinge", CarPart::DoorR, {hingeEdge, casemate.waist, outerZ});
}

// Adds the armour plate that hangs over the wheels.
void CasemateBuilder::AddWheelGuard() {
  const Vector3 middle(casemate.halfWidth - .02f, casemate.base - .16f, (casemate.front + casemate.back) * .5f);
  sheet.AddHalfBlock(middle, {.08f, .42f, casemate.Length() * .98f}, .02f, Finish::Plastic);
}

// Adds slanted warning stripes across the lower edge of the back.
void CasemateBuilder::AddWarningStripes() {
  constexpr int stripes = 4;
  const float bottom = casemate.base - .42f;
  const float top = casemate.base + .02f;
  const float plateZ = casemate.back - .015f;
  sheet.AddPlate({{0, bottom, plateZ}, {casemate.halfWidth, bottom, plateZ}, {casemate.halfWidth, top, plateZ}, {0, top, plateZ}},
      -Vector3Forward, Finish::Plastic);

  const float stripeZ = plateZ - .01f;
  const float width = casemate.halfWidth * .125f;
  for (int i = 0; i < stripes; i++) {
    const float x = casemate.halfWidth * i / stripes;
    const float slantedX = x + width;  // the upper edge lies further outwards than the lower one
    sheet.AddPlate({{x, bottom, stripeZ}, {x + width, bottom, stripeZ}, {slantedX + width, top, stripeZ}, {slantedX, top, stripeZ}},
        -Vector3Forward, Finish::Indicator);
  }
}

void AddCasemate(CarShell& shell) {
  if (shell.shape.cargo == Cargo::Casemate) CasemateBuilder(shell).Build();
}

}  // namespace content
