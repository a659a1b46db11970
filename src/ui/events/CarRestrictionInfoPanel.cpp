#include "ui/events/CarRestrictionInfoPanel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/data/sheets/ui/Copy/SpecialEvents.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/garage/CarTypePanel.h"

using namespace engine;

REGISTER(CarRestrictionInfoPanel);

void CarRestrictionInfoPanel::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(openToAllCarsLabel);
  FIELD(requiresSpecificCarLabel);
  FIELD(garageLevelContainer);
  FIELD(garageLevelLabel);
  FIELD(garageDescriptionLabel);
  FIELD(communityIcon);
  FIELD(chainLockedIcon);
  FIELD(carTypesLayoutHoriz);
  FIELD(carPanelToClone);
}

void CarRestrictionInfoPanel::SetCarRestriction(
    const CarRestriction& restriction, int garageLevelRequired, const Shared<LiveEventInfo>& event) {
  ClearRestrictions();
  openToAllCarsLabel->object->SetActive(!restriction.HasAnyRestrictions());
  SetOpenToAllText(UICopy::Setup_DailyChallenge_Open_To_All());  // ShowLoanCar may have replaced it
  carTypesLayoutHoriz->SetActive(!restriction.carTypes.empty() || !restriction.carRarities.empty());
  for (eCarType type : restriction.carTypes) AddCarTypeRestriction(type);
  for (eRarity rarity : restriction.carRarities) AddCarRarityRestriction(rarity);
  for (auto& id : restriction.carIds)
    if (const Row<DCar> car = Data_Cars::car().Item(id).Get()) SetRequiresSpecificCar(car);

  if (garageLevelRequired > 1 && Storage::User().PowerLevelTier() < garageLevelRequired) {
    garageLevelContainer->SetActive(true);
    garageLevelLabel->SetText(std::to_string(garageLevelRequired));
    garageDescriptionLabel->SetText(UICopy::SpecialEvents_Garage()->Vars(garageLevelRequired));
  }

  communityIcon->SetActive(bool(std::dynamic_pointer_cast<CommunityEventInfo>(event)));
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
  const bool isChainLocked = chain && chain->State() == ChainEventInfo::EventState::Locked;
  // The lock stands for a chapter that has to be completed first. Missing garage power has an icon of its own.
  chainLockedIcon->SetActive(isChainLocked && chain->Data()->userLevelRequired <= 1);
}

void CarRestrictionInfoPanel::SetOpenToAllText(Row<DCopy> text) {
  openToAllCarsLabel->object->Get<TranslationElement>()->SetTranslationID(text->id);
}
void CarRestrictionInfoPanel::ShowLoanCar() { SetOpenToAllText(UICopy::ChainEvent_LoanCar()); }

void CarRestrictionInfoPanel::ClearRestrictions() {
  for (auto& panel : carPanels) panel->object->Destroy();
  carPanels.clear();
  ownsRequiredKind = false;
  carPanelToClone->object->SetActive(false);
  requiresSpecificCarLabel->object->SetActive(false);
  garageLevelContainer->SetActive(false);
}

// ---- required types and rarities: white if the player owns such a car, otherwise red

template <class Predicate> static bool OwnsCar(Predicate predicate) {
  return std::ranges::any_of(
      Storage::User().GarageData().StoredCars(), [&](auto& entry) { return predicate(*entry.second->DCar()); });
}

Ref<CarTypePanel> CarRestrictionInfoPanel::AddPanel() {
  if (carPanels.size() >= maxPanels) return nullptr;  // no room for it
  const Ref<CarTypePanel> panel = carPanelToClone->object->Copy(carPanelToClone->object->Parent())->Get<CarTypePanel>();
  panel->object->SetActive(true);
  carPanels.push_back(panel);
  return panel;
}

void CarRestrictionInfoPanel::AddCarTypeRestriction(eCarType type) {
  const Ref<CarTypePanel> panel = AddPanel();
  if (!panel) return;
  const bool isOwned = OwnsCar([type](const DCar& car) { return car.carType == type; });
  ownsRequiredKind |= isOwned;
  panel->SetCarType(type);
  panel->SetTypeColor(isOwned ? UIColors::Font_White : UIColors::Font_Red);
}

void CarRestrictionInfoPanel::AddCarRarityRestriction(eRarity rarity) {
  const Ref<CarTypePanel> panel = AddPanel();
  if (!panel) return;
  const bool isOwned = OwnsCar([rarity](const DCar& car) { return car.rarity == rarity; });
  ownsRequiredKind |= isOwned;
  panel->SetCarRarity(rarity, isOwned ? UIColors::Font_White : UIColors::Font_Red);
}

void CarRestrictionInfoPanel::SetRequiresSpecificCar(Row<DCar> car) {
  requiresSpecificCarLabel->SetText("<b>" + UICopy::Setup_DailyChallenge_Requires_Specific_Car()->copy() + "</b>\n " +
      car->GetModelAndManufacturer({.boldModel = true}));
  requiresSpecificCarLabel->object->SetActive(true);
}

void CarRestrictionInfoPanel::ColorByOwnedCars() {
  if (carPanels.empty()) return;
  for (auto& label : {openToAllCarsLabel, requiresSpecificCarLabel})
    label->SetColor(ownsRequiredKind ? UIColors::Font_White : UIColors::Font_Red);
}
