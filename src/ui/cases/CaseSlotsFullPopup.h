#pragma once
#include "data/sheets/ui/MessagePopup.h"
#include "ui/framework/MessagePopup.h"

// Warns before a race that no slot is free for the case it may win.
class CaseSlotsFullPopup : public UI::Popups::MessagePopup {
 public:
  static engine::Ref<UI::Popups::MessagePopup> ShowCaseSlotsFullPopup(ClosedCallback callback) {
    return ShowMessagePopup(Data_UI::MessagePopup().Race_CaseSlotsFull(), std::move(callback));
  }
};
