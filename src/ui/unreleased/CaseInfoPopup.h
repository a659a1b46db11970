#pragma once
#include "game/data/store/DCase.h"
#include "ui/cases/CasesToWinPopup.h"

namespace UI::Popups {

// Not used by the game yet; --demo popups:case opens it. Lists the cases that an event awards, and how to win them: a series awards
// one case per chapter, a challenge the cases of its leaderboard. A tap on a case shows its contents.
class CaseInfoPopup : public CasesToWinPopup {
 public:
  static engine::Ref<CaseInfoPopup> ShowCaseInfoPopup(engine::Shared<EventInfo> event, ClosedCallback closed);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(const EventInfo& event);
  void ShowLeaderboardPrizes(const EventInfo& event);
  void ShowCase(Row<DCase> dCase);
  void OnCaseClick() { ShowContent(prize, caseImage->rect.Position()); }
  Row<DCase> prize;  // the large case: that of the chapter, or that of the leaderboard's first prize
  engine::Ref<engine::TextLabel> caseName;
  engine::Ref<engine::TextLabel> requirement;  // "Complete the chapter"
  engine::Ref<engine::TextLabel> condition;    // whether it is met: "Incomplete"
  engine::Ref<KovraButton> caseButton;
};

}  // namespace UI::Popups
