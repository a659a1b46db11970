#pragma once
#include "game/data/cars/CarFilters.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/garage/GarageCarCollection.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;
class KovraButton;

// For what a car is chosen, and from which.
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

// Stands between a game mode and a race: the cars that may come, the best for it first. A car's own garage lies over it, from
// which the car is taken to the race.
class GarageGridPopup : public UIPopupBase {
 public:
  static constexpr int MaxRecommendedCars = 3;
  static engine::Ref<GarageGridPopup> Open(const GarageGridPopupSettings& settings);  // none: there is one already

  void HandleBackButton() override;  // the list of filters closes first
  void AnimateIn() override {}       // it is there at once
  void AnimateOut() override { OnPopupClosed(); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(const GarageGridPopupSettings& settings);
  bool AllowsTypeFiltering() const;
  void ApplyFilterAndRefresh();
  void OnCarTypeFilterChanged(eCarType) { ApplyFilterAndRefresh(); }
  void OnGarageOpened(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(false); }
  void OnGarageClosed(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(true); }
  void OnCarSelectedForRace(Row<DCar> car);

  engine::Ref<KovraButton> m_ButtonClose;
  engine::Ref<GarageGridView> m_GridView;
  engine::Ref<GarageGridFilterControl> m_FilterControl;
  GarageGridPopupSettings mSettings;
};
