#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/LiveEventInfo.h"

class CarTypePanel;

// Shows which cars may enter a round of an event, and the garage power that the player still lacks for it.
class CarRestrictionInfoPanel : public engine::RectPart {
 public:
  // garageLevelRequired: garage power; 0 and 1 mean that none is required. event: adds the icon of a community event, or the lock
  // of a chain event.
  void SetCarRestriction(
      const CarRestriction& restriction, int garageLevelRequired, const engine::Shared<LiveEventInfo>& event = nullptr);
  void ShowLoanCar();  // shows "Loan car" instead of "Open to all cars"
  // Colours the labels beside the required types and rarities: red if the player owns no car of any of them. One is enough to
  // enter.
  void ColorByOwnedCars();

  void Declare(engine::Declaration& d) override;

 private:
  static constexpr size_t maxPanels = 2;  // there is no room for more; further types and rarities aren't shown
  void SetOpenToAllText(Row<DCopy> text);
  void ClearRestrictions();
  void AddCarTypeRestriction(eCarType type);
  void AddCarRarityRestriction(eRarity rarity);
  void SetRequiresSpecificCar(Row<DCar> car);
  engine::Ref<CarTypePanel> AddPanel();

  engine::Ref<engine::SceneObject> garageLevelContainer;
  engine::Ref<engine::SceneObject> communityIcon;
  engine::Ref<engine::SceneObject> chainLockedIcon;
  engine::Ref<engine::SceneObject> carTypesLayoutHoriz;
  engine::Ref<engine::TextLabel> openToAllCarsLabel;
  engine::Ref<engine::TextLabel> requiresSpecificCarLabel;
  engine::Ref<engine::TextLabel> garageLevelLabel;
  engine::Ref<engine::TextLabel> garageDescriptionLabel;
  engine::Ref<CarTypePanel> carPanelToClone;
  std::vector<engine::Ref<CarTypePanel>> carPanels;
  bool ownsRequiredKind = false;  // a car of at least one of the required types and rarities
};
