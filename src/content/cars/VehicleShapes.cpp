#include "content/cars/VehicleShapes.h"
#include <list>
#include "engine/core/Frame.h"
#include "engine/core/Split.h"
#include "engine/core/Static.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"

using engine::Clock, engine::EveryFrame;
using Type = DPart::ePartType;

namespace content {

// ---- what determines a shape

// CarClass has the same values as eCarType, but car makers don't depend on the game.
static_assert(int(CarClass::Classic) == int(eCarType::Classic) && int(CarClass::Hyper) == int(eCarType::Hyper));
static CarClass ClassOf(Row<DCar> car) { return car ? CarClass(car->carType) : CarClass::None; }
static int TierOf(Row<DCar> car) { return car ? int(car->tier) : 1; }

CarShape OriginalShape(Row<DCar> car) { return ShapeOf(car->id, ClassOf(car), TierOf(car)); }

// Everything that determines a shape. The shape's path contains all of it, since shapes can be made on worker threads, which must
// not read data sheets: "Vehicle/Shape/ID/CLASS/TIER/SLOT/LOOK", such as "Vehicle/Shape/civic/2/1/3/4"
struct ShapeKey {
  static constexpr Type noSlot = Type::Car;

  std::string id;
  CarClass carClass;
  int tier;
  Type slot = noSlot;               // slot of the only part that isn't the original one
  int look = PartStyles::original;  // of this part

  static ShapeKey FromPath(const std::string& path);
  std::string ToPath() const;
  PartStyles Styles() const;
};

ShapeKey ShapeKey::FromPath(const std::string& path) {
  const std::vector<std::string> parts = engine::Split(path, '/');
  const auto numberAt = [&](size_t i) { return std::stoi(parts.at(i)); };
  return {
      .id = parts.at(2), .carClass = CarClass(numberAt(3)), .tier = numberAt(4), .slot = Type(numberAt(5)), .look = numberAt(6)};
}

std::string ShapeKey::ToPath() const {
  std::string path = "Vehicle/Shape/" + id;
  for (int number : {int(carClass), tier, int(slot), look}) path += "/" + std::to_string(number);
  return path;
}

PartStyles ShapeKey::Styles() const {
  switch (slot) {
    case Type::Front: return {.front = look};
    case Type::Side: return {.side = look};
    case Type::Rear: return {.rear = look};
    case Type::Hood: return {.hood = look};
    case Type::Wing: return {.wing = look};
    default: return {};
  }
}

// Returns the key of the car with its original parts.
static ShapeKey KeyOf(const std::string& id) {
  const Row<DCar> car = Data_Cars::car().Item(id).Get();
  return {.id = id, .carClass = ClassOf(car), .tier = TierOf(car)};
}

std::string ShapePath(const std::string& id) { return KeyOf(id).ToPath(); }

std::string ShapePath(const std::string& id, Type slot, int look) {
  ShapeKey key = KeyOf(id);
  if (look != PartStyles::original) {  // all original parts share one shape
    key.slot = slot;
    key.look = look;
  }
  return key.ToPath();
}

// ---- making and caching shapes

static const ResourceMaker shapes(
    "Vehicle/Shape/*",
    [](const std::string& path) {
      const ShapeKey key = ShapeKey::FromPath(path);
      Owned<BuiltCar> shape(new BuiltCar);
      shape->car = MakeCar(key.id, key.carClass, key.tier, key.Styles());
      return shape;
    },
    ResourceSource::OnAnyThread);

// Finished models no longer need their shapes, so only the last few are cached, and only for a short time.
struct RecentShapes {
  std::list<Ref<BuiltCar>> shapes;
  int64_t lastUse = 0;  // frame
};
static Static<RecentShapes> recent;

const Car& ShapeAt(const std::string& path) {
  const Ref<BuiltCar> shape = Resources::Load<BuiltCar>(path);
  recent.shapes.remove(shape);
  recent.shapes.push_front(shape);
  constexpr size_t maxShapes = 12;
  if (recent.shapes.size() > maxShapes) {
    Resources::Unload(recent.shapes.back());
    recent.shapes.pop_back();
  }
  recent.lastUse = Clock::frame;
  return shape->car;
}

// Empties the cache when no shape has been used for a while.
static const EveryFrame dropShapes([] {
  constexpr int64_t cacheTime = 300;  // frames
  if (recent.shapes.empty() || Clock::frame < recent.lastUse + cacheTime) return;
  recent.shapes.clear();
  Resources::UnloadFolder("Vehicle/Shape");
});

}  // namespace content
