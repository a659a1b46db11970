#include "content/cars/PartSlots.h"
#include <map>
#include "content/cars/PartLooks.h"
#include "content/cars/VehicleShapes.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"

using Type = DPart::ePartType;

namespace content {

// The parts that players can replace, with their slots.
static constexpr std::pair<CarPart, Type> slots[] = {
    {CarPart::Front, Type::Front},
    {CarPart::Side, Type::Side},
    {CarPart::Rear, Type::Rear},
    {CarPart::Hood, Type::Hood},
    {CarPart::Wing, Type::Wing},
};

// Returns the slot of a part, or Type::Car, which stands for the whole car, if players can't replace the part.
static Type SlotOf(CarPart part) {
  const auto found = std::ranges::find(slots, part, &std::pair<CarPart, Type>::first);
  return found == std::end(slots) ? Type::Car : found->second;
}

static CarPart PartOf(Type slot) {
  const auto found = std::ranges::find(slots, slot, &std::pair<CarPart, Type>::second);
  return found == std::end(slots) ? CarPart::Body : found->first;
}

Type ReplaceableSlot(Row<DCar> car, CarPart part) {
  const Type slot = SlotOf(part);
  if (slot == Type::Car || !car) return slot;
  const bool hasSelectableParts = DPart::GetPartCountForCar(car, slot) > 0;
  return hasSelectableParts ? slot : Type::Car;
}

// Removes the paint from a part's id: "civic_hood_aero#paint_pattern_carbon" gives "civic_hood_aero"
static std::string WithoutPaint(const std::string& part) { return part.substr(0, part.find('#')); }

Row<DCar> CarOfWing(const std::string& wing) {
  Row<DCar> longestMatch;  // the wing of a "civicR" also contains "civic"
  for (Row<DCar> car : DCar::AllCars()) {
    const bool matches = wing.find(car->id) != wing.npos;
    if (matches && (!longestMatch || car->id.size() > longestMatch->id.size())) longestMatch = car;
  }
  return longestMatch;
}

// Returns what follows the car's id in the id of a part: "_hood_aero" for "civic_hood_aero".
static std::string NameWithoutCar(const std::string& part, const std::string& car) {
  const size_t position = part.find(car);
  return position == part.npos ? part : part.substr(position + car.size());
}

// Returns a car's parts of one kind without their paints, in the order of their sheet. car: empty for universal wings
static std::vector<EarnedPart> EarnedParts(Row<DCar> car, Type slot) {
  std::vector<EarnedPart> parts;
  for (const Row<DPart> part : DPart::GetParts(slot)) {
    const std::string model = WithoutPaint(part->id);
    const Row<DCar> owner = slot == Type::Wing ? CarOfWing(model) : part->car;
    const bool isOriginal = part->IsNonePart || model.ends_with("_stock");
    const bool isListedInOtherPaint = std::ranges::find(parts, model, &EarnedPart::id) != parts.end();
    if (owner != car || isOriginal || isListedInOtherPaint) continue;
    const std::string name = NameWithoutCar(model, car ? car->id : "");
    parts.push_back({model, name, part->levelUnlocked});
  }
  return parts;
}

int LookOfPart(Row<DCar> car, Type slot, const std::string& part) {
  using LooksByPart = std::map<std::string, int>;
  static Static<std::map<std::pair<DCar*, Type>, LooksByPart>> looksOfCars;
  const auto [entry, isNew] = looksOfCars.try_emplace({car.Get(), slot});
  LooksByPart& looks = entry->second;
  if (isNew) {  // chooses the looks of all parts at once, so that no two of them look alike
    const std::vector<EarnedPart> parts = EarnedParts(car, slot);
    const std::vector<int> chosen = car ? ChooseLooks(OriginalShape(car), PartOf(slot), parts) : UniversalWingLooks(parts.size());
    for (size_t i = 0; i < parts.size(); ++i) looks[parts[i].id] = chosen[i];
  }
  const auto found = looks.find(WithoutPaint(part));
  return found == looks.end() ? PartStyles::original : found->second;
}

}  // namespace content
