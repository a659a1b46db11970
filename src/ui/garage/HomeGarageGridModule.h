#pragma once
#include <any>
#include "game/data/Enums.h"
#include "ui/home/HomeScreenModule.h"

class GarageCarPopup;
class GarageGridFilterControl;
class GarageGridView;

// The player's garage, a tab of the home screen: all cars, owned ones first.
class HomeGarageGridModule : public HomeScreenModule {
 public:
  void ParseHistoryTag(const std::any& tag) override;  // tag: a car to open
  void HandleBackButton() override;                    // closes the list of filters
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void ApplyCurrentCarFilters();
  void OnCarFilterChanged(eCarType) { ApplyCurrentCarFilters(); }
  // "Garage" means the popup of a single car here.
  void OnGarageOpened(engine::Ref<GarageCarPopup>) { ShowGrid(false); }
  void OnGarageClosed(engine::Ref<GarageCarPopup>) { ShowGrid(true); }
  void ShowGrid(bool visible);  // the grid isn't needed while a popup covers the whole tab
  engine::Ref<GarageGridView> m_GridView;
  engine::Ref<GarageGridFilterControl> m_FilterControl;
};
