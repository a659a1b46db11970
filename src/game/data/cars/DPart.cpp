#include "game/data/cars/DPart.h"
#include "core/RandomNorv.h"
#include "engine/core/Text.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/hood.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/rear.h"
#include "game/data/sheets/cars/rim.h"
#include "game/data/sheets/cars/side.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/cars/wing.h"
#include "game/data/sheets/upgrades/UpgradeData.h"
#include "toolkit/assets/Assets.h"

using Type = DPart::ePartType;

// The types of parts that players choose. The tyres belong to the car.
static constexpr Type chosenTypes[] = {
    Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing, Type::Rim, Type::Paint, Type::Decal};

void DPart::Init() {
  rewardType = eRewardType::CustomisationPart;
  IsNonePart = engine::EqualIgnoringCase(id, "none");
}

std::string DPart::GetIcon(IconType) const { return Assets::carPartMissingSprite; }  // the same for all parts

int DPart::UnlockLevel() const {
  const int highestLevel = Data_Upgrades::UpgradeData().Item(0)->maxUpgradeLevel;  // the same for all cars
  return std::min(levelUnlocked, highestLevel);
}

// ---- whether a part fits a car

bool DPart::IsPartValidForCar(Row<DCar> car, Row<DPart> part) {
  if (!car || !part || part->partType == Type::Car) return false;
  return part->car ? part->car == car : part->IsAllowedForCar(car);
}

bool DPart::IsAllowedForCar(Row<DCar> car) const {
  const auto contains = [&](const auto& list) { return std::ranges::find(list, car) != list.end(); };
  return filterWhite.empty() ? !contains(filterBlack) : contains(filterWhite);
}

// ---- all parts

Rows<DPart> DPart::GetParts(ePartType type) {
  static const std::vector<DData*> noParts;  // static, since the result refers to it
  switch (type) {
    case Type::Car: return Data_Cars::car().As<DPart>();
    case Type::Tyre: return Data_Cars::tyre().As<DPart>();
    case Type::Front: return Data_Cars::front().As<DPart>();
    case Type::Hood: return Data_Cars::hood().As<DPart>();
    case Type::Side: return Data_Cars::side().As<DPart>();
    case Type::Rear: return Data_Cars::rear().As<DPart>();
    case Type::Wing: return Data_Cars::wing().As<DPart>();
    case Type::Rim: return Data_Cars::rim().As<DPart>();
    case Type::Paint: return Data_Cars::paint().As<DPart>();
    case Type::Decal: return Data_Cars::decal().As<DPart>();
    default: return noParts;
  }
}

Row<DPart> DPart::GetPart(ePartType type, const std::string& partId) {
  for (Row<DPart> part : GetParts(type))
    if (part->id == partId) return part;
  return nullptr;
}

Row<DPart> DPart::FindPart(const std::string& partId, bool includeCars) {
  for (Type type : chosenTypes)
    if (Row<DPart> part = GetPart(type, partId)) return part;
  return includeCars ? GetPart(Type::Car, partId) : nullptr;
}

Row<DPart> DPart::GetNonePart(ePartType partType) {
  if (partType == Type::Wing) return Data_Cars::wing().none();
  if (partType == Type::Decal) return Data_Cars::decal().noned();  // not "none", which is the id of the empty wing
  return nullptr;
}

// ---- the parts that fit a car

std::vector<Row<DPart>> DPart::GetPartsForCar(Row<DCar> car, ePartType partType) {
  std::vector<Row<DPart>> fitting;
  for (Row<DPart> part : GetParts(partType))
    if (IsPartValidForCar(car, part)) fitting.push_back(part);
  return fitting;
}

std::vector<Row<DPart>> DPart::GetPartsForCar(Row<DCar> car) {
  std::vector<Row<DPart>> fitting;
  for (Type type : chosenTypes) {
    const auto parts = GetPartsForCar(car, type);
    fitting.insert(fitting.end(), parts.begin(), parts.end());
  }
  return fitting;
}

Row<DPart> DPart::GetFirstPartForCar(Row<DCar> car, ePartType partType) {
  for (Row<DPart> part : GetParts(partType))
    if (IsPartValidForCar(car, part)) return part;
  return nullptr;
}

// ---- types

std::string DPart::GetNameOfPartType(ePartType partType) {
  return Data_Cars::PartTypes().Item(int(partType))->Name();  // the sheet has a row for each type, in their order
}

std::string DPart::GetIconOfPartType(ePartType partType) {
  if (std::ranges::find(chosenTypes, partType) == std::end(chosenTypes)) throw std::out_of_range("partType");
  return "icon/part-" + engine::ToLower(engine::EnumNames<Type>::Of(partType));
}

bool DPart::IsOptionalPartType(ePartType type) {
  const bool belongsToCar = type == Type::Tyre;  // looks don't have to list the tyres
  return belongsToCar || type == Type::Wing || type == Type::Decal;
}

// ---- not called by the game yet

Row<DPart> DPart::GetRandomPartForCar(Row<DCar> car, ePartType partType) {
  const auto parts = GetPartsForCar(car, partType);
  return parts.empty() ? nullptr : parts[RandomNorv::RangeWithNewSeed(0, int(parts.size()))];
}
