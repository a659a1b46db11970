#include "content/cars/PartSlots.h"
#include <map>
#include "content/cars/PartLooks.h"
#include "content/cars/VehicleShapes.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"

using Type = DPart::ePartType;

namespace content {

static Type SlotOf(CarPart part) {
  switch (part) {
    case CarPart::Front: return Type::Front;
    case CarPart::Side: return Type::Side;
    case CarPart::Rear: return Type::Rear;
    case CarPart::Hood: return Type::Hood;
    case CarPart::Wing: return Type::Wing;
    default: return Type::Car;
  }
}

Type SlotOn(Row<DCar> car, CarPart part) {
  const Type slot = SlotOf(part);
  if (slot == Type::Car || !car) return slot;
  return DPart::GetPartCountForCar(car, slot) ? slot : Type::Car;
}

static std::string WithoutPaint(const std::string& part) { return part.substr(0, part.find('#')); }

Row<DCar> CarOfWing(const std::string& wing) {
  Row<DCar> best;
  for (Row<DCar> car : DCar::AllCars())
    if (wing.find(car->id) != wing.npos && (!best || car->id.size() > best->id.size())) best = car;
  return best;
}

// Returns a car's parts of one kind without their paints, in the order of their sheet. No car: universal wings.
static std::vector<EarnedPart> EarnedParts(Row<DCar> car, Type slot) {
  std::vector<EarnedPart> parts;
  const std::string carId = car ? car->id : "";
  for (const Row<DPart> part : DPart::GetParts(slot)) {
    const std::string id = WithoutPaint(part->id);
    const bool isOriginal = part->IsNonePart || id.ends_with("_stock");
    const bool isListed = std::ranges::find(parts, id, &EarnedPart::id) != parts.end();  // in another paint
    if (isOriginal || isListed) continue;
    const Row<DCar> owner = slot == Type::Wing ? CarOfWing(id) : part->car;
    if (owner != car) continue;
    const std::string name = id.substr(id.find(carId) + carId.size());
    parts.push_back({id, name, part->levelUnlocked});
  }
  return parts;
}

static CarPart PieceOf(Type slot) {
  for (const CarPart part : {CarPart::Front, CarPart::Side, CarPart::Rear, CarPart::Hood, CarPart::Wing})
    if (SlotOf(part) == slot) return part;
  return CarPart::Body;
}

int LookOfPart(Row<DCar> car, Type slot, const std::string& part) {
  using LooksByPart = std::map<std::string, int>;
  static Static<std::map<std::pair<DCar*, Type>, LooksByPart>> looksOfCars;
  const auto [entry, isNew] = looksOfCars.try_emplace({car.Get(), slot});
  if (isNew) {
    const std::vector<EarnedPart> parts = EarnedParts(car, slot);
    const std::vector<int> looks = car ? ChooseLooks(OriginalShape(car), PieceOf(slot), parts) : UniversalWingLooks(parts.size());
    for (size_t i = 0; i < parts.size(); ++i) entry->second[parts[i].id] = looks[i];
  }
  const auto found = entry->second.find(WithoutPaint(part));
  return found == entry->second.end() ? PartStyles::original : found->second;
}

}  // namespace content
