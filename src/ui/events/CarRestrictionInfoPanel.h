#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/LiveEventInfo.h"

class CarTypePanel;

// Shows which cars may enter a round of an event, and the garage power that the player still lacks for it.
class CarRestrictionInfoPanel : public engine::RectPart {
 public:
  // garageLevelRequired: the garage power that the player needs; 0 and 1 are always enough. event: if given, community events get
  // their icon, and locked chain events a padlock, unless they require garage power.
  void SetCarRestriction(
      const CarRestriction& restriction, int garageLevelRequired, const engine::Shared<LiveEventInfo>& event = nullptr);

  // ---- to be called after SetCarRestriction
  void ShowLoanCar();       // shows "Loan car" instead of "Open to all cars", until the next SetCarRestriction
  void ColorByOwnedCars();  // shows the required model in red, unless the player owns it or another car that may enter

  void Declare(engine::Declaration& d) override;

 private:
  static constexpr size_t maxPanels = 2;  // there is no room for more; further types and rarities aren't shown
  void SetOpenToAllText(Row<DCopy> text);
  void ClearRestrictions();
  // Each adds a panel for a required type or rarity of cars: white if the player owns such a car, otherwise red.
  void AddCarTypeRestriction(eCarType type);
  void AddCarRarityRestriction(eRarity rarity);
  engine::Ref<CarTypePanel> AddPanel();  // null if there is no room for it
  void SetRequiresSpecificCar(Row<DCar> car);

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
  CarFilter permittedCars;  // cars that SetCarRestriction has allowed
};
