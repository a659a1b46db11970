#pragma once
#include <any>
#include "game/race/modes/GaragePopupSettings.h"
#include "toolkit/framework/UIPopupBase.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;
class KovraButton;

// Lets the player choose a car before a race. Lists the cars allowed, the best first. A tap on a car opens its popup
// (GarageCarPopup, called "garage" in names). The race button there confirms the choice.
class GarageGridPopup : public UIPopupBase {
 public:
  // argument: GarageGridPopupSettings. They contain the callback for closing, so the second parameter is ignored.
  void OpenWith(const std::any& argument, ClosedCallback) override;
  void HandleBackButton() override;                // closes the list of filters if it is open, otherwise the popup
  void AnimateIn() override {}                     // appears without animation
  void AnimateOut() override { OnPopupClosed(); }  // disappears without animation
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr int MaxRecommendedCars = 3;

  // ---- the list of cars
  void ShowFilterControl();
  bool AllowsTypeFiltering() const;  // true if the player can filter the cars by their type
  CompoundAllCarFilter MakeFilter() const;
  void ApplyFilterAndRefresh();
  void OnCarTypeFilterChanged(eCarType) { ApplyFilterAndRefresh(); }

  // ---- the popup of a single car
  void SetUpCarPopup();
  void OnGarageOpened(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(false); }  // hides the list behind the car
  void OnGarageClosed(engine::Ref<GarageCarPopup>) { Canvas()->SetEnabled(true); }
  void OnCarSelectedForRace(Row<DCar> car);

  // ---- set by the template
  engine::Ref<KovraButton> m_ButtonClose;
  engine::Ref<GarageGridView> m_GridView;
  engine::Ref<GarageGridFilterControl> m_FilterControl;

  GarageGridPopupSettings mSettings;
};
