#pragma once
#include <any>
#include "game/data/Enums.h"
#include "ui/home/HomeScreenModule.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;

// The player's garage, a tab of the home screen. Lists all cars, starting with those that the player owns.
class HomeGarageGridModule : public HomeScreenModule {
 public:
  void ParseHistoryTag(const std::any& tag) override;  // tag: a car to open
  void HandleBackButton() override;                    // closes the list of filters, if it is open
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void ApplyCurrentCarFilters();
  void OnCarFilterChanged(eCarType) { ApplyCurrentCarFilters(); }

  // ---- the popup of a single car, called "garage" in names. It covers the whole tab, which isn't drawn meanwhile.
  void OnGarageOpened(engine::Ref<GarageCarPopup>) { SetDrawn(false); }
  void OnGarageClosed(engine::Ref<GarageCarPopup>) { SetDrawn(true); }
  void SetDrawn(bool to) { object->Get<engine::Canvas>()->SetEnabled(to); }

  // ---- set by the template
  engine::Ref<GarageGridView> m_GridView;
  engine::Ref<GarageGridFilterControl> m_FilterControl;
};
