#pragma once
#include <any>
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;
class KovraButton;

// Lets the player choose a car before a race. Lists the cars allowed, the best first. A tap on a car opens its own popup above the
// list (GarageCarPopup), whose race button makes the choice.
class GarageGridPopup : public UIPopupBase {
 public:
  static constexpr int MaxRecommendedCars = 3;
  // argument: GarageGridPopupSettings. They contain the callback for closing, so the second parameter is ignored.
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
  // This popup isn't drawn while the popup of a single car covers it.
  void OnGarageOpened(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(false); }
  void OnGarageClosed(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(true); }
  void OnCarSelectedForRace(Row<DCar> car);

  engine::Ref<KovraButton> m_ButtonClose;
  engine::Ref<GarageGridView> m_GridView;
  engine::Ref<GarageGridFilterControl> m_FilterControl;
  GarageGridPopupSettings mSettings;
};
