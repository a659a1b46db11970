#pragma once
#include <map>
#include <optional>
#include <stdexcept>
#include "game/data/cars/CarFilters.h"
#include "game/data/cars/DCar.h"
#include "game/race/modes/DGameMode.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/framework/UIPopupBase.h"

// How one car of the garage differs from what the player owns.
struct GarageCarOverrides {
  std::optional<bool> AllowRace;
  engine::Shared<UserCarData> Lent;                                     // by an event: the player may have one like it
  engine::Shared<KovraEngine::Vehicles::VehicleDescriptor> Descriptor;  // another look
  int UpgradeLevel = 0;                                                 // of a car that nobody owns
};

// Cars in the order in which they are shown.
struct GarageCarCollection {
  std::vector<Row<DCar>> CarList;  // empty: whatever the view shows by itself
  std::map<DCar*, GarageCarOverrides> CarOverrides;
  GarageCarOverrides GetCarOverrides(Row<DCar> car) const {
    const auto found = CarOverrides.find(car);
    return found == CarOverrides.end() ? GarageCarOverrides() : found->second;
  }
  GarageCarOverrides& GetOrCreateCarOverride(Row<DCar> car) {
    if (!car) throw std::invalid_argument("car");
    return CarOverrides[car];
  }
};

// Which cars the garage's car view shows, and what the player may do with them.
struct GarageCarViewData : GarageCarCollection {
  ENUM_IN_CLASS(ViewMode, CarInfo, Customize)
  ViewMode Mode = ViewMode::CarInfo;
  Row<DCar> SelectedCar;    // none: the one that was seen last
  Row<DRace> SelectedRace;  // what it asks of the car
  Row<DGameMode> SelectedGameMode;
  bool AllowUpgrade = true, AllowCustomize = true, AllowRace = false;
};

// What the popup Garage_Car is opened with: one car of a list at a time.
struct GarageCarPopupSettings {
  ENUM_IN_CLASS(eBackgroundMode, None, KeepHeader, FullScreen)
  eBackgroundMode BackgroundMode = eBackgroundMode::KeepHeader;
  GarageCarViewData GarageViewData;
  engine::Callback<Row<DCar>> OnRaceCarSelected;  // the popup stays: who opened it decides what follows
  UIPopupBase::ClosedCallback OnClosed;

  static GarageCarPopupSettings Default();  // all cars that players can have
};

// What the popup Garage_CarsGrid is opened with: for what a car is chosen, and from which.
struct GarageGridPopupSettings : GarageCarCollection {
  bool CanClose = true;
  engine::Shared<MissionData> MissionContext;
  Row<DRace> RaceContext;  // none: nothing is recommended, and no car goes to a race
  ::CarFilter CarFilter = AnyCarFilter::Default();
  std::optional<bool> AllowTypeFilteringOverride;  // whether the player may narrow it by type; else where any car may come
  eCarType InitialCarTypeFilter = eCarType::None;
  engine::Callback<Row<DCar>> OnCarSelected;
  UIPopupBase::ClosedCallback OnClosed;
};

// What the popup Races_UpgradeRequired is opened with.
struct UpgradeRequired {
  Row<DRace> race;  // that asked for it
  int playerPI = 0;
};
