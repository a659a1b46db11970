// Makes the models of a car's parts from their paths: front, side, rear, hood and body, and wings.
#include "content/PathParts.h"
#include "content/cars/ModelPieces.h"
#include "content/cars/PartBuilder.h"
#include "content/cars/PartSlots.h"
#include "content/cars/VehicleShapes.h"
#include "engine/core/Text.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/car.h"

using Slot = DPart::ePartType;

namespace content {

// ---- front, side, rear, hood and body

// "Vehicle/Model/CAR/model_PART"; for the car's body, PART is the car.
struct PartPath {
  std::string car, part;
};

static PartPath ReadPartPath(const std::string& path) {
  const std::string folder = path.substr(0, path.rfind('/'));
  return {BaseName(folder), WithoutPrefix(BaseName(path), modelPrefix)};
}

static Slot SlotOfPart(const std::string& part) {  // the car's body has no slot in its name
  for (auto [slot, word] :
      {std::pair(Slot::Front, "_front_"), {Slot::Hood, "_hood_"}, {Slot::Side, "_side_"}, {Slot::Rear, "_rear_"}})
    if (HasWord(part, word)) return slot;
  return Slot::Car;
}

// Returns the path of the shape from which a part's model is made. The shape is loaded first, as the model's dependency.
static std::string ShapePathOfPart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  const Slot slot = SlotOfPart(part);
  return ShapePath(id, slot, LookOfPart(Data_Cars::car().Item(id).Get(), slot, part));
}

static Owned<SceneObject> MakePart(const std::string& path) {
  const auto [id, part] = ReadPartPath(path);
  const Row<DCar> row = Data_Cars::car().Item(id).Get();
  if (!row) throw std::invalid_argument("unknown car: " + id);
  const bool isBody = part == id;
  const Slot slot = SlotOfPart(part);
  if (!isBody && slot == Slot::Car) throw std::invalid_argument("unknown car part: " + part);

  const Car& car = ShapeAt(ShapePathOfPart(path));
  Owned<SceneObject> model = SceneObject::CreateTemplate(BaseName(path));
  PartBuilder builder(*model, car, row, slot, OffsetToAxle(car));
  if (isBody) builder.BuildBody();
  else builder.BuildPart();
  return model;
}

static const ResourceMaker parts("Vehicle/Model/*", &MakePart, ResourceMaker::From<BuiltCar>(&ShapePathOfPart));

// ---- wings: for one car, or for any

static constexpr const char* carOfUniversalWings = "supra";  // car for which the wings that fit any car are modelled

static std::string ShapePathOfWing(const std::string& path) {
  const std::string wing = WithoutPrefix(BaseName(path), modelPrefix);
  const Row<DCar> owner = CarOfWing(wing);
  return ShapePath(owner ? owner->id : carOfUniversalWings, Slot::Wing, LookOfPart(owner, Slot::Wing, wing));
}

static Owned<SceneObject> MakeWing(const std::string& path) {
  const std::string name = BaseName(path);
  const Row<DCar> owner = CarOfWing(WithoutPrefix(name, modelPrefix));
  const Car& car = ShapeAt(ShapePathOfWing(path));
  Owned<SceneObject> model = SceneObject::CreateTemplate(name);
  PartBuilder(*model, car, owner, Slot::Wing, owner ? OffsetToAxle(car) : OffsetToWingFoot(car)).BuildWing();
  return model;
}

static const ResourceMaker wings("Vehicle/Model/Wings/*", &MakeWing, ResourceMaker::From<BuiltCar>(&ShapePathOfWing));

}  // namespace content
