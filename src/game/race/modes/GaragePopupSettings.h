#pragma once
#include <map>
#include <optional>
#include <stdexcept>
#include <vector>
#include "game/data/cars/CarFilters.h"
#include "game/data/cars/DCar.h"
#include "game/race/modes/DGameMode.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"
#include "toolkit/framework/UIPopupBase.h"

// Settings of the popups with which the game modes let the player choose a car:
//   Garage_CarsGrid          a grid of cars: GarageGridPopupSettings
//   Garage_Car               one car at a time: GarageCarPopupSettings
//   Races_UpgradeRequired    the chosen car is too weak: UpgradeRequired

// What the garage shows differently for one car, such as a car that an event lends.
struct GarageCarOverrides {
  std::optional<bool> AllowRace;     // whether this car may race; unset: only if the player owns it
  engine::Shared<UserCarData> Lent;  // lent by an event; the player may own the same model
  // ---- only for a car that the race itself lends
  engine::Shared<KovraEngine::Vehicles::VehicleDescriptor> Descriptor;  // its look
  int UpgradeLevel = 0;
};

// The cars that a popup shows, in display order, and the exceptions for single cars.
struct GarageCarCollection {
  std::vector<Row<DCar>> CarList;  // if empty, the popup chooses the cars
  std::map<DCar*, GarageCarOverrides> CarOverrides;
  GarageCarOverrides GetCarOverrides(Row<DCar> car) const {
    const auto found = CarOverrides.find(car);
    return found == CarOverrides.end() ? GarageCarOverrides() : found->second;
  }

  // ---- not called by the game yet
  GarageCarOverrides& GetOrCreateCarOverride(Row<DCar> car) {
    if (!car) throw std::invalid_argument("The car is null");
    return CarOverrides[car];
  }
};

// Parameters of the popup Garage_CarsGrid, in which the player selects a car.
struct GarageGridPopupSettings : GarageCarCollection {
  // ---- why a car is chosen
  engine::Shared<MissionData> MissionContext;  // the mission for which a car is chosen, or null
  Row<DRace> RaceContext;                      // null: no car is recommended, and none enters a race

  // ---- which cars are shown
  ::CarFilter CarFilter = AnyCarFilter::Default();
  std::optional<bool> AllowTypeFilteringOverride;  // whether the player may filter by type; unset: only if all cars are allowed
  eCarType InitialCarTypeFilter = eCarType::None;

  // ---- what the player can do
  bool CanClose = true;
  engine::Callback<Row<DCar>> OnCarSelected;
  UIPopupBase::ClosedCallback OnClosed;
};

// Which cars the car view of the popup Garage_Car shows, and which actions it offers.
struct GarageCarViewData : GarageCarCollection {
  ENUM_IN_CLASS(ViewMode, CarInfo, Customize)
  ViewMode Mode = ViewMode::CarInfo;
  Row<DCar> SelectedCar;    // the car shown first; null: the last one viewed, if it is in the list
  Row<DRace> SelectedRace;  // the race whose requirements are shown
  bool AllowUpgrade = true;
  bool AllowCustomize = true;
  bool AllowRace = false;  // whether the view offers races at all; GarageCarOverrides::AllowRace decides for a single car

  // ---- not used by the game yet
  Row<DGameMode> SelectedGameMode;
};

// Parameters of the popup Garage_Car.
struct GarageCarPopupSettings {
  // What the popup covers of the screen behind it: nothing, all except for the header, or all.
  ENUM_IN_CLASS(eBackgroundMode, None, KeepHeader, FullScreen)
  eBackgroundMode BackgroundMode = eBackgroundMode::KeepHeader;
  GarageCarViewData GarageViewData;
  engine::Callback<Row<DCar>> OnRaceCarSelected;  // the popup stays open; the caller decides what follows
  UIPopupBase::ClosedCallback OnClosed;

  static GarageCarPopupSettings Default();  // all cars that players can own
};

// Parameters of the popup Races_UpgradeRequired.
struct UpgradeRequired {
  Row<DRace> race;  // the race that requires the upgrade
  int playerPI = 0;
};
