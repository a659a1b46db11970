// The selection of the player's car.
#include <optional>
#include "core/QuonLog.h"
#include "game/data/cars/CarFilters.h"
#include "game/data/races/DSeriesRace.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "game/race/session/RaceLoader.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"

using engine::Ref, engine::Shared, engine::To, KovraEngine::Vehicles::VehicleDescriptor;

void DGameMode::ShowCarSelectAndStartRace(Row<DRace> race, const CarSelectOptions& options) {
  if (!race) return QuonLog::Log("Cannot show car select, race is null");
  carSelectedCallback = nullptr;
  selectedCar = nullptr;
  isCarAccepted = false;
  carSelectAbortedCallback = options.onCarSelectAborted;
  carSelectionRace = race;

  LeaveOtherMission(race->gameMode);
  Ref<UIPopupBase> popup = OpenSingleCar(race);
  if (!popup) popup = OpenGarage(race);
  if (popup && !options.popupClosesOnSelection)
    popup->onCheckCanClose = [this](Ref<UIPopupBase> openPopup) { return CanCloseCarSelect(openPopup); };
}

// Drops the current mission when the player has chosen a race of another mode.
void DGameMode::LeaveOtherMission(Row<DGameMode> next) {
  if (next && next->GameMode() == eGameMode::Mission) return;  // the next race belongs to the current mission
  Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
  if (mission && mission->RestrictedGameMode() != next) mission = nullptr;
}

void DGameMode::ShowCarSelectWithoutRace(Row<DRace> race, CarSelected onCarSelectFinished, const CarSelectOptions& options) {
  ShowCarSelectAndStartRace(race, options);
  carSelectedCallback = std::move(onCarSelectFinished);  // keeps OnCarSelected from starting the race
}

// Opens the popup for the car that the race or the event lends. Returns null if the player may choose.
Ref<UIPopupBase> DGameMode::OpenSingleCar(Row<DRace> race) {
  const bool isLentByRace = !race->carOverride.empty();
  const Shared<UserCarData> lentByEvent = isLentByRace ? nullptr : CarLentByMode(race);
  if (!isLentByRace && !lentByEvent) return nullptr;

  GarageCarPopupSettings settings;
  GarageCarViewData& view = settings.GarageViewData;
  GarageCarOverrides lentCar{.AllowRace = true, .Lent = lentByEvent};
  if (isLentByRace) {
    lentCar.Descriptor = engine::MakeShared<VehicleDescriptor>(race->carOverride);
    lentCar.UpgradeLevel = race->carOverrideUpgrade;
  }
  view.SelectedCar = isLentByRace ? lentCar.Descriptor->CarData() : lentByEvent->DCar();
  view.CarList = {view.SelectedCar};
  view.CarOverrides[view.SelectedCar] = lentCar;

  view.SelectedRace = race;
  view.SelectedGameMode = this;
  view.AllowRace = true;  // shows the button that starts the race; lentCar.AllowRace enables it
  view.AllowCustomize = false;
  // An upgrade of a car lent by an event improves the player's own car of this model, so the player must have one.
  view.AllowUpgrade = lentByEvent && Storage::User().GarageData().IsCarInGarage(view.SelectedCar, LoanedCars::Include);

  settings.OnRaceCarSelected = engine::To<&DGameMode::OnCarSelected>(this);
  settings.OnClosed = engine::To<&DGameMode::OnCarSelectClosed>(this);
  return UIPopupManager::Open(UIPopupType::Garage_Car, settings);
}

Ref<UIPopupBase> DGameMode::OpenGarage(Row<DRace> race) {
  GarageGridPopupSettings settings;
  settings.MissionContext = Storage::User().ProgressData().currentMission;
  settings.RaceContext = race;
  settings.OnCarSelected = engine::To<&DGameMode::OnCarSelected>(this);
  settings.OnClosed = engine::To<&DGameMode::OnCarSelectClosed>(this);
  ApplyCarRestrictions(settings, race);

  if (!dynamic_cast<DSeriesRace*>(race.Get())) {  // hero cars that a series has lent may be used only there
    DCar::List heroCars;
    DCar::GetHeroCars(heroCars, CarFilterOptions::IncludeSpecialEvent());
    for (Row<DCar> car : heroCars) {
      const auto garageCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
      if (garageCar && garageCar->IsSpecialCar()) settings.CarOverrides[car].AllowRace = false;
    }
  }
  return UIPopupManager::Open(UIPopupType::Garage_CarsGrid, settings);
}

void DGameMode::ApplyCarRestrictions(GarageGridPopupSettings& settings, Row<DRace> race) const {
  const MissionData* mission = settings.MissionContext.get();
  settings.CarFilter = mission && mission->HasCarRestriction() ? CarFilters::Create(mission) : CarFilters::Create(race);
}

// ---- after the selection

void DGameMode::OnCarSelected(Row<DCar> car) {
  if (carSelectionRace->carOverride.empty()) {
    selectedCar = CarLentByMode(carSelectionRace);
    if (!selectedCar) selectedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  }

  const bool isAllowed = IsSelectedCarValid(carSelectionRace);
  // For a car that is too weak, this opens a popup that offers an upgrade, even if no race starts.
  const bool isStrongEnough = isAllowed && ValidateExtraRaceRestrictions(carSelectionRace, selectedCar);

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
void DGameMode::RejectCar(Row<DCar> car) {
  selectedCar = nullptr;
  const std::string name = car ? car->GetModelAndManufacturer() : "";
  UI::Popups::MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Setup_WrongCarSomehow(), /*popupClosedCallback=*/nullptr, {name});
}

void DGameMode::OnCarSelectClosed(Ref<UIPopupBase>) {
  const engine::Callback<> onAborted = std::exchange(carSelectAbortedCallback, nullptr);
  if (!isCarAccepted) onAborted();  // an empty callback does nothing
}
// Keeps the popup open while the race with the selected car is starting.
bool DGameMode::CanCloseCarSelect(Ref<UIPopupBase>) const { return !isCarAccepted; }

bool DGameMode::ValidateExtraRaceRestrictions(Row<DRace> race, Shared<UserCarData>) {
  if (!IsRaceLockedByPI(race)) return true;
  UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{race, GetPlayerCarPI(race)});
  return false;
}

// Checks the car against the first restriction that is set: a type or model must match, tier and rarity are minimums. Returns
// nullopt if there is none.
static std::optional<bool> SatisfiesRestriction(
    const DCar& car, eCarType type, eCarTier tier, eRarity rarity, const std::string& id) {
  if (type != eCarType::None) return car.carType == type;
  if (tier != eCarTier::None) return car.tier >= tier;
  if (rarity != eRarity::None) return car.rarity >= rarity;
  if (!id.empty()) return car.id == id;
  return {};
}

// Mission, mode and race can each restrict the cars. Only the first of them that does so counts.
bool DGameMode::IsSelectedCarValid(Row<DRace> race) {
  if (!race->carOverride.empty()) return true;
  const Row<DCar> car = selectedCar ? selectedCar->DCar() : nullptr;
  if (!car) return false;

  const Shared<MissionData> mission = Storage::User().ProgressData().currentMission;
  const Row<DGameMode> mode = race->gameMode;
  std::optional<bool> isAllowed;
  if (mission)
    isAllowed = SatisfiesRestriction(
        *car, mission->RestrictedCarType(), mission->RestrictedCarTier(), eRarity::None, mission->RestrictedCarID());
  // Restrictions that only the mode's event has aren't checked: the garage has offered only cars that fulfil them.
  if (!isAllowed && mode && mode->HasCarRestriction())
    isAllowed = SatisfiesRestriction(
        *car, mode->RestrictedCarType(), mode->RestrictedCarTier(), mode->RestrictedCarRarity(), mode->RestrictedCar());
  if (!isAllowed)
    isAllowed = SatisfiesRestriction(*car, race->restrictedCarType, race->restrictedCarTier, eRarity::None, race->restrictedCar);
  return isAllowed.value_or(true);
}
