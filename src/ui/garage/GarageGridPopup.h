#pragma once
#include "data/cars/CarFilters.h"
#include "ui/garage/GarageCarPopup.h"

struct GarageGridPopupSettings {
  engine::Shared<MissionData> MissionContext;          // for which a car is chosen
  Row<DRace> RaceContext;
  engine::Callback<Row<DCar>> OnCarSelected;
  UIPopupBase::ClosedCallback OnClosed;
  ::CarFilter CarFilter;                               // none: any car
  std::optional<bool> AllowTypeFilteringOverride;      // whether the player may narrow it by type
  std::map<DCar*, GarageCarOverrides> CarOverrides;
};

// All cars of the player, to choose one.
class GarageGridPopup : public UIPopupBase {
 public:
  static engine::Ref<GarageGridPopup> Open(const GarageGridPopupSettings& settings);
};
