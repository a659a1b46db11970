/*
 * Decides which player levels and cars a mode admits, and which car the player drives. Questions
 * about the car go through UsesSelectedCar: the answer comes from the garage record in
 * selectedCar, or else from the car id and upgrade level stored in the race. The restriction
 * getters prefer the live event that runs in the mode and fall back on the columns of the data
 * sheet. Init has to run before the level checks, because it replaces an unset maxLevel.
 */
#include "game/race/modes/DGameMode.h"
#include "game/data/cars/CarUpgradeData.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"

using engine::Shared, KovraEngine::CarUpgradeData, KovraEngine::Vehicles::VehicleDescriptor;

void DGameMode::Init() {
  DCopy::Init();
  // Lets each race find its mode later, as CountRaceForMissions does to recognise Versus. A mode
  // of type None leaves its races untouched.
  if (GameMode() != eGameMode::None)
    for (Row<DRace> race : races) race->gameMode = this;
  // Without this, a maxLevel of 0 would close the mode to players of any level from 0 up, since
  // IsLevelTooHigh compares with >=.
  if (maxLevel < 1) maxLevel = std::numeric_limits<int>::max();
}

// Drops the selected car, so that GetPlayerCar and its siblings no longer answer with it. The race
// may be null; then only the mode's own fields are reset.
void DGameMode::ClearCurrentRaceData(Row<DRace> race) {
  carSelectedCallback = nullptr;
  selectedCar = nullptr;
  carSelectionRace = nullptr;
  if (race) {
    race->raceSeed = -1;
    race->raceOpponents.clear();
  }
}

// ---- access restrictions

bool DGameMode::IsLevelHighEnough() const { return Storage::User().UserLevel() >= userLevelRequired; }
// The limit itself is already too high: with a maxLevel of 10, level 9 is admitted and level 10 is
// not.
bool DGameMode::IsLevelTooHigh() const { return Storage::User().UserLevel() >= maxLevel; }

// If there is an event, its value replaces the column of the data sheet entirely, even where the
// event itself restricts nothing.
static Shared<LiveEventInfo> EventInMode(DGameMode* mode) { return Progress().GetEventInfo<LiveEventInfo>(mode); }

std::string DGameMode::RestrictedCar() {
  const auto event = EventInMode(this);
  return event ? event->RestrictedCarID() : restrictedCar;
}

eCarType DGameMode::RestrictedCarType() {
  const auto event = EventInMode(this);
  return event ? event->RestrictedCarType() : restrictedCarType;
}

eCarTier DGameMode::RestrictedCarTier() {
  const auto event = EventInMode(this);
  return event ? event->RestrictedCarTier() : restrictedCarTier;
}

eRarity DGameMode::RestrictedCarRarity() {
  const auto event = EventInMode(this);
  return event ? event->RestrictedCarRarity() : restrictedCarRarity;
}

bool DGameMode::HasCarRestriction() const {
  return !restrictedCar.empty() || restrictedCarType != eCarType::None || restrictedCarTier != eCarTier::None ||
      restrictedCarRarity != eRarity::None;
}

// Reaching the required index is enough: with a requiredPI of 400, a car of 399 is locked out and
// one of 400 may race.
bool DGameMode::IsRaceLockedByPI(Row<DRace> race) { return race->HasPIRequirement() && GetPlayerCarPI(race) < race->requiredPI; }

// ---- the player's car

bool DGameMode::UsesSelectedCar(Row<DRace> race) const { return selectedCar && (!race || race->carOverride.empty()); }

// A car that the race lends has no record in the garage: its look and its level are stored in the race.
static Row<DCar> CarLentByRace(Row<DRace> race) {
  if (!race) return nullptr;
  const Row<DPart> part = VehicleDescriptor::FindPart(race->carOverride, DPart::ePartType::Car);
  // The cast gives null if the part that was found is not a car.
  return dynamic_cast<DCar*>(part.Get());
}
static int LevelOfLentCar(Row<DRace> race) { return race ? race->carOverrideUpgrade : 0; }

// All lent cars share one id, so it can't be used to tell them apart or to find a record in the
// garage.
std::string DGameMode::GetPlayerCarGUID(Row<DRace> race) {
  constexpr const char* idOfLentCars = "OVERRIDE CAR";
  return UsesSelectedCar(race) ? selectedCar->GUID() : idOfLentCars;
}

VehicleDescriptor DGameMode::GetPlayerCar(Row<DRace> race) {
  if (UsesSelectedCar(race)) return selectedCar->CarCustomiseData();
  return VehicleDescriptor(race ? race->carOverride : "");
}

Row<DCar> DGameMode::GetPlayerCarDCar(Row<DRace> race) { return UsesSelectedCar(race) ? selectedCar->DCar() : CarLentByRace(race); }

Shared<UserCarData> DGameMode::GetPlayerCarData(Row<DRace> race) { return UsesSelectedCar(race) ? selectedCar : nullptr; }

Shared<CarUpgradeData> DGameMode::GetPlayerCarUpgradeData(Row<DRace> race) {
  if (UsesSelectedCar(race)) return engine::MakeShared<CarUpgradeData>(selectedCar->GetUpgradeDataForRaces());
  // Without a garage record, the upgrades are derived from the level that the race prescribes.
  return engine::MakeShared<CarUpgradeData>(CarUpgradeData::ForLevel(CarLentByRace(race), LevelOfLentCar(race)));
}

int DGameMode::GetPlayerCarPI(Row<DRace> race) {
  if (UsesSelectedCar(race)) return selectedCar->CurrentPerformanceIndex();
  return DUpgradeData::GetUpgradeData(CarLentByRace(race))->CalculatePI(LevelOfLentCar(race));
}

// ---- not called by the game yet

int DGameMode::GetSelectedCarPI(Row<DRace> race) const {
  // Also 0 while no car is selected.
  return UsesSelectedCar(race) ? selectedCar->CurrentPerformanceIndex() : 0;
}

// Returns true if the player owns a car that this mode allows. Ignores an event's restrictions of tier and rarity.
bool DGameMode::IsRequiredCarOwned() {
  const UserGarageData& garage = Garage();
  // The first restriction that is set decides, in the order type, tier, rarity, model. Loaned cars
  // don't count as owned.
  if (RestrictedCarType() != eCarType::None) return garage.IsCarInGarage(RestrictedCarType(), LoanedCars::Exclude);
  if (restrictedCarTier != eCarTier::None) return garage.IsCarInGarage(restrictedCarTier, LoanedCars::Exclude);
  if (restrictedCarRarity != eRarity::None) return garage.HasAnyCarsOfRarity(restrictedCarRarity, LoanedCars::Exclude);
  return RestrictedCar().empty() || garage.IsCarInGarage(RestrictedCar(), LoanedCars::Exclude);
}

bool DGameMode::IsRequiredCarCurrent() {
  // Without a selected car, the car is null: restrictions that are set then fail, while unset ones
  // still pass.
  const Row<DCar> car = selectedCar ? selectedCar->DCar() : nullptr;
  const bool isTypeAllowed = RestrictedCarType() == eCarType::None || (car && car->carType == RestrictedCarType());
  const bool isRarityAllowed = RestrictedCarRarity() == eRarity::None || (car && car->rarity == RestrictedCarRarity());
  const bool isModelAllowed = RestrictedCar().empty() || (car && car->id == RestrictedCar());
  return isTypeAllowed && isRarityAllowed && isModelAllowed;
}
