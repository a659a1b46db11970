#include "ui/account/LoggedInAnotherDevicePopup.h"
#include "engine/core/Register.h"

REGISTER(LoggedInAnotherDevicePopup);

void LoggedInAnotherDevicePopup::OpenWith(const std::any& /*settings*/, ClosedCallback closed) {
  // These texts are for analytics; the template has those for players.
  trackingTitleText = "Logged into another device";
  trackingConfirmText = "Use this device";
  OnInitialise(std::move(closed));
}
