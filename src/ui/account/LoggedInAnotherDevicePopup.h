#pragma once
#include "toolkit/framework/MessagePopup.h"

// The account has been taken over by another device; this one can take it back. There is no other way out.
class LoggedInAnotherDevicePopup : public UI::Popups::MessagePopup {
 public:
  // none: it is open
  static engine::Ref<LoggedInAnotherDevicePopup> ShowLoggedAnotherDevicePopup(ClosedCallback popupClosedCallback);
  void HandleBackButton() override {}
};
