#include "core/RandomNorv.h"
#include "game/data/cars/CarFilters.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"

// Returns the player's own or loaned car of this model, or null.
static engine::Shared<UserCarData> UserCar(Row<DCar> car) {
  return Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
}

// ---- lists

Rows<DCar> DCar::AllCars() { return Data_Cars::car().As<DCar>(); }

void DCar::FilterCars(const ICarFilter& filter, const List& inList, List& outList, CarFilterOptions options) {
  for (Row<DCar> car : inList)
    if (car && filter.Match(car) && options.Match(car)) outList.push_back(car);
}
void DCar::FilterCars(const ICarFilter& filter, List& outList, CarFilterOptions options) {
  FilterCars(filter, AllCars().List(), outList, options);
}
void DCar::FilterCars(eCarType type, List& outList, CarFilterOptions options) { FilterCars(TypeCarFilter(type), outList, options); }
void DCar::FilterCars(eCarTier tier, List& outList, CarFilterOptions options) { FilterCars(TierCarFilter(tier), outList, options); }

void DCar::GetPlayableCars(List& outList, CarFilterOptions options) { FilterCars(AnyCarFilter(), outList, options); }
void DCar::GetHeroCars(List& outList, CarFilterOptions options) { FilterCars(HeroCarFilter(), outList, options); }
DCar::List DCar::GetAllOwnedCars() {
  List owned;
  FilterCars(OwnedCarFilter(), owned);
  return owned;
}

bool DCar::ShouldShowInShowroom() const {
  return IsPlayable && (!IsSpecialEventUnlocked() || Storage::User().GarageData().IsCarInGarage(id, LoanedCars::Include));
}

int DCar::GetAllCarsCount(CarFilterOptions options) { return GetCarsCount(AnyCarFilter(), options); }
int DCar::GetCarsCount(const ICarFilter& filter, CarFilterOptions options) {
  List matching;
  FilterCars(filter, matching, options);
  return int(matching.size());
}

// ---- at random

// Uses a new seed, since the choice would otherwise follow from the seed of the last race.
Row<DCar> DCar::Choose(const List& cars) {
  return cars.empty() ? nullptr : cars[RandomNorv::RangeWithNewSeed(0, int(cars.size()))];
}

bool DCar::CanRandomSelectCar(Row<DCar> car, RandomCarSelectOptions options) {
  return (car->IsPlayable || options.AllowNonPlayableCars) && (!car->IsHeroUnlocked() || options.AllowHeroCars);
}

Row<DCar> DCar::GetRandomOwnedCar() { return Choose(GetAllOwnedCars()); }
Row<DCar> DCar::GetRandomPlayableCar() { return GetRandomCar(); }
Row<DCar> DCar::GetRandomCar(RandomCarSelectOptions options) {
  return GetRandomCar(options, [](Row<DCar>) { return true; });
}

Row<DCar> DCar::GetRandomCar(RandomCarSelectOptions options, const std::function<bool(Row<DCar>)>& predicate) {
  if (!predicate) throw std::invalid_argument("predicate");
  List candidates;
  for (Row<DCar> car : AllCars())
    if (CanRandomSelectCar(car, options) && predicate(car)) candidates.push_back(car);
  return Choose(candidates);
}

Row<DCar> DCar::GetRandomCar(RandomCarSelectOptions options, int basePi, int piOffset) {
  return GetRandomCar(options, [&](Row<DCar> car) {
    const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
    const int minPI = upgrades->CalculatePI(0);
    const int maxPI = upgrades->CalculatePI(upgrades->maxUpgradeLevel);
    return maxPI >= basePi - piOffset && minPI <= basePi + piOffset;
  });
}

// ---- order

// Returns a negative number if a comes first. The order: the player's cars, the strongest first and those on loan last; then the
// cars that the player's level permits, the weakest first; then the others by the level that they require.
int DCar::SortCars(Row<DCar> a, Row<DCar> b) {
  const auto ownedA = UserCar(a), ownedB = UserCar(b);
  if (!ownedA != !ownedB) return ownedA ? -1 : 1;

  if (ownedA) {  // the player owns both cars
    const bool isLoanedA = ownedA->IsSpecialCar(), isLoanedB = ownedB->IsSpecialCar();
    if (isLoanedA != isLoanedB) return isLoanedB ? -1 : 1;
    return ownedB->CurrentPerformanceIndex() - ownedA->CurrentPerformanceIndex();
  }

  const bool isUnlockedA = a->HasUserLevelUnlockBeenMet(), isUnlockedB = b->HasUserLevelUnlockBeenMet();
  if (isUnlockedA != isUnlockedB) return isUnlockedA ? -1 : 1;
  if (!isUnlockedA && a->userUnlockLevel != b->userUnlockLevel) return a->userUnlockLevel - b->userUnlockLevel;
  return DUpgradeData::GetUpgradeData(a)->CalculatePI(0) - DUpgradeData::GetUpgradeData(b)->CalculatePI(0);
}

// ---- restrictions

static bool NamesCars(const DCar::Restriction& restriction) { return !restriction.cars.empty() && !restriction.cars[0].empty(); }

bool DCar::HasCarRestriction(const Restriction& restriction) {
  return restriction.tier != eCarTier::None || restriction.type != eCarType::None || NamesCars(restriction);
}

bool DCar::ValidateCarRestriction(Row<DCar> car, const Restriction& restriction) {
  const auto& [type, tier, cars] = restriction;
  if (!car) return !HasCarRestriction(restriction);
  if (type != eCarType::None && type != car->carType) return false;
  if (tier != eCarTier::None && tier != car->tier) return false;
  return !NamesCars(restriction) || std::ranges::find(cars, car->id) != cars.end();
}

// ---- not called by the game yet

void DCar::GetOwnedCars(List& outList) { FilterCars(OwnedCarFilter(), outList); }
void DCar::GetCarsOfType(eCarType type, List& outList, CarFilterOptions options) {
  for (Row<DCar> car : AllCars())
    if (car->carType == type && options.Match(car)) outList.push_back(car);
}
void DCar::GetUpgrdeReadyCars(List& outList) {
  for (Row<DCar> car : AllCars())
    if (car->IsPlayable && !car->IsSpecialEventUnlocked() && UpgradeReadyCarFilter().Match(car)) outList.push_back(car);
}
