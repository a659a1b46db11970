#include "ui/account/LoggedInAnotherDevicePopup.h"
#include "engine/core/Register.h"

REGISTER(LoggedInAnotherDevicePopup);

void LoggedInAnotherDevicePopup::OpenWith(const std::any&, ClosedCallback closed) {
  trackingTitleText = "Logged into another device";
  trackingConfirmText = "Use this device";
  OnInitialise(std::move(closed));
}
