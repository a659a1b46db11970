#include "game/data/cars/CarFilters.h"
#include "game/data/sheets/cars/car.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/race/modes/DGameMode.h"

bool OwnedCarFilter::Match(Row<DCar> car) const { return Storage::User().GarageData().IsCarInGarage(car, loaned); }

bool UpgradeReadyCarFilter::Match(Row<DCar> car) const {
  const auto owned = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  return owned && owned->CanCarBeUpgraded();
}

bool TypeCarFilter::Match(Row<DCar> car) const {
  switch (CarType) {
    case eCarType::None: return true;
    case eCarType::Hero: return HeroCarFilter().Match(car);
    case eCarType::UpgradeReady: return UpgradeReadyCarFilter().Match(car);
    case eCarType::Owned: return OwnedCarFilter().Match(car);
    default: return car->carType == CarType;
  }
}

SingleCarFilter::SingleCarFilter(const std::string& carId) : CarData(Data_Cars::car().Item(carId)) {}
SingleCarFilter::SingleCarFilter(const engine::Shared<UserCarData>& userCar) : CarData(userCar ? userCar->DCar() : nullptr) {}

MultiCarFilter::MultiCarFilter(const std::vector<Row<DCar>>& cars) {
  for (Row<DCar> car : cars)
    if (car) Cars.push_back(car);
}
MultiCarFilter::MultiCarFilter(const std::vector<std::string>& carIds) {
  for (const std::string& id : carIds)
    if (Row<DCar> car = Data_Cars::car().Item(id)) Cars.push_back(car);
}
MultiCarFilter::MultiCarFilter(const std::vector<engine::Shared<UserCarData>>& userCars) {
  for (const auto& owned : userCars)
    if (Row<DCar> car = owned ? owned->DCar() : nullptr) Cars.push_back(car);
}

bool CompoundAllCarFilter::Match(Row<DCar> car) const {
  return std::ranges::all_of(Filters, [&](const CarFilter& filter) { return filter->Match(car); });
}
bool CompoundAnyCarFilter::Match(Row<DCar> car) const {
  return std::ranges::any_of(Filters, [&](const CarFilter& filter) { return filter->Match(car); });
}

bool CarFilterOptions::Match(Row<DCar> car) const {
  return car && (IncludeUnplayableCars || car->IsPlayable) &&
      (IncludeSpecialEventCars || !car->IsSpecialEventUnlocked() || OwnedCarFilter().Match(car));
}

// ---- restrictions of races, game modes, missions and events

// Only the first restriction that is set applies.
CarFilter CarFilters::Create(const std::string& carId, eCarType type, eCarTier tier) {
  if (!carId.empty()) return std::make_shared<SingleCarFilter>(carId);
  if (type != eCarType::None) return std::make_shared<TypeCarFilter>(type);
  if (tier != eCarTier::None) return std::make_shared<TierCarFilter>(tier);
  return AnyCarFilter::Default();
}

CarFilter CarFilters::Create(Row<DRace> race) {
  if (!race) return AnyCarFilter::Default();
  if (race->gameMode && race->gameMode->HasCarRestriction()) return Create(race->gameMode);
  return Create(race->restrictedCar, race->restrictedCarType, race->restrictedCarTier);
}
CarFilter CarFilters::Create(Row<DGameMode> mode) {
  return mode ? Create(mode->restrictedCar, mode->restrictedCarType, mode->restrictedCarTier) : AnyCarFilter::Default();
}
CarFilter CarFilters::Create(const MissionData* mission) {
  return mission ? Create(mission->RestrictedCarID(), mission->RestrictedCarType(), mission->RestrictedCarTier())
                 : AnyCarFilter::Default();
}
CarFilter CarFilters::Create(const LiveEventInfo* event) {
  return event ? Create(event->CarRestrictionCurrent()) : AnyCarFilter::Default();
}
CarFilter CarFilters::Create(const CarRestriction& restriction) {
  if (!restriction.HasAnyRestrictions()) return AnyCarFilter::Default();
  std::vector<CarFilter> filters;
  for (eCarType type : restriction.carTypes)
    if (type != eCarType::None)
      filters.push_back(std::make_shared<TypeCarFilter>(type));  // None: an unknown type, so it has no cars
  for (eRarity rarity : restriction.carRarities) filters.push_back(std::make_shared<RarityCarFilter>(rarity));
  for (const std::string& id : restriction.carIds) filters.push_back(std::make_shared<SingleCarFilter>(id));
  return std::make_shared<CompoundAnyCarFilter>(filters);
}
