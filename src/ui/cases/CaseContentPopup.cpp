/*
 * Fills the popup for a case in a slot or in the store. Both paths use ShowCase, which sets
 * caseData and shows the contents. For a slot, ShowSlotState then picks the buttons and times by
 * what the slots are doing, and runs again when that changes. For a store item, ShowPrice takes
 * that role. The paths share one timer, which follows this case's countdown, another case's
 * countdown or the end of a sale, and which is removed when the popup closes.
 */
#include "ui/cases/CaseContentPopup.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/data/store/DRewardable.h"
#include "game/meta/cases/CaseRewardGenerator.h"
#include "game/meta/cases/PendingCase.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/AdsManager.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/cases/CardRarityUI.h"
#include "ui/settings/HelpShiftInfoButton.h"
#include "ui/store/BuyButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseContentPopup);

void CaseContentPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(caseName);
  FIELD(timeText);
  FIELD(timeCaption);
  FIELD(costText);
  FIELD(cashLabel);
  FIELD(cashAmount);
  FIELD(cardAmount);
  FIELD(watchVideoText);
  FIELD(caseImage);
  FIELD(currencyImage);
  FIELD(caseSmoke);
  FIELD(startUnlockButton);
  FIELD(openNowPanel);
  FIELD(watchAdButton);
  FIELD(tutorialFreeButton);
  FIELD(otherUnlockInProgress);
  FIELD(popupArrow);
  FIELD(containsContainer);
  FIELD(cardRarityToClone);
  FIELD(chanceOfContainer);
  FIELD(chanceOfCard);
  FIELD(infoButton);
  FIELD(storeNote);
  FIELD(confirmPurchaseButton);
  // The handler of confirmPurchaseButton isn't in this list, because InitialiseStore attaches it
  // in code.
  CALL(OnStartUnlockCaseClicked);
  CALL(OnOpenNowClicked);
  CALL(OnClickWatchAd);
  CALL(Tutorial_OnOpenFreeClicked);
  CALL(ButtonClose);
}

Ref<CaseContentPopup> CaseContentPopup::Create(const ClosedCallback& closed) {
  const Ref<CaseContentPopup> popup = UIPopupManager::CreatePopup<CaseContentPopup>(UIPopupType::CaseContent);
  if (popup) popup->OnInitialise(closed);
  return popup;
}

Ref<CaseContentPopup> CaseContentPopup::ShowCaseContentPopup(int slot, ClosedCallback closed) {
  // The slot is checked before anything is created, because Initialise uses the slot's case
  // without a check of its own.
  const Ref<CaseContentPopup> popup = Cases().IsSlotFilled(slot) ? Create(closed) : nullptr;
  if (popup) popup->Initialise(slot);
  return popup;
}

Ref<CaseContentPopup> CaseContentPopup::ShowCaseContentPopup(Shared<StoreCaseItemData> item, ClosedCallback closed) {
  const Ref<CaseContentPopup> popup = Create(closed);
  if (popup) popup->InitialiseStore(item);
  return popup;
}

void CaseContentPopup::Initialise(int slot) {
  // Has to be set first, as the arrow, the slot state and the tutorial all read it. Likewise,
  // ShowCase has to come before SetArticle, ShowSlotState and CheckCasesTutorial, which read
  // caseData.
  caseSlot = slot;
  const Shared<PendingCase> pendingCase = Cases().GetSlotCase(slot);
  ShowCase(pendingCase->Case, pendingCase->CaseLeagueBonus());
  storeNote->SetActive(false);
  confirmPurchaseButton->object->SetActive(false);
  PointArrowAtSlot();
  SetArticle();
  ShowSlotState();
  CheckCasesTutorial();
}

void CaseContentPopup::PointArrowAtSlot() {
  // Positions of the slots below the popup, in units from the middle of the screen
  constexpr float firstSlotX = -400;
  constexpr float slotDistance = 260;
  constexpr float minArrowX = -380;  // further left, the arrow would extend beyond the panel
  // Slot 0 gives -400, which is limited to -380. Slot 1 gives -400 + 260 = -140 and is used as it
  // is. The height of the arrow stays as the template has it.
  const float slotX = firstSlotX + float(caseSlot) * slotDistance;
  popupArrow->SetAnchoredPosition({std::max(slotX, minArrowX), popupArrow->AnchoredPosition().y});
}

void CaseContentPopup::InitialiseStore(Shared<StoreCaseItemData> item) {
  storeItem = item;
  ShowCase(item->Case, /*bonus=*/nullptr);
  const Ref<SceneObject> slotElements[] = {
      startUnlockButton->object,
      openNowPanel,
      tutorialFreeButton->object,
      otherUnlockInProgress,
      timeText->object,
      timeCaption->object,
      popupArrow->object,
  };
  // ShowSlotState doesn't run for a case in the store, so the elements that belong to a slot have
  // to be switched off here.
  for (const Ref<SceneObject>& element : slotElements) element->SetActive(false);

  infoButton->SetArticle(item->Data->supportArticle);
  storeNote->SetActive(true);
  confirmPurchaseButton->object->SetActive(true);
  confirmPurchaseButton->SetPressedCallback(To<&CaseContentPopup::OnConfirmPurchaseButtonPressed>(this));
  ShowPrice();
}

void CaseContentPopup::ShowPrice() {
  const StoreCostData& cost = storeItem->Cost;
  const std::optional<StoreSaleData>& sale = storeItem->Sale;
  if (cost.Type == eCurrencyType::IAP) confirmPurchaseButton->SetPrice(storeItem->Data->PriceString(), eCurrencyType::IAP);
  else confirmPurchaseButton->SetPrice(cost);
  confirmPurchaseButton->SetSale(sale);
  confirmPurchaseButton->ShowSaleBanner(sale);
  // Without a sale, no timer is needed. With one, its end leads back to this method through
  // OnSaleTimerExpired if EndSale returns true, and the price and banner are set again from
  // storeItem.
  if (sale)
    CountdownTimersManager::SetTimer(timer, sale->EndTime, {.onTimerExpired = To<&CaseContentPopup::OnSaleTimerExpired>(this)});
}

void CaseContentPopup::OnSaleTimerExpired() {
  if (storeItem->EndSale()) ShowPrice();
}

void CaseContentPopup::ShowCase(Row<DCase> dCase, Row<DVersusBonus> bonus) {
  caseData = dCase;
  caseImage->SetTexture(caseData->GetTexture());
  caseName->SetText(caseData->GetCopyText());
  ShowContents(bonus);
}

void CaseContentPopup::OnPopupClosed() {
  // The timer's callbacks change labels or close the popup, so they must not go on once it is
  // closed.
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

void CaseContentPopup::AtDestruction() {
  // Releases the texture that ShowCase assigned. This happens at destruction and not in
  // OnPopupClosed, so the image still has its texture after closing.
  Assets::UnloadResourcesTexture(caseImage);
  UIPopupBase::AtDestruction();
}

void CaseContentPopup::AnimateIn() {
  UIPopupBase::AnimateIn();
  engine::RectTransform& imageRect = caseImage->rect;
  // From() turns the given height into the start, so the image drops by twice its own height to
  // where it is now. With a height of 200 and a position of 50, it moves from 450 to 50. Unscaled
  // tweens keep their pace even if the game time is slowed or stopped.
  Tween::AnchorMoveY(&imageRect, imageRect.AnchoredPosition().y + 2 * imageRect.Height(), .4f)
      ->SetEase(Ease::OutBounce)
      ->From()
      ->SetUnscaled();
  // OutBounce first reaches its target after 1/2.75 of its duration, here .4 / 2.75 = .145 s, so
  // the smoke appears when the case first hits the ground and not when it comes to rest.
  Tween::Delay(.15f, To<&CaseContentPopup::AtCaseLanded>(this))->SetUnscaled();
  ResponsiveOrientationTrigger::OnChanged.Add<&CaseContentPopup::OnOrientationChanged>(this);
}

// Stops the animation in which the case drops in, since its target belongs to the old layout. The new layout puts the case in
// place.
void CaseContentPopup::OnOrientationChanged(bool) { Tween::KillAll(&caseImage->rect); }

void CaseContentPopup::AtCaseLanded() {
  // The fade starts from the present alpha, so this has to be set before it. The scale tween has
  // From(), so the smoke grows from half its size to full size while it fades.
  caseSmoke->SetAlpha(.45f);
  Tween::Fade(caseSmoke, 0, .5f)->SetUnscaled();
  Tween::Scale(&caseSmoke->rect, .5f, .5f)->From()->SetUnscaled();
}

// ---- contents

void CaseContentPopup::ShowContents(Row<DVersusBonus> bonus) {
  const auto guaranteed = CaseRewardGenerator::GetGuaranteedContents(*caseData, bonus);
  // There is room for one currency only, and gold takes precedence: if any gold is guaranteed, the
  // cash isn't shown. The plus sign marks the amount as a minimum.
  const bool isGold = guaranteed.gold > 0;
  currencyImage->SetSprite(isGold ? "icon/gold" : "icon/cash");
  cashLabel->SetText((isGold ? UICopy::General_Gold() : UICopy::General_Cash())->copy());
  cashAmount->SetText(StringHelpers::FormatValueCommas(isGold ? guaranteed.gold : guaranteed.cash) + "+");
  cardAmount->SetText("x" + std::to_string(guaranteed.cards));
  PopulateRarity(bonus);
}

// Shows up to three lines: first the rarities that the case is certain to contain, from the lowest on, then higher rarities that it
// may contain.
void CaseContentPopup::PopulateRarity(Row<DVersusBonus> bonus) {
  constexpr size_t maxLines = 3;
  std::vector<std::pair<eRarity, int>> certain;  // rarities that the case certainly contains, with their numbers of cards
  std::vector<eRarity> possible;                 // higher rarities, which the case may contain
  for (int i = int(eRarity::Common); i <= int(eRarity::Legendary); ++i) {
    const auto rarity = eRarity(i);
    const std::optional<int> count = CaseRewardGenerator::GetGuaranteedCards(rarity, *caseData, bonus);
    // No value and 0 differ: without a value the rarity is left out altogether, while 0 means that
    // it may turn up but isn't guaranteed.
    if (!count) continue;
    if (*count > 0) {
      certain.emplace_back(rarity, *count);
      possible.clear();  // shows possible rarities only if they are above all guaranteed rarities
    } else possible.push_back(rarity);
  }

  // Certain rarities take the lines first, and possible ones get what is left. For example, counts
  // of 10, 0, 2, 0 and 0 for successive rarities leave two certain ones. The first 0 was dropped
  // on reaching the 2, and the last two are cut to 3 - 2 = 1 line.
  certain.resize(std::min(certain.size(), maxLines));
  possible.resize(std::min(possible.size(), maxLines - certain.size()));

  // Adds a copy of the template next to it, under the same parent. Nothing here removes earlier
  // copies, so running this twice on one popup would add to the old lines.
  const auto addLine = [](Ref<CardRarityUI> lineToClone, int count, eRarity rarity) {
    lineToClone->object->Copy(lineToClone->object->Parent())->Get<CardRarityUI>()->Init(count, rarity);
  };
  for (auto& [rarity, count] : certain) addLine(cardRarityToClone, count, rarity);
  for (const eRarity rarity : possible) addLine(chanceOfCard, /*count=*/0, rarity);
  containsContainer->SetActive(!certain.empty());
  chanceOfContainer->SetActive(!possible.empty());
  // The templates only serve as sources for the copies and would otherwise appear as additional
  // lines.
  cardRarityToClone->object->SetActive(false);
  chanceOfCard->object->SetActive(false);
}

void CaseContentPopup::SetArticle() {
  // Help articles of assets/server/pages.json
  static const std::map<eCaseType, const char*> articles{
      {eCaseType::RunnerUp, "89"},
      {eCaseType::Common, "54"},
      {eCaseType::Uncommon, "55"},
      {eCaseType::Rare, "51"},
      {eCaseType::Epic, "52"},
      {eCaseType::Legendary, "53"},
      {eCaseType::Tutorial, "56"},
  };
  constexpr const char* generalArticle = "50";
  const auto found = articles.find(caseData->caseType);
  // Types without an entry in the map get the general article.
  infoButton->SetArticle(found != articles.end() ? found->second : generalArticle);
}

CaseContentPopup::SlotState CaseContentPopup::CurrentState() const {
  // A slot is active once its countdown was started and claimable once that has ended, so a slot
  // that is active but not claimable is unlocking. If slot 0 is unlocking, the popup for slot 2
  // gets WaitsForOther, and the one for slot 0 gets Unlocking or, for a tutorial case,
  // UnlockingGift.
  const bool isAnyUnlocking = !Cases().AreAllActiveSlotsClaimable();
  if (!isAnyUnlocking) return SlotState::CanStart;
  const bool isThisUnlocking = Cases().IsSlotActive(caseSlot) && !Cases().IsSlotClaimable(caseSlot);
  if (!isThisUnlocking) return SlotState::WaitsForOther;
  return caseData->caseType == eCaseType::Tutorial ? SlotState::UnlockingGift : SlotState::Unlocking;
}

void CaseContentPopup::ShowSlotState() {
  // Sets each element both on and off by state, so it can run again on an open popup. It does so
  // after the countdown was started and when another case becomes ready.
  const SlotState state = CurrentState();
  const bool isUnlocking = state == SlotState::Unlocking || state == SlotState::UnlockingGift;
  startUnlockButton->object->SetActive(state == SlotState::CanStart);
  tutorialFreeButton->object->SetActive(state == SlotState::UnlockingGift);
  // Gold can also open a case that waits for another one. A gift has its own free button instead
  // of this panel.
  openNowPanel->SetActive(state == SlotState::Unlocking || state == SlotState::WaitsForOther);
  watchAdButton->object->SetActive(isUnlocking && UserSettingsData::GDPR_HasConsented() && AdsManager::IsSupersonicRewardReady());
  otherUnlockInProgress->SetActive(state == SlotState::WaitsForOther);
  timeCaption->SetText((isUnlocking ? UICopy::Rewards_Opening_Now() : UICopy::Rewards_Unlocking_takes())->copy());

  // Only one of the two methods that set the shared timer runs, since a case that waits for
  // another isn't unlocking itself.
  if (state == SlotState::WaitsForOther) UpdateOnceOtherCaseIsReady();
  if (isUnlocking) StartCountdown();
  else ShowWaitingTime();
}

// When the other case is ready, the player can start to unlock this case.
void CaseContentPopup::UpdateOnceOtherCaseIsReady() {
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot)
    if (Cases().IsSlotActive(slot) && !Cases().IsSlotClaimable(slot))
      CountdownTimersManager::SetTimer(
          timer, Cases().GetTimeWhenSlotClaimable(slot), {.onTimerExpired = To<&CaseContentPopup::ShowSlotState>(this)});
}

void CaseContentPopup::ShowWaitingTime() {
  constexpr auto ticksPerHour = float(3600 * Clock::TicksPerSecond);
  timeText->SetText(StringHelpers::FormatTimeGreatestHideZeroUnit(caseData->timeToOpen * 3600));  // from hours to s
  // The countdown hasn't begun, so the price covers the full time. For a case of 3 hours, the text
  // above gets 10,800 s, and the price is worked out from the same time in ticks.
  ShowGoldPrice(int64_t(caseData->timeToOpen * ticksPerHour));
}

void CaseContentPopup::StartCountdown() {
  const int64_t readyTime = Cases().GetTimeWhenSlotClaimable(caseSlot);
  // Each update also recalculates the gold price from the remaining time. At the end the popup
  // closes, as there is nothing left to speed up.
  CountdownTimersManager::SetTimer(timer, readyTime,
      {.label = timeText,
          .onTimerUpdated = To<&CaseContentPopup::OnCaseTimeUpdated>(this),
          .onTimerExpired = To<&CaseContentPopup::ClosePopup>(this)});
  ShowTimeSavedByAdvert(readyTime - UnbiasedTime::Now());
}

void CaseContentPopup::ShowTimeSavedByAdvert(int64_t remainingTicks) {
  const float timeSaved = Data_Common::Settings().Globals()->adTimeReduction * 3600;  // s
  const float remaining = float(remainingTicks) / float(Clock::TicksPerSecond);       // s
  std::string text = UICopy::Garage_WatchVideo()->copy();
  // If the advert covers all of the remaining time, the line with the saving is left out. With a
  // reduction of half an hour, or 1800 s, a case with 1200 s left gets the plain text, and one
  // with 5400 s left also gets the saving.
  const bool opensAtOnce = remaining <= timeSaved;
  if (!opensAtOnce) text += "\n<size=75%>-" + StringHelpers::FormatTimeGreatestHideZeroUnit(timeSaved) + "</size>";
  watchVideoText->SetText(text);
}

void CaseContentPopup::ShowGoldPrice(int64_t remainingTicks) {
  // Kept as well as shown, because the button for opening now and the analytics use the price that
  // was last displayed.
  buyOutGoldCost = DRewardable::CalculateRushCost(remainingTicks);
  costText->SetText("<sprite name=Gold_Black> " + StringHelpers::FormatValueCommas(buyOutGoldCost));
}

}  // namespace UI::Popups
