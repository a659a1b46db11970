#include "game/race/modes/DGameMode.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"

using engine::Shared, KovraEngine::CarUpgradeData, KovraEngine::Vehicles::VehicleDescriptor;

void DGameMode::Init() {
  DCopy::Init();
  if (GameMode() != eGameMode::None)
    for (Row<DRace> race : races) race->gameMode = this;
  if (maxLevel < 1) maxLevel = std::numeric_limits<int>::max();
}

void DGameMode::ClearCurrentRaceData(Row<DRace> race) {
  carSelectedCallback = nullptr;
  selectedCar = nullptr;
  carSelectionRace = nullptr;
  if (race) {
    race->raceSeed = -1;
    race->raceOpponents.clear();
  }
}

int DGameMode::GetOpponentCount(Row<DRace> race) { return int(race->raceOpponents.size()); }

// ---- access restrictions

bool DGameMode::IsLevelHighEnough() const { return Storage::User().UserLevel() >= userLevelRequired; }
bool DGameMode::IsLevelTooHigh() const { return Storage::User().UserLevel() >= maxLevel; }

// Returns the restriction of the event that runs in this mode. If none runs, returns that of the data sheet.
template <class T, class Getter> static T RestrictionOf(DGameMode* mode, Getter ofEvent, const T& ofSheet) {
  const auto event = Storage::User().ProgressData().GetEventInfo<LiveEventInfo>(mode);
  return event ? std::invoke(ofEvent, *event) : ofSheet;
}
std::string DGameMode::RestrictedCar() { return RestrictionOf(this, &LiveEventInfo::RestrictedCarID, restrictedCar); }
eCarType DGameMode::RestrictedCarType() { return RestrictionOf(this, &LiveEventInfo::RestrictedCarType, restrictedCarType); }
eCarTier DGameMode::RestrictedCarTier() { return RestrictionOf(this, &LiveEventInfo::RestrictedCarTier, restrictedCarTier); }
eRarity DGameMode::RestrictedCarRarity() { return RestrictionOf(this, &LiveEventInfo::RestrictedCarRarity, restrictedCarRarity); }

bool DGameMode::IsRaceLockedByPI(Row<DRace> race) { return race->HasPIRequirement() && GetPlayerCarPI(race) < race->requiredPI; }

// ---- the player's car

// A car that the race lends has no record in the garage: its look and its level are stored in the race.
static Row<DCar> LentCar(Row<DRace> race) {
  if (!race) return nullptr;
  const Row<DPart> part = VehicleDescriptor::FindPart(race->carOverride, DPart::ePartType::Car);
  return dynamic_cast<DCar*>(part.Get());
}
static int LentLevel(Row<DRace> race) { return race ? race->carOverrideUpgrade : 0; }

std::string DGameMode::GetPlayerCarGUID(Row<DRace> race) { return UsesSelectedCar(race) ? selectedCar->GUID() : OverrideCar; }
VehicleDescriptor DGameMode::GetPlayerCar(Row<DRace> race) {
  if (UsesSelectedCar(race)) return selectedCar->CarCustomiseData();
  return VehicleDescriptor(race ? race->carOverride : "");
}
Row<DCar> DGameMode::GetPlayerCarDCar(Row<DRace> race) { return UsesSelectedCar(race) ? selectedCar->DCar() : LentCar(race); }
Shared<UserCarData> DGameMode::GetPlayerCarData(Row<DRace> race) { return UsesSelectedCar(race) ? selectedCar : nullptr; }
Shared<CarUpgradeData> DGameMode::GetPlayerCarUpgradeData(Row<DRace> race) {
  return engine::MakeShared<CarUpgradeData>(
      UsesSelectedCar(race) ? selectedCar->GetUpgradeDataForRaces() : CarUpgradeData::ForLevel(LentCar(race), LentLevel(race)));
}
int DGameMode::GetPlayerCarPI(Row<DRace> race) {
  return UsesSelectedCar(race) ? selectedCar->CurrentPerformanceIndex()
                               : DUpgradeData::GetUpgradeData(LentCar(race))->CalculatePI(LentLevel(race));
}

// ---- not called by the game yet

int DGameMode::GetSelectedCarPI(Row<DRace> race) const {
  return UsesSelectedCar(race) ? selectedCar->CurrentPerformanceIndex() : 0;
}

// Returns true if the player owns a car that this mode allows. Ignores an event's restrictions of tier and rarity.
bool DGameMode::IsRequiredCarOwned() {
  UserGarageData& garage = Storage::User().GarageData();
  if (RestrictedCarType() != eCarType::None) return garage.IsCarInGarage(RestrictedCarType(), LoanedCars::Exclude);
  if (restrictedCarTier != eCarTier::None) return garage.IsCarInGarage(restrictedCarTier, LoanedCars::Exclude);
  if (restrictedCarRarity != eRarity::None) return garage.HasAnyCarsOfRarity(restrictedCarRarity, LoanedCars::Exclude);
  return RestrictedCar().empty() || garage.IsCarInGarage(RestrictedCar(), LoanedCars::Exclude);
}

bool DGameMode::IsRequiredCarCurrent() {
  const Row<DCar> car = selectedCar ? selectedCar->DCar() : nullptr;
  return (RestrictedCarType() == eCarType::None || (car && car->carType == RestrictedCarType())) &&
      (RestrictedCarRarity() == eRarity::None || (car && car->rarity == RestrictedCarRarity())) &&
      (RestrictedCar().empty() || (car && car->id == RestrictedCar()));
}
