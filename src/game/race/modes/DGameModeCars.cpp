// The selection of the player's car.
#include "core/QuonLog.h"
#include "game/data/cars/CarFilters.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "game/race/session/RaceLoader.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Ref, engine::Shared, engine::To, KovraEngine::Vehicles::VehicleDescriptor;

void DGameMode::ShowCarSelectAndStartRace(Row<DRace> race, const CarSelectOptions& options) {
  OpenCarSelect(race, /*onSelected=*/nullptr, options);
}

void DGameMode::ShowCarSelectWithoutRace(Row<DRace> race, CarSelected onCarSelectFinished, const CarSelectOptions& options) {
  OpenCarSelect(race, std::move(onCarSelectFinished), options);
}

void DGameMode::OpenCarSelect(Row<DRace> race, CarSelected onSelected, const CarSelectOptions& options) {
  if (!race) return QuonLog::Log("Cannot show car select, race is null");
  carSelectionRace = race;
  selectedCar = nullptr;
  isCarAccepted = false;
  carSelectedCallback = std::move(onSelected);
  carSelectAbortedCallback = options.onCarSelectAborted;
  LeaveOtherMission(race->gameMode);

  Ref<UIPopupBase> popup = OpenLentCar(race);
  if (!popup) popup = OpenGarage(race);
  if (popup && !options.popupClosesOnSelection)
    popup->onCheckCanClose = [this](Ref<UIPopupBase> openPopup) { return CanCloseCarSelect(openPopup); };
}

void DGameMode::LeaveOtherMission(Row<DGameMode> next) {
  if (next && next->GameMode() == eGameMode::Mission) return;  // the next race belongs to the current mission
  Shared<MissionData>& mission = Progress().currentMission;
  if (mission && mission->RestrictedGameMode() != next) mission = nullptr;
}

// ---- the popups

// Shows the car that the race or the mode lends. Returns null if the player may choose a car.
Ref<UIPopupBase> DGameMode::OpenLentCar(Row<DRace> race) {
  Row<DCar> car;
  GarageCarOverrides lentCar{.AllowRace = true};
  if (!race->carOverride.empty()) {
    lentCar.Descriptor = engine::MakeShared<VehicleDescriptor>(race->carOverride);
    lentCar.UpgradeLevel = race->carOverrideUpgrade;
    car = lentCar.Descriptor->CarData();
  } else {
    lentCar.Lent = CarLentByMode(race);
    if (!lentCar.Lent) return nullptr;
    car = lentCar.Lent->DCar();
  }

  GarageCarPopupSettings settings;
  GarageCarViewData& view = settings.GarageViewData;
  view.CarList = {car};
  view.CarOverrides[car] = lentCar;
  view.SelectedCar = car;
  view.SelectedRace = race;
  view.AllowRace = true;  // shows the button that starts the race; lentCar.AllowRace enables it
  view.AllowCustomize = false;
  // An upgrade of a car lent by an event improves the player's own car of this model, so the player must have one.
  view.AllowUpgrade = lentCar.Lent && Garage().IsCarInGarage(car, LoanedCars::Include);
  settings.OnRaceCarSelected = To<&DGameMode::OnCarSelected>(this);
  settings.OnClosed = To<&DGameMode::OnCarSelectClosed>(this);
  return UIPopupManager::Open(UIPopupType::Garage_Car, settings);
}

// Forbids cars that a series has lent, since they may only be used there.
static void ForbidHeroCars(GarageGridPopupSettings& settings) {
  DCar::List heroCars;
  DCar::GetHeroCars(heroCars, CarFilterOptions::IncludeSpecialEvent());
  for (Row<DCar> car : heroCars) {
    const auto garageCar = Garage().GetTypeOfCarFromGarage(car, LoanedCars::Include);
    if (garageCar && garageCar->IsSpecialCar()) settings.CarOverrides[car].AllowRace = false;
  }
}

Ref<UIPopupBase> DGameMode::OpenGarage(Row<DRace> race) {
  GarageGridPopupSettings settings;
  settings.MissionContext = Progress().currentMission;
  settings.RaceContext = race;
  settings.OnCarSelected = To<&DGameMode::OnCarSelected>(this);
  settings.OnClosed = To<&DGameMode::OnCarSelectClosed>(this);
  ApplyCarRestrictions(settings, race);
  const bool isSeriesRace = dynamic_cast<DSeriesRace*>(race.Get());
  if (!isSeriesRace) ForbidHeroCars(settings);
  return UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
}

void DGameMode::ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace> race) const {
  const MissionData* mission = settings.MissionContext.get();
  settings.CarFilter = mission && mission->HasCarRestriction() ? CarFilters::Create(mission) : CarFilters::Create(race);
}

// Keeps the popup open while the race with the selected car is starting.
bool DGameMode::CanCloseCarSelect(Ref<UIPopupBase>) const { return !isCarAccepted; }

void DGameMode::OnCarSelectClosed(Ref<UIPopupBase>) {
  const engine::Callback<> onAborted = std::exchange(carSelectAbortedCallback, nullptr);
  if (!isCarAccepted) onAborted();  // an empty callback does nothing
}

// ---- after the selection

void DGameMode::OnCarSelected(Row<DCar> car) {
  const bool isLentByRace = !carSelectionRace->carOverride.empty();
  if (!isLentByRace) {
    selectedCar = CarLentByMode(carSelectionRace);
    if (!selectedCar) selectedCar = Garage().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  }

  const bool isAllowed = IsSelectedCarValid(carSelectionRace);
  // If the car is too weak, this offers an upgrade. That also helps players who only choose a car for a later race.
  const bool isStrongEnough = isAllowed && ValidateExtraRaceRestrictions(carSelectionRace);

  if (carSelectedCallback) {
    isCarAccepted = isAllowed;  // a car that is too weak is accepted: it can still be upgraded
    if (!isAllowed) selectedCar = nullptr;
    return carSelectedCallback(isAllowed);
  }
  if (isStrongEnough) StartRaceWithSelectedCar();
  else RejectCar(car);
}

void DGameMode::StartRaceWithSelectedCar() {
  isCarAccepted = true;
  RaceLoadOptions options;
  options.ForceUnloadCurrentRace = true;
  carSelectionRace->StartRace(options, To(this, [this](bool started) {
    if (started) return;
    selectedCar = nullptr;
    isCarAccepted = false;
  }));
}

// Tells the player that the car can't enter the race.
void DGameMode::RejectCar(Row<DCar> car) {
  selectedCar = nullptr;
  const std::string name = car ? car->GetModelAndManufacturer() : "";
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Setup_WrongCarSomehow(), /*popupClosedCallback=*/nullptr, {name});
}

// ---- the conditions for cars

// Returns false if the car is too weak for the race, and offers the player an upgrade.
bool DGameMode::ValidateExtraRaceRestrictions(Row<DRace> race) {
  if (!IsRaceLockedByPI(race)) return true;
  UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{.race = race, .playerPI = GetPlayerCarPI(race)});
  return false;
}

namespace {
// Which cars may enter a race. Only the first member that is set counts.
struct CarLimits {
  eCarType type = eCarType::None;
  eCarTier minTier = eCarTier::None;
  eRarity minRarity = eRarity::None;
  std::string model;  // car id

  bool AreSet() const {
    return type != eCarType::None || minTier != eCarTier::None || minRarity != eRarity::None || !model.empty();
  }
  bool Allow(const DCar& car) const {
    if (type != eCarType::None) return car.carType == type;
    if (minTier != eCarTier::None) return car.tier >= minTier;
    if (minRarity != eRarity::None) return car.rarity >= minRarity;
    return model.empty() || car.id == model;
  }
};
}  // namespace

// Mission, mode and race can each restrict the cars. Only the first of them that does so counts.
bool DGameMode::IsSelectedCarValid(Row<DRace> race) {
  if (!race->carOverride.empty()) return true;
  const Row<DCar> car = selectedCar ? selectedCar->DCar() : nullptr;
  if (!car) return false;

  CarLimits limits;
  if (const Shared<MissionData> mission = Progress().currentMission) {
    limits = {.type = mission->RestrictedCarType(), .minTier = mission->RestrictedCarTier(), .model = mission->RestrictedCarID()};
  }
  const Row<DGameMode> mode = race->gameMode;
  // HasCarRestriction ignores the restrictions of events, since the garage offers only cars that fulfil them.
  if (!limits.AreSet() && mode && mode->HasCarRestriction()) {
    limits = {.type = mode->RestrictedCarType(),
        .minTier = mode->RestrictedCarTier(),
        .minRarity = mode->RestrictedCarRarity(),
        .model = mode->RestrictedCar()};
  }
  if (!limits.AreSet()) {
    limits = {.type = race->restrictedCarType, .minTier = race->restrictedCarTier, .model = race->restrictedCar};
  }
  return limits.Allow(*car);
}
