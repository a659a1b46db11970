#pragma once
#include "game/data/store/DCase.h"
#include "ui/cases/CasePrizesPopup.h"

namespace UI::Popups {

// What an event can win, and for what: a chapter of a series its case, a challenge those of its board. A tap on one tells what is
// in it. No moment of the game opens it; --demo popups:case does.
class CaseInfoPopup : public CasesToWinPopup {
 public:
  static engine::Ref<CaseInfoPopup> ShowCaseInfoPopup(engine::Shared<EventInfo> event, ClosedCallback closed);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(const EventInfo& event);
  void ShowBoard(const EventInfo& event);
  void ShowCase(Row<DCase> of);
  void OnCaseClick() { ShowContent(prize, caseImage->rect.Position()); }
  Row<DCase> prize;  // the first
  engine::Ref<engine::TextLabel> caseName, requirement, condition;
  engine::Ref<KovraButton> caseButton;
};

}  // namespace UI::Popups
