#include "ui/account/LoggedInAnotherDevicePopup.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIPopupManager.h"

REGISTER(LoggedInAnotherDevicePopup);

engine::Ref<LoggedInAnotherDevicePopup> LoggedInAnotherDevicePopup::ShowLoggedAnotherDevicePopup(
    ClosedCallback popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<LoggedInAnotherDevicePopup>(UIPopupType::LoggedAnotherDevice, true, false);
  if (!popup) {
    CouldNotCreatePopup(popupClosedCallback);
    return nullptr;
  }
  popup->trackingTitleText = "Logged into another device";
  popup->trackingConfirmText = "Use this device";
  popup->Initialise(std::move(popupClosedCallback));
  return popup;
}
