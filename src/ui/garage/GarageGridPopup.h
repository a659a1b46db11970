#pragma once
#include <any>
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;
class KovraButton;

// Opens between a game mode and a race: shows the cars allowed, the best first. The popup of a single car opens above it, from
// which the player takes the car to the race.
class GarageGridPopup : public UIPopupBase {
 public:
  static constexpr int MaxRecommendedCars = 3;
  // argument: GarageGridPopupSettings, which contain the callback for closing.
  void OpenWith(const std::any& argument, ClosedCallback) override;
  void HandleBackButton() override;                // closes the list of filters first
  void AnimateIn() override {}                     // appears without animation
  void AnimateOut() override { OnPopupClosed(); }  // disappears without animation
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
