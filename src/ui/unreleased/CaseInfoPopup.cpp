/*
 * Shows which cases an event awards, with one large case in front. The type of the event decides
 * the layout: a series shows the case of its current chapter and a condition, other events a list
 * of leaderboard prizes. Both ways end in ShowCase(), which also remembers the case for a tap.
 */
#include "ui/unreleased/CaseInfoPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/events/DPrize.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseInfoPopup);

void CaseInfoPopup::Declare(Declaration& d) {
  CasesToWinPopup::Declare(d);
  FIELD(caseName);
  FIELD(requirement);
  FIELD(condition);
  FIELD(caseButton);
}
void CaseInfoPopup::AtCreation() {
  CasesToWinPopup::AtCreation();
  caseButton->onClick.Add<&CaseInfoPopup::OnCaseClick>(this);
  closeButton->onClick.Add<&UIPopupBase::ClosePopup>(this);
}

// The event must not be null. Returns null if the popup can't be created; closed is then not
// called from here.
Ref<CaseInfoPopup> CaseInfoPopup::ShowCaseInfoPopup(Shared<EventInfo> event, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<CaseInfoPopup>(UIPopupType::CaseInfo);
  if (!popup) return nullptr;
  popup->Show(*event);
  popup->OnInitialise(std::move(closed));
  return popup;
}

void CaseInfoPopup::Show(const EventInfo& event) {
  const auto* series = dynamic_cast<const SpecialEventInfo*>(&event);
  condition->object->SetActive(series != nullptr);
  if (!series) return ShowLeaderboardPrizes(event);
  // The template for the entries of the list isn't needed for a single case.
  caseInfoPrefab->object->SetActive(false);
  // A series awards a single case, so the popup is smaller than in the template, which has room for a list.
  constexpr Vector2 portraitSize(960, 640), landscapeSize(640, 900);  // units
  Panel()->SetSize(IsPortrait() ? portraitSize : landscapeSize);
  requirement->SetText(UICopy::Popup_CaseInfo_Race_Complete()->copy());
  condition->SetText(UICopy::General_Incomplete()->copy());  // the current chapter is never complete
  // Without a current chapter, no case is set, and picture and name stay as they are in the
  // template.
  if (const Row<DLadderRound> chapter = series->CurrentRound()) ShowCase(chapter->GetRoundReward());
}

void CaseInfoPopup::ShowLeaderboardPrizes(const EventInfo& event) {
  requirement->SetText(UICopy::Popup_CaseInfo_Challenge_Leaderboard()->Vars(event.GameMode()->NameSplit()));
  // SIZE_MAX lifts the limit on the list. The first prize comes back, so that its case can also be
  // shown large.
  const Row<DPrize> firstPrize = AddPrizes(event, /*maxItems=*/SIZE_MAX);
  if (firstPrize) ShowCase(firstPrize->Case());
}

void CaseInfoPopup::ShowCase(Row<DCase> dCase) {
  // Stored before the check, so that a tap refers to the same case as this call, even if it is
  // null.
  prize = dCase;
  if (!prize) return;
  caseImage->SetTexture(prize->GetTexture());
  caseName->SetText(prize->GetCopyText());
}

}  // namespace UI::Popups
