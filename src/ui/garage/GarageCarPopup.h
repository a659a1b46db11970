#pragma once
#include <map>
#include <optional>
#include "data/races/DGameMode.h"
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"
#include "vehicle/assembly/VehicleDescriptor.h"

// How one car of the garage differs from what the player owns.
struct GarageCarOverrides {
  std::optional<bool> AllowRace;
  engine::Shared<KovraEngine::Vehicles::VehicleDescriptor> Descriptor; // another look
};

// Which cars the view shows, and what the player may do with them.
struct GarageCarViewData {
  ENUM_IN_CLASS(eMode, CarInfo)
  eMode Mode = eMode::CarInfo;
  std::vector<Row<DCar>> CarList;
  std::map<DCar*, GarageCarOverrides> CarOverrides;
  Row<DCar> SelectedCar;
  Row<DRace> SelectedRace;
  Row<DGameMode> SelectedGameMode;
  bool AllowUpgrade = false, AllowCustomize = false, AllowRace = false;
};
struct GarageCarPopupSettings {
  GarageCarViewData GarageViewData;
  engine::Callback<Row<DCar>> OnRaceCarSelected;
  UIPopupBase::ClosedCallback OnClosed;
};

// One car in its garage.
class GarageCarPopup : public UIPopupBase {
 public:
  static engine::Ref<GarageCarPopup> Open(const GarageCarPopupSettings&) { return engine::NotBuilt("GarageCarPopup::Open"); }
};
