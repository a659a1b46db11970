#include "ui/cases/CasePrizesPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseInfoTooltip.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseInfoItem);
REGISTER(CasePrizesPopup);

// ---- a prize

void CaseInfoItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(caseImage);
  FIELD(caseName);
  FIELD(rankRange);
}
void CaseInfoItem::AtCreation() {
  const Ref<KovraButton> button = object->Get<KovraButton>();
  button->onPressDown.Add<&CaseInfoTooltipManager::HideForNextTap>();  // hides the tooltip, so that this tap can open the new one
  button->onClick.Add<&CaseInfoItem::OnClick>(this);
}

void CaseInfoItem::AtDestruction() { Assets::UnloadResourcesTexture(caseImage); }

void CaseInfoItem::SetData(Row<DPrize> to) {
  prize = to;
  const Row<DCase> dCase = prize->Case();
  caseImage->SetTexture(dCase->GetTexture());
  caseName->SetText(dCase->GetCopyText());
  std::string ranks = DPrize::GetPositionExtension(prize->firstRank);
  if (prize->lastRank != prize->firstRank) ranks += " - " + DPrize::GetPositionExtension(prize->lastRank);
  rankRange->SetText(ranks);
}

// ---- popups with cases that can be won

void CasesToWinPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(caseImage);
  FIELD(caseInfoPrefab);
  FIELD(closeButton);
}

Row<DPrize> CasesToWinPopup::AddPrizes(const EventInfo& event, size_t maxItems) {
  caseInfoPrefab->object->SetActive(false);
  const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event);
  if (!challenge) return nullptr;
  const Row<DPrizeTier> tier = challenge->DChallenge()->FindTierOrFirst(challenge->TierID());
  if (!tier || tier->rewardLevels.empty()) return nullptr;
  for (size_t i = 0; i < std::min(maxItems, tier->rewardLevels.size()); ++i) {
    const Ref<CaseInfoItem> item = caseInfoPrefab->object->Copy(caseInfoPrefab->object->Parent())->Get<CaseInfoItem>();
    item->object->SetActive(true);
    item->SetData(tier->rewardLevels[i]);
    item->OnCaseClick = To<&CasesToWinPopup::OnItemClick>(this);
  }
  return tier->rewardLevels.front();
}

void CasesToWinPopup::ShowContent(Row<DCase> dCase, Vector3 position) {
  if (dCase) CaseInfoTooltipManager::Show(*dCase, position, Panel()->object->Parent(), CaseInfoTooltip::Direction::Up);
}
void CasesToWinPopup::OnItemClick(Ref<CaseInfoItem> item) { ShowContent(item->Prize()->Case(), item->rect.Position()); }
void CasesToWinPopup::AtPointerDown(PointerEvent&) { CaseInfoTooltipManager::Hide(); }
void CasesToWinPopup::OnPopupClosed() {
  CaseInfoTooltipManager::Hide();
  UIPopupBase::OnPopupClosed();
}
void CasesToWinPopup::AtDestruction() {
  Assets::UnloadResourcesTexture(caseImage);
  UIPopupBase::AtDestruction();
}

// ---- the prizes of a challenge's round

void CasePrizesPopup::AtCreation() {
  CasesToWinPopup::AtCreation();
  closeButton->onClick.Add<&CasePrizesPopup::OnCloseClick>(this);
}

Ref<CasePrizesPopup> CasePrizesPopup::ShowCasePrizesPopup(Shared<EventInfo> event, ClosedCallback closed) {
  if (!event) return nullptr;
  const auto popup = UIPopupManager::CreatePopup<CasePrizesPopup>(UIPopupType::CasePrizes);
  if (!popup) return nullptr;
  popup->event = event;
  popup->ShowPrizes();
  popup->OnInitialise(std::move(closed));
  return popup;
}

void CasePrizesPopup::ShowPrizes() {
  const Row<DPrize> first = AddPrizes(*event, maxPrizes);
  if (first) caseImage->SetTexture(first->Case()->GetTexture());
}

void CasePrizesPopup::OnCloseClick() {
  if (const Row<DGameMode> mode = event->GameMode(); mode && mode->GameMode() == eGameMode::Challenge)
    Data_Common::Tracking().Event_Race()->LogEvent(
        {.category = {"Challenge", mode->GetEnglishSplit(0), "Leaderboard"}, .action = {"Close"}});
  ClosePopup();
}

}  // namespace UI::Popups
