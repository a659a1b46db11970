// Cars as two meshes: "Cars/Body/<id>" in vehicle space, and "Cars/Wheel/<id>" about its own axle.
#include "content/cars/CarMaker.h"
#include "data/sheets/cars/car.h"
#include "engine/storage/Resources.h"

namespace content {

static Car Make(const std::string& path) {
  const std::string id = path.substr(path.rfind('/') + 1);
  Row<DCar> row = Data_Cars::car().Item(id).Get();
  return MakeCar(id, row ? CarClass(row->carType) : CarClass::None, row ? int(row->tier) : 1);
}

static const ResourceMaker body("Cars/Body/*", [](const std::string& path) {
  Car car = Make(path);
  car.wheels.clear();
  return MakeWholeCar(car, 0, true);
});
static const ResourceMaker wheel("Cars/Wheel/*", [](const std::string& path) {
  Car car = Make(path);
  car.pieces.clear();
  car.wheels.resize(1);
  car.wheels[0].centre = Vector3Zero;
  return MakeWholeCar(car);
});

}  // namespace content
