#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/LiveEventInfo.h"

class CarTypePanel;

// Tells which cars may race in a round of an event, and what garage power it asks for.
class CarRestrictionInfoPanel : public engine::RectPart {
 public:
  // An event adds its own signs; a level of 1 asks for nothing.
  void SetCarRestriction(
      const CarRestriction& restriction, int garageLevelRequired, const engine::Shared<LiveEventInfo>& event = nullptr);
  void ShowLoanCar();        // in place of "open to all cars"
  void ColourByOwnedCars();  // red when the player has none that may race

  void Declare(engine::Declaration& d) override;

 private:
  static constexpr size_t mostPanels = 2;
  void SetOpenText(Row<DCopy> text);
  void ClearRestrictions();
  void AddCarTypeRestriction(eCarType type);
  void AddCarRarityRestriction(eRarity rarity);
  void SetRequiresSpecificCar(Row<DCar> car);
  engine::Ref<CarTypePanel> AddPanel();

  engine::Ref<engine::SceneObject> garageLevelContainer, communityIcon, chainLockedIcon, carTypesLayoutHoriz;
  engine::Ref<engine::TextLabel> openToAllCarsLabel, requiresSpecificCarLabel, garageLevelLabel, garageDescriptionLabel;
  engine::Ref<CarTypePanel> carPanelToClone;
  std::vector<engine::Ref<CarTypePanel>> carPanels;
  bool isLastKindOwned = true;
};
