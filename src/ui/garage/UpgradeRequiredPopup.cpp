/*
 * Shows the performance index of the player's car beside the one that the race requires, and leads
 * to the garage. OpenWith has to run before the garage button is pressed, since it stores the race
 * from which the car is found. Its argument must hold an UpgradeRequired, or the cast throws.
 */
#include "ui/garage/UpgradeRequiredPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "game/race/modes/GaragePopupSettings.h"
#include "game/services/DeepLinkingHelper.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

REGISTER(UpgradeRequiredPopup);

void UpgradeRequiredPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(playerPILabel);
  FIELD(racePILabel);
  CALL(OnVisitGaragePressed);
  CALL(ClosePopup);
}

void UpgradeRequiredPopup::OpenWith(const std::any& argument, ClosedCallback closed) {
  const auto& required = std::any_cast<const UpgradeRequired&>(argument);
  race = required.race;
  playerPILabel->SetText(std::to_string(required.playerPI));
  racePILabel->SetText(std::to_string(race->requiredPI));
  OnInitialise(std::move(closed));
}

void UpgradeRequiredPopup::OnVisitGaragePressed() {
  const Shared<UserCarData> car = race->gameMode ? race->gameMode->GetPlayerCarData(race) : nullptr;
  HomeHistoryTag garage{.index = MainNavModules::Garage};
  if (car) garage.tag = car->DCar();
  // The car is looked up before this call, because it closes this popup too, and race is a member
  // of it.
  UIPopupManager::CloseAllActivePopups();
  DeepLinkingHelper::DeepLinkToScreen(UIScreenType::Home, garage);  // unlike GoHome, this also works on the home screen
}
