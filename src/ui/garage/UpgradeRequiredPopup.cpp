#include "ui/garage/UpgradeRequiredPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserCarData.h"
#include "game/race/modes/DGameMode.h"
#include "game/services/DeepLinkingHelper.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/home/HomeHistoryTag.h"

using namespace engine;

REGISTER(UpgradeRequiredPopup);

void UpgradeRequiredPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(playerPILabel);
  FIELD(racePILabel);
  CALL(OnVisitGaragePressed);
  CALL(ClosePopup);
}

Ref<UpgradeRequiredPopup> UpgradeRequiredPopup::ShowUpgradeRequiredPopup(
    int playerPI, int racePI, Row<DRace> race, ClosedCallback popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<UpgradeRequiredPopup>(UIPopupType::Races_UpgradeRequired, true, false);
  if (!popup) return nullptr;
  popup->race = race;
  popup->playerPILabel->SetText(std::to_string(playerPI));
  popup->racePILabel->SetText(std::to_string(racePI));
  popup->OnInitialise(std::move(popupClosedCallback));
  return popup;
}

void UpgradeRequiredPopup::OnVisitGaragePressed() {
  const Shared<UserCarData> car = race && race->gameMode ? race->gameMode->GetPlayerCarData(race) : nullptr;
  UIPopupManager::CloseAllActivePopups();
  DeepLinkingHelper::DeepLinkToScreen(
      UIScreenType::Home, HomeHistoryTag{MainNavModules::Garage, car ? std::any(car->DCar()) : std::any()}, false);
}
