#include "content/cars/CarMaker.h"
#include <algorithm>
#include "content/cars/CarDetails.h"
#include "content/cars/Tanks.h"

namespace content {

Car CarFromSheet(const SheetMetal& sheet) {
  float front = -Infinity, rear = Infinity;
  float height = 0, halfWidth = 0;  // measured from the origin: on the ground, in the car's middle
  for (const Triangle& triangle : sheet.triangles)
    for (const Vertex& vertex : triangle.corners) {
      front = std::max(front, vertex.position.z);
      rear = std::min(rear, vertex.position.z);
      height = std::max(height, vertex.position.y);
      halfWidth = std::max(halfWidth, vertex.position.x);
    }

  Car car;
  car.pieces = MakePieces(sheet);
  car.length = front - rear;
  car.width = halfWidth * 2;
  car.height = height;
  car.centerZ = (front + rear) * .5f;
  return car;
}

// Builds the right half of a car, and mirrors it. CarDetails.h lists the steps.
static Car BuildCar(const CarShape& shape, const PartStyles& styles) {
  constexpr float maxError = .005f;  // how far simplification may move the car's surfaces, in m

  CarShell shell(shape, styles);
  shell.Build();
  AddGrille(shell);
  AddHeadlamps(shell);
  AddFrontDetails(shell);
  AddTailDetails(shell);
  AddSideDetails(shell);
  AddBonnet(shell);
  AddBoot(shell);
  AddCabin(shell);
  AddRoofParts(shell);
  AddGlassTrim(shell);
  AddInterior(shell);
  AddMirrors(shell);
  AddCargo(shell);
  AddCasemate(shell);
  AddSkirts(shell);
  AddSillTrim(shell);
  AddBumpers(shell);
  AddWing(shell);
  AddExhausts(shell);

  shell.sheet.Simplify(maxError);
  shell.AddLampMarkers();  // before Mirror, since they need the centre of the right lamps alone
  shell.sheet.Mirror();
  WriteOnPlate(shell);  // after Mirror, which would reverse the text
  return shell.Assemble();
}

Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles) {
  return IsTank(id) ? MakeTank(id) : BuildCar(ShapeOf(id, carClass, tier), styles);
}

}  // namespace content
