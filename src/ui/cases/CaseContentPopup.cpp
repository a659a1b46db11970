#include "ui/cases/CaseContentPopup.h"
#include "boot/Assets.h"
#include "data/sheets/ui/Copy.h"
#include "data/sheets/ui/TutorialPopup.h"
#include "data/store/DRewardable.h"
#include "data/versus/DVersusBonus.h"
#include "engine/core/Register.h"
#include "meta/cases/PendingCase.h"
#include "profile/Profile.h"
#include "profile/UnbiasedTime.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "profile/UserInventoryData.h"
#include "profile/UserTutorialData.h"
#include "profile/server/ErrorCode.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/home/Header.h"
#include "ui/store/BuyButton.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseContentPopup);

void CaseContentPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(caseName); FIELD(timeText); FIELD(timeCaption); FIELD(costText); FIELD(cashAmount); FIELD(cardAmount); FIELD(rarities); FIELD(caseImage);
  FIELD(currencyImage); FIELD(startUnlockButton); FIELD(openNowButton); FIELD(tutorialFreeButton); FIELD(otherUnlockInProgress);
  FIELD(storeNote); FIELD(confirmPurchaseButton);
  CALL(OnStartUnlockCaseClicked); CALL(OnOpenNowClicked); CALL(Tutorial_OnOpenFreeClicked); CALL(ButtonClose);
}

Ref<CaseContentPopup> CaseContentPopup::Create(const ClosedCallback& closed) {
  const Ref<CaseContentPopup> popup = UIPopupManager::CreatePopup<CaseContentPopup>(UIPopupType::CaseContent, true, false);
  popup ? popup->OnInitialise(closed) : CouldNotCreatePopup(closed);
  return popup;
}
Ref<CaseContentPopup> CaseContentPopup::ShowCaseContentPopup(int slot, ClosedCallback closed) {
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
  caseSlot = slot;
  ShowCase(Cases().GetSlotCase(slot)->Case);
  storeNote->SetActive(false), confirmPurchaseButton->object->SetActive(false);
  ShowVariant(), CheckCasesTutorial();
}

void CaseContentPopup::InitialiseStore(Shared<StoreCaseItemData> item) {
  storeItem = item;
  ShowCase(item->Case);
  for (Ref<SceneObject> ofSlots : {Ref(startUnlockButton->object), Ref(openNowButton->object), Ref(tutorialFreeButton->object), otherUnlockInProgress,
                                   Ref(timeText->object), Ref(timeCaption->object)}) ofSlots->SetActive(false);
  storeNote->SetActive(true), confirmPurchaseButton->object->SetActive(true);
  confirmPurchaseButton->SetPrice(item->Cost), confirmPurchaseButton->SetSale(item->Sale), confirmPurchaseButton->ShowSaleBanner(item->Sale);
  confirmPurchaseButton->SetPressedCallback(To<&CaseContentPopup::OnConfirmPurchaseButtonPressed>(this));
}

void CaseContentPopup::ShowCase(Row<DCase> dCase) {
  caseData = dCase;
  caseImage->SetTexture(caseData->GetTexture());
  caseName->SetText(caseData->GetCopyText());
  ShowContents();
}

void CaseContentPopup::OnPopupClosed() {
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}
void CaseContentPopup::AtDestruction() {
  Assets::UnloadResourcesTexture(caseImage);
  UIPopupBase::AtDestruction();
}
void CaseContentPopup::AnimateIn() {
  UIPopupBase::AnimateIn();
  engine::RectTransform& place = caseImage->rect;
  Tween::AnchorMoveY(&place, place.AnchoredPosition().y + 2 * place.Height(), .4f)->SetEase(Ease::OutBounce)->From()->SetUnscaled();
}

// ---- what it shows

void CaseContentPopup::ShowContents() {
  const Row<DVersusBonus> bonus = DVersusBonus::GetPlayerVersusBonus();
  const float more = bonus ? float(bonus->bonusSummary) / 100 + 1 : 1;
  const bool isGold = caseData->guaranteedGold > 0;
  currencyImage->SetSprite(isGold ? "icon/gold" : "icon/cash");
  cashAmount->SetText(StringHelpers::FormatValueCommas(std::nearbyint(more * float(isGold ? caseData->guaranteedGold : caseData->guaranteedCash))) + "+");
  cardAmount->SetText("x" + std::to_string(int(more * float(caseData->totalCards))));
  static constexpr const char* colours[] = {"#9FABB8", "#60C360", "#2BACFF", "#B45CFF", "#FFDA00"};
  std::string list;
  for (int rarity = int(eRarity::Common); rarity <= int(eRarity::Legendary); ++rarity)
    if (const int most = caseData->GetCardsAmountOfRarity(eRarity(rarity)); most > 0)
      list += (list.empty() ? "" : "   ") + std::string("<color=") + colours[rarity] + ">x" + std::to_string(most) + " " + Data_UI::Copy().General_Rarity()->Item(rarity) + "</color>";
  rarities->SetText(list);
}

void CaseContentPopup::ShowVariant() {
  const bool isFree = Cases().AreAllActiveSlotsClaimable(), isMine = !isFree && Cases().IsSlotActive(caseSlot) && !Cases().IsSlotClaimable(caseSlot);
  const bool isGift = isMine && caseData->caseType == eCaseType::Tutorial;
  startUnlockButton->object->SetActive(isFree);
  tutorialFreeButton->object->SetActive(isGift);
  openNowButton->object->SetActive(!isFree && !isGift);
  otherUnlockInProgress->SetActive(!isFree && !isMine);
  const float hours = caseData->timeToOpen;
  timeCaption->SetText((isMine ? Data_UI::Copy().Rewards_Opening_Now() : Data_UI::Copy().Rewards_Unlocking_takes())->copy());
  if (isMine) return StartCountdown();
  timeText->SetText(StringHelpers::FormatTimeGreatestHideZeroUnit(hours * 3600));
  OnCaseTimeUpdated(hours * 3600, int64_t(hours * 3.6e10f));
}

void CaseContentPopup::StartCountdown() {
  CountdownTimersManager::SetTimer(timer, Cases().GetTimeWhenSlotClaimable(caseSlot), timeText, To<&CaseContentPopup::OnCaseTimeUpdated>(this),
                                   To<&CaseContentPopup::ButtonClose>(this));
}
void CaseContentPopup::OnCaseTimeUpdated(float, int64_t ticks) {
  costText->SetText("<sprite name=Gold_Black> " + StringHelpers::FormatValueCommas(DRewardable::CalculateRushCost(ticks)));
}

// ---- the tutorial leads through it

bool CaseContentPopup::IsTutorial() {
  return Tutorials().IsTutorialInProgress(Tutorial::VersusRace1) || Tutorials().IsTutorialInProgress(Tutorial::VersusRace2);
}

void CaseContentPopup::CountForTutorial() {
  using enum Tutorial;
  UserTutorialData& tutorials = Tutorials();
  if (tutorials.IsTutorialInProgress(VersusRace1))
    tutorials.SetTutorialComplete(VersusRace1), tutorials.SetTutorialProgress(VersusRace2, 1, false), tutorials.SetTutorialProgress(Upgrade, 1, false);
  else if (tutorials.IsTutorialInProgress(VersusRace2)) tutorials.SetTutorialComplete(VersusRace2), tutorials.SetTutorialProgress(EndlessTakedown, 1, false);
}

void CaseContentPopup::CheckCasesTutorial() {
  if (caseData->caseType != eCaseType::Tutorial || !IsTutorial()) return;
  ConversationPopup::CloseFingerPopup();
  if (Cases().IsSlotActive(caseSlot)) return ShowFreeCaseTutorial(0);
  UIPopupManager::DelayPopupShow(ConversationPopup::ShowFingerPopup(false, &startUnlockButton->rect), ConversationPopup::PopupShortDelay);
}

void CaseContentPopup::ShowFreeCaseTutorial(float pointerDelay) {
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true, settings.AllowModalClickToClose = false;
  settings.TutorialSettings = {.TutorialTarget = &tutorialFreeButton->rect, .ShowPointer = true, .ButtonEnabled = true, .PointerDelay = pointerDelay};
  UIPopupManager::DelayPopupShow(ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_VersusFreeCase(), settings),
                                 ConversationPopup::PopupShortDelay);
}

// ---- what is done with it

void CaseContentPopup::OnStartUnlockCaseClicked() {
  Spinner::Show(false, nullptr);
  Cases().ActivateCaseSlot(caseSlot, To<&CaseContentPopup::OnUnlockStarted>(this));
}
void CaseContentPopup::OnUnlockStarted(Row<DServerCall>, int) {
  Spinner::Hide();
  if (IsGone()) return;
  if (caseData->caseType != eCaseType::Tutorial || !IsTutorial()) return ClosePopup();
  ConversationPopup::CloseFingerPopup();
  ShowVariant();
  if (tutorialFreeButton->object->IsActive()) ShowFreeCaseTutorial(1.5f);
  else ClosePopup();
}

void CaseContentPopup::Rush() { Cases().AttemptToClaimSlot(caseSlot, true, To<&CaseContentPopup::OnRushCasePopupOpenNowReturned>(this)); }

void CaseContentPopup::OnOpenNowClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;       // it is being opened already
  Spinner::Show(false, nullptr);
  Header::SetAllowAnimatedCurrencyUpdate(false);
  Rush();
}

// The player is given what it costs.
void CaseContentPopup::Tutorial_OnOpenFreeClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;
  Spinner::Show(false, nullptr);
  Header::SetAllowAnimatedCurrencyUpdate(false);
  if (!IsTutorial()) return Rush();
  const int cost = DRewardable::CalculateRushCost(Cases().GetTimeWhenSlotClaimable(caseSlot) - UnbiasedTime::Now());
  Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, cost, {this, [this](Row<DServerCall> item, int error) {
    if (error == ErrorCode::NO_ERROR) return Rush();
    Spinner::Hide();
    UIPopupManager::ShowUnhandledError(item, error, nullptr, {});
  }});
}

// ---- bought

void CaseContentPopup::OnConfirmPurchaseButtonPressed() {
  if (Cases().HasGeneratedCaseRewards()) return;
  confirmPurchaseButton->SetInteractable(false);
  Spinner::Show(false, nullptr);
  Cases().GetCaseFromServer(caseData, storeItem->Cost.Type, storeItem->Cost.Value, To<&CaseContentPopup::OnPurchaseNewCasesFinalised>(this));
}
void CaseContentPopup::OnPurchaseNewCasesFinalised(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (!IsGone()) confirmPurchaseButton->SetInteractable(true);
  if (error != ErrorCode::SUCCESS) return UIPopupManager::ShowUnhandledError(item, error, nullptr, {});
  Cases().GoToCaseRevealScreenForPendingCases(UIScreenType::None, true, false);
  if (!IsGone()) EnableInput(false), ClosePopup();
}

// ---- hurried

void CaseContentPopup::OnRushCasePopupOpenNowReturned(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::NO_ERROR) {
    Header::SetAllowAnimatedCurrencyUpdate(true);
    return UIPopupManager::ShowUnhandledError(item, error, nullptr, {});
  }
  CountForTutorial();
  Cases().GoToCaseRevealScreenForCaseRewards(UIScreenType::None, true, false);
  if (!IsGone()) EnableInput(false), ClosePopup();
}

}  // namespace UI::Popups
