#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/LiveEventInfo.h"

class CarTypePanel;

// Shows which cars may enter a round of an event, and the garage power that the player still lacks for it.
class CarRestrictionInfoPanel : public engine::RectPart {
 public:
  // garageLevelRequired: the garage power that the player needs, or 0.
  // event: if given, community events get an icon, and locked chain events a padlock, unless they require garage power.
  void SetCarRestriction(
      const CarRestriction& restriction, int garageLevelRequired, const engine::Shared<LiveEventInfo>& event = nullptr);

  // ---- to be called after SetCarRestriction
  void ShowLoanCar();                                          // shows "Loan car" instead of "Open to all cars"
  void ColorRequiredModel(const CarRestriction& restriction);  // writes the model in red if the player owns no suitable car

  void Declare(engine::Declaration& d) override;

 private:
  void ClearRestrictions();

  // ---- the permitted cars
  void ShowPermittedCars(const CarRestriction& restriction);
  void SetOpenToAllText(Row<DCopy> text);
  // Each adds a panel for a required type or rarity of cars: white if the player owns such a car, otherwise red.
  void AddCarTypeRestriction(eCarType type);
  void AddCarRarityRestriction(eRarity rarity);
  static constexpr size_t maxPanels = 2;  // there is no room for more; further types and rarities aren't shown
  engine::Ref<CarTypePanel> AddPanel();   // null if there is no room for it
  void SetRequiresSpecificCar(Row<DCar> car);

  engine::Ref<engine::TextLabel> openToAllCarsLabel;
  engine::Ref<engine::TextLabel> requiresSpecificCarLabel;
  engine::Ref<engine::SceneObject> carTypesLayoutHoriz;  // contains carPanels
  engine::Ref<CarTypePanel> carPanelToClone;
  std::vector<engine::Ref<CarTypePanel>> carPanels;

  // ---- other requirements
  void ShowMissingGaragePower(int garageLevelRequired);
  void ShowEventIcons(const engine::Shared<LiveEventInfo>& event);

  engine::Ref<engine::SceneObject> garageLevelContainer;
  engine::Ref<engine::TextLabel> garageLevelLabel;        // the required garage power as a number
  engine::Ref<engine::TextLabel> garageDescriptionLabel;  // a sentence that names the required garage power
  engine::Ref<engine::SceneObject> communityIcon;
  engine::Ref<engine::SceneObject> chainLockedIcon;
};
