#pragma once
#include "engine/core/NotBuilt.h"
#include "race/modes/DSpecialEvent.h"
#include "ui/framework/UIPopupBase.h"
namespace UI::Popups {
class RacesPopup : public UIPopupBase {
 public:
  static engine::Ref<RacesPopup> ShowRacesPopup(Row<DSpecialEvent>, ClosedCallback) { return engine::NotBuilt("RacesPopup::ShowRacesPopup"); }
};
}
