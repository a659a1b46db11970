#include "content/cars/PartSlots.h"
#include <map>
#include "content/cars/PartLooks.h"
#include "content/cars/VehicleShapes.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"

using Slot = DPart::ePartType;

namespace content {

// The parts that players can replace, with their slots.
static constexpr std::pair<CarPart, Slot> replaceableParts[] = {
    {CarPart::Front, Slot::Front},
    {CarPart::Side, Slot::Side},
    {CarPart::Rear, Slot::Rear},
    {CarPart::Hood, Slot::Hood},
    {CarPart::Wing, Slot::Wing},
};

static CarPart PartInSlot(Slot slot) {
  for (const auto& [part, itsSlot] : replaceableParts)
    if (itsSlot == slot) return part;
  return CarPart::Body;
}

Slot ReplaceableSlot(Row<DCar> car, CarPart part) {
  for (const auto& [replaceable, slot] : replaceableParts) {
    if (replaceable != part) continue;
    const bool hasChoice = !car || DPart::GetPartCountForCar(car, slot) > 0;
    return hasChoice ? slot : Slot::Car;
  }
  return Slot::Car;
}

// ---- the parts in the data sheets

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

// Returns a car's parts of one kind without their paints, in the order of their sheet. car: none for universal wings
static std::vector<EarnedPart> EarnedParts(Row<DCar> car, Slot slot) {
  std::vector<EarnedPart> parts;
  for (const Row<DPart> part : DPart::GetParts(slot)) {
    const std::string model = WithoutPaint(part->id);
    const Row<DCar> owner = slot == Slot::Wing ? CarOfWing(model) : part->car;
    const bool isOriginal = part->IsNonePart || model.ends_with("_stock");
    const bool isListedInOtherPaint = std::ranges::find(parts, model, &EarnedPart::id) != parts.end();
    if (owner != car || isOriginal || isListedInOtherPaint) continue;
    const std::string name = NameWithoutCar(model, car ? car->id : "");
    parts.push_back({model, name, part->levelUnlocked});
  }
  return parts;
}

using LooksByPart = std::map<std::string, int>;  // by the part's id without its paint

// Chooses the looks of all parts in a slot at once, so that no two of them look alike.
static LooksByPart ChooseLooksForSlot(Row<DCar> car, Slot slot) {
  const std::vector<EarnedPart> parts = EarnedParts(car, slot);
  const std::vector<int> chosen = car ? ChooseLooks(OriginalShape(car), PartInSlot(slot), parts) : UniversalWingLooks(parts.size());
  LooksByPart looks;
  for (size_t i = 0; i < parts.size(); ++i) looks[parts[i].id] = chosen[i];
  return looks;
}

int LookOfPart(Row<DCar> car, Slot slot, const std::string& part) {
  static Static<std::map<std::pair<DCar*, Slot>, LooksByPart>> looksInSlots;
  const auto [entry, isNew] = looksInSlots.try_emplace({car.Get(), slot});
  LooksByPart& looks = entry->second;
  if (isNew) looks = ChooseLooksForSlot(car, slot);
  const auto found = looks.find(WithoutPaint(part));
  return found == looks.end() ? PartStyles::original : found->second;
}

}  // namespace content
