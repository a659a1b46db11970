#pragma once
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"

namespace UI::Popups {

// The player's settings.
class SettingsPopup : public UIPopupBase {
 public:
  static void ShowSettingsPopup(const ClosedCallback&) { engine::NotBuilt("SettingsPopup::ShowSettingsPopup"); }
};

}  // namespace UI::Popups
