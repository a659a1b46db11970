/*
 * Fills a panel with the conditions for entering an event. SetCarRestriction first removes what an
 * earlier call left behind, then fills the parts for cars, garage power and event icons, so one
 * panel can be reused for another event or round. ShowLoanCar and ColorRequiredModel change labels
 * that this call has set up, so they have to follow it. The colors come from RequirementColor,
 * which searches the player's stored cars.
 */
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
  ShowPermittedCars(restriction);
  ShowMissingGaragePower(garageLevelRequired);
  ShowEventIcons(event);
}

void CarRestrictionInfoPanel::ClearRestrictions() {
  for (auto& panel : carPanels) panel->object->Destroy();
  carPanels.clear();
  carPanelToClone->object->SetActive(false);
  // Hidden here because SetRequiresSpecificCar only ever shows the label. Otherwise the model of
  // an earlier event would stay visible.
  requiresSpecificCarLabel->object->SetActive(false);
}

// ---- the permitted cars

void CarRestrictionInfoPanel::ShowPermittedCars(const CarRestriction& restriction) {
  openToAllCarsLabel->object->SetActive(!restriction.HasAnyRestrictions());
  SetOpenToAllText(UICopy::Setup_DailyChallenge_Open_To_All());  // the previous event may have lent a car

  // A restriction that names only models leaves this layout hidden, since models go to
  // requiresSpecificCarLabel.
  carTypesLayoutHoriz->SetActive(!restriction.carTypes.empty() || !restriction.carRarities.empty());
  // Types take the places first: with two types and one rarity, both panels show types and the
  // rarity is dropped.
  for (eCarType type : restriction.carTypes) AddCarTypeRestriction(type);
  for (eRarity rarity : restriction.carRarities) AddCarRarityRestriction(rarity);

  // There is room for one model. If several are permitted, the last one that the game knows is shown.
  for (auto& id : restriction.carIds)
    if (const Row<DCar> car = Data_Cars::car().Item(id).Get()) SetRequiresSpecificCar(car);
}

void CarRestrictionInfoPanel::SetOpenToAllText(Row<DCopy> text) {
  openToAllCarsLabel->object->Get<TranslationElement>()->SetTranslationID(text->id);
}
void CarRestrictionInfoPanel::ShowLoanCar() { SetOpenToAllText(UICopy::ChainEvent_LoanCar()); }

// Returns white if the player owns a car that meets the requirement, otherwise red.
static Color RequirementColor(const ICarFilter& required) {
  // An empty garage matches nothing and therefore gives red.
  const bool isOwned = std::ranges::any_of(
      Storage::User().GarageData().StoredCars(), [&](auto& entry) { return required.Match(entry.second->DCar()); });
  return isOwned ? UIColors::Font_White : UIColors::Font_Red;
}

Ref<CarTypePanel> CarRestrictionInfoPanel::AddPanel() {
  if (carPanels.size() >= maxPanels) return nullptr;
  // The copy gets the template's parent, so it joins the same layout.
  const Ref<CarTypePanel> panel = carPanelToClone->object->Copy(carPanelToClone->object->Parent())->Get<CarTypePanel>();
  panel->object->SetActive(true);
  // The list serves twice: its size enforces maxPanels, and ClearRestrictions destroys exactly the
  // panels in it.
  carPanels.push_back(panel);
  return panel;
}

void CarRestrictionInfoPanel::AddCarTypeRestriction(eCarType type) {
  const Ref<CarTypePanel> panel = AddPanel();
  if (!panel) return;
  panel->SetCarType(type);
  panel->SetTypeColor(RequirementColor(TypeCarFilter(type)));
}
void CarRestrictionInfoPanel::AddCarRarityRestriction(eRarity rarity) {
  if (const Ref<CarTypePanel> panel = AddPanel()) panel->SetCarRarity(rarity, RequirementColor(RarityCarFilter(rarity)));
}

void CarRestrictionInfoPanel::SetRequiresSpecificCar(Row<DCar> car) {
  requiresSpecificCarLabel->SetText("<b>" + UICopy::Setup_DailyChallenge_Requires_Specific_Car()->copy() + "</b>\n " +
      car->GetModelAndManufacturer({.boldModel = true}));
  requiresSpecificCarLabel->object->SetActive(true);
}
// Judges by the whole restriction, not just by the one model on display. The color stays until the
// next call, since SetCarRestriction doesn't reset it.
void CarRestrictionInfoPanel::ColorRequiredModel(const CarRestriction& restriction) {
  requiresSpecificCarLabel->SetColor(RequirementColor(*CarFilters::Create(restriction)));
}

// ---- other requirements

void CarRestrictionInfoPanel::ShowMissingGaragePower(int garageLevelRequired) {
  const int garagePower = Storage::User().PowerLevelTier();
  // Meeting the requirement exactly is enough: if 5 is required, a player with 4 sees the
  // container and a player with 5 doesn't.
  garageLevelContainer->SetActive(garagePower < garageLevelRequired);
  garageLevelLabel->SetText(std::to_string(garageLevelRequired));
  garageDescriptionLabel->SetText(UICopy::SpecialEvents_Garage()->Vars(garageLevelRequired));
}

void CarRestrictionInfoPanel::ShowEventIcons(const Shared<LiveEventInfo>& event) {
  // Without an event both casts give null, which hides both icons.
  communityIcon->SetActive(std::dynamic_pointer_cast<CommunityEventInfo>(event) != nullptr);

  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(event);
  const bool isLocked = chain && chain->State() == ChainEventInfo::EventState::Locked;
  // A required level of 1 counts as no requirement: a locked chain event with level 1 gets the
  // padlock, one with level 3 doesn't.
  const bool requiresGaragePower = chain && chain->Data()->userLevelRequired > 1;
  chainLockedIcon->SetActive(isLocked && !requiresGaragePower);
}
