#include "content/cars/VehicleShapes.h"
#include <list>
#include "core/extensions/TextExtensions.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"

using engine::Clock, engine::EveryFrame;
using Type = DPart::ePartType;

namespace content {

static CarClass ClassOf(Row<DCar> car) { return car ? CarClass(car->carType) : CarClass::None; }
static int TierOf(Row<DCar> car) { return car ? int(car->tier) : 1; }

CarShape OriginalShape(Row<DCar> car) { return ShapeOf(car->id, ClassOf(car), TierOf(car)); }

// Vehicle/Shape/ID/CLASS/TIER/SLOT/LOOK: the path holds all parameters, since shapes can be made on worker threads.
std::string ShapePath(const std::string& id, Type slot, int look) {
  const Row<DCar> row = Data_Cars::car().Item(id).Get();
  std::string path = "Vehicle/Shape/" + id;
  for (int number : {int(ClassOf(row)), TierOf(row), int(look == PartStyles::original ? Type::Car : slot), look})
    path += "/" + std::to_string(number);
  return path;
}

static PartStyles StylesWith(Type slot, int look) {
  switch (slot) {
    case Type::Front: return {.front = look};
    case Type::Side: return {.side = look};
    case Type::Rear: return {.rear = look};
    case Type::Hood: return {.hood = look};
    case Type::Wing: return {.wing = look};
    default: return {};
  }
}

static const ResourceMaker shapes(
    "Vehicle/Shape/*",
    [](const std::string& path) {
      const std::vector<std::string> parts = Norv::Extensions::Split(path, '/');
      const std::string& id = parts.at(2);
      const CarClass carClass = CarClass(std::stoi(parts.at(3)));
      const int tier = std::stoi(parts.at(4));
      const Type slot = Type(std::stoi(parts.at(5)));
      const int look = std::stoi(parts.at(6));
      Owned<BuiltCar> shape(new BuiltCar);
      shape->car = MakeCar(id, carClass, tier, StylesWith(slot, look));
      return shape;
    },
    ResourceSource::OnAnyThread);

// Finished models no longer need their shapes, so only the last few are cached, and only for a short time.
static Static<std::list<Ref<BuiltCar>>> recentShapes;
static int64_t lastShapeFrame = 0;

const Car& ShapeAt(const std::string& path) {
  const Ref<BuiltCar> shape = Resources::Load<BuiltCar>(path);
  recentShapes.remove(shape);
  recentShapes.push_front(shape);
  constexpr size_t maxShapes = 12;
  if (recentShapes.size() > maxShapes) {
    Resources::Unload(recentShapes.back());
    recentShapes.pop_back();
  }
  lastShapeFrame = Clock::frame;
  return shape->car;
}

static const EveryFrame dropShapes([] {
  constexpr int64_t cacheTime = 300;  // frames
  if (recentShapes.empty() || Clock::frame < lastShapeFrame + cacheTime) return;
  recentShapes.clear();
  Resources::UnloadFolder("Vehicle/Shape");
});

}  // namespace content
