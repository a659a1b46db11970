#pragma once
#include "toolkit/framework/MessagePopup.h"

// The account has been taken over by another device; this one can take it back. There is no other way out.
class LoggedInAnotherDevicePopup : public UI::Popups::MessagePopup {
 public:
  void OpenWith(const std::any&, ClosedCallback closed) override;
  void HandleBackButton() override {}
};
