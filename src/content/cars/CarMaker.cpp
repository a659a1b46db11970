#include "content/cars/CarMaker.h"
#include <algorithm>
#include "content/cars/CarDetails.h"
#include "content/cars/Tanks.h"

namespace content {

Car CarFromSheet(const SheetMetal& sheet) {
  Car car;
  car.pieces = MakePieces(sheet);
  float height = 0, front = -Infinity, rear = Infinity;
  float halfWidth = 0;  // of the right half, which the left one mirrors
  for (const Triangle& triangle : sheet.triangles)
    for (const Vertex& vertex : triangle.corners) {
      height = std::max(height, vertex.position.y);
      halfWidth = std::max(halfWidth, vertex.position.x);
      front = std::max(front, vertex.position.z);
      rear = std::min(rear, vertex.position.z);
    }
  car.centerZ = (front + rear) * .5f;
  car.length = front - rear;
  car.width = halfWidth * 2;
  car.height = height;
  return car;
}

static Car BuildCar(const CarShape& shape, const PartStyles& styles) {
  constexpr float maxError = .005f;  // how far simplification may move the car's surfaces, in m

  CarShell shell(shape, styles);
  shell.Build();
  AddFrontDetails(shell);
  AddTailDetails(shell);
  AddSideDetails(shell);
  AddLids(shell);
  AddCabin(shell);
  AddInterior(shell);
  AddMirrors(shell);
  AddCargo(shell);
  AddCasemate(shell);  // the armoured body of war rigs
  AddSkirtsAndBumpers(shell);
  AddWing(shell);
  AddExhausts(shell);

  shell.sheet.Simplify(maxError);
  shell.AddLampMarkers();  // has to run before Mirror: it adds the left lamps' markers, too
  shell.sheet.Mirror();
  WriteOnPlate(shell);  // comes after Mirror, which would make the text unreadable
  return shell.Assemble();
}

Car MakeCar(const std::string& id, CarClass carClass, int tier, const PartStyles& styles) {
  return IsTank(id) ? MakeTank(id) : BuildCar(ShapeOf(id, carClass, tier), styles);
}

}  // namespace content
