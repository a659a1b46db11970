#pragma once
#include "ui/cases/CasesToWinPopup.h"

namespace UI::Popups {

// Lists the cases that the best players of a challenge win. The challenge's leaderboard opens it.
class CasePrizesPopup : public CasesToWinPopup {
 public:
  // Returns null if the popup can't open, or if `event` is null: the server may not have sent it yet.
  static engine::Ref<CasePrizesPopup> ShowCasePrizesPopup(engine::Shared<EventInfo> event, ClosedCallback closed = {});
  void AtCreation() override;

 private:
  void Show(engine::Shared<EventInfo> shownEvent);
  void OnCloseClick();
  engine::Shared<EventInfo> event;
};

}  // namespace UI::Popups
