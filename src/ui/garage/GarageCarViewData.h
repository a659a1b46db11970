#pragma once
#include "game/race/modes/DGameMode.h"
#include "ui/garage/GarageCarCollection.h"

// Which cars the garage's car view shows, and what the player may do with them.
struct GarageCarViewData : GarageCarCollection {
  ENUM_IN_CLASS(ViewMode, CarInfo, Customize)
  ViewMode Mode = ViewMode::CarInfo;
  Row<DCar> SelectedCar;    // none: the one that was seen last
  Row<DRace> SelectedRace;  // what it asks of the car
  Row<DGameMode> SelectedGameMode;
  bool AllowUpgrade = true, AllowCustomize = true, AllowRace = false;
};
