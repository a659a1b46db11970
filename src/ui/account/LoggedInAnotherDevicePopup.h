#pragma once
#include <any>
#include "toolkit/framework/MessagePopup.h"

// Tells the player that another device has taken over the account. The only option is to take it back.
class LoggedInAnotherDevicePopup : public UI::Popups::MessagePopup {
 public:
  void OpenWith(const std::any& settings, ClosedCallback closed) override;
  void HandleBackButton() override {}  // the player has to press the button
};
