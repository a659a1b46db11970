#pragma once
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"

namespace UI::Popups {

// A player chooses a name and a face.
class NameGeneratorPopup : public UIPopupBase {
 public:
  static void ShowNameGeneratorPopup(const ClosedCallback&, bool) { engine::NotBuilt("NameGeneratorPopup::ShowNameGeneratorPopup"); }    // may go back
};

}  // namespace UI::Popups
