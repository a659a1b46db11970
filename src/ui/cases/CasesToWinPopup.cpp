#include "ui/cases/CasesToWinPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CaseInfoTooltip.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseInfoItem);

// ---- a prize

void CaseInfoItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(caseImage);
  FIELD(caseName);
  FIELD(rankRange);
}
void CaseInfoItem::AtCreation() {
  const Ref<KovraButton> button = object->Get<KovraButton>();
  button->onPressDown.Add<&CaseInfoTooltipManager::HideForNextTap>();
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

// ---- the popup

void CasesToWinPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(caseImage);
  FIELD(caseInfoPrefab);
  FIELD(closeButton);
}
void CasesToWinPopup::AtDestruction() {
  Assets::UnloadResourcesTexture(caseImage);
  UIPopupBase::AtDestruction();
}

Row<DPrize> CasesToWinPopup::AddPrizes(const EventInfo& event, size_t maxItems) {
  caseInfoPrefab->object->SetActive(false);
  const auto* challenge = dynamic_cast<const ChallengeInfo*>(&event);
  if (!challenge) return nullptr;
  const Row<DPrizeTier> tier = challenge->DChallenge()->FindTier(challenge->TierID(), /*allowFallback=*/true);
  if (!tier || tier->rewardLevels.empty()) return nullptr;
  for (size_t i = 0; i < std::min(maxItems, tier->rewardLevels.size()); ++i) {
    const Ref<CaseInfoItem> item = caseInfoPrefab->object->Copy(caseInfoPrefab->object->Parent())->Get<CaseInfoItem>();
    item->object->SetActive(true);
    item->SetData(tier->rewardLevels[i]);
    item->OnCaseClick = To<&CasesToWinPopup::OnItemClick>(this);
  }
  return tier->rewardLevels.front();
}

// ---- the contents of a case

void CasesToWinPopup::OnItemClick(Ref<CaseInfoItem> item) { ShowContent(item->Prize()->Case(), item->rect.Position()); }

void CasesToWinPopup::ShowContent(Row<DCase> dCase, Vector3 position) {
  if (dCase) CaseInfoTooltipManager::Show(*dCase, position, Panel()->object->Parent(), CaseInfoTooltip::Direction::Up);
}

void CasesToWinPopup::AtPointerDown(PointerEvent&) { CaseInfoTooltipManager::Hide(); }

void CasesToWinPopup::OnPopupClosed() {
  CaseInfoTooltipManager::Hide();
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
