#pragma once
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;
class KovraButton;

// Stands between a game mode and a race: the cars that may come, the best for it first. A car's own garage lies over it, from
// which the car is taken to the race.
class GarageGridPopup : public UIPopupBase {
 public:
  static constexpr int MaxRecommendedCars = 3;
  void OpenWith(const std::any& shown, ClosedCallback) override;  // GarageGridPopupSettings, which name who hears of its end
  void HandleBackButton() override;                               // the list of filters closes first
  void AnimateIn() override {}                                    // it is there at once
  void AnimateOut() override { OnPopupClosed(); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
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
