#include "ui/cases/CaseContentPopup.h"
#include "boot/Assets.h"
#include "data/sheets/ui/TutorialPopup.h"
#include "data/store/DCase.h"
#include "data/versus/DVersusBonus.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/cases/PendingCase.h"
#include "profile/UnbiasedTime.h"
#include "profile/UserData.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/home/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CaseContentPopup);

static UserCaseData& Cases() { return Storage::User().CaseData(); }
static UserTutorialData& Tutorials() { return Storage::User().TutorialData(); }

void CaseContentPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(caseName); FIELD(timeText); FIELD(instantUnlockCost); FIELD(cashAmount); FIELD(cardAmount); FIELD(caseImage); FIELD(currencyImage);
  FIELD(StartUnlockButton); FIELD(OpenNowButton); FIELD(tutorialFreeButton); FIELD(OtherUnlockInProgress);
  CALL(OnStartUnlockCaseClicked); CALL(OnOpenNowClicked); CALL(Tutorial_OnOpenFreeClicked); CALL(HandleBackButton);
}

Ref<CaseContentPopup> CaseContentPopup::ShowCaseContentPopup(int slot, const ClosedCallback& callback) {
  Ref<CaseContentPopup> popup = UIPopupManager::CreatePopup<CaseContentPopup>(UIPopupType::CaseContent, true, false);
  if (popup) popup->InitialiseRush(slot, callback);
  return popup;
}

void CaseContentPopup::InitialiseRush(int slot, const ClosedCallback& callback) {
  OnInitialise(callback);
  caseSlot = slot;
  const auto held = Cases().GetSlotCase(slot);
  if (!held) return LogError("CaseData is null!"), ClosePopup();
  caseData = held->Case;
  caseImage->SetTexture(caseData->GetTexture());
  caseName->SetText(caseData->GetCopyText());
  ShowContents();
  ShowVariant();
  CheckCasesTutorial();
}

void CaseContentPopup::OnPopupClosed() {
  CountdownTimersManager::RemoveTimer(timer);
  Assets::UnloadResourcesTexture(caseImage);
  UIPopupBase::OnPopupClosed();
}

// ---- what it shows

void CaseContentPopup::ShowContents() {
  const Row<DVersusBonus> bonus = DVersusBonus::GetPlayerVersusBonus();
  const float factor = bonus ? float(bonus->bonusSummary) / 100 + 1 : 1;
  const bool isGold = caseData->guaranteedGold > 0;
  currencyImage->SetSprite(isGold ? "icon/gold" : "icon/cash");
  cashAmount->SetText(StringHelpers::FormatValueCommas(factor * float(isGold ? caseData->guaranteedGold : caseData->guaranteedCash)) + "+");
  cardAmount->SetText("x" + std::to_string(int(factor * float(caseData->totalCards))));
}

void CaseContentPopup::ShowVariant() {
  const bool isOpening = Cases().IsSlotActive(caseSlot) && !Cases().IsSlotClaimable(caseSlot), canStart = Cases().AreAllActiveSlotsClaimable();
  const bool isFree = isOpening && caseData->caseType == eCaseType::Tutorial;
  StartUnlockButton->object->SetActive(canStart);
  tutorialFreeButton->object->SetActive(isFree);
  OpenNowButton->object->SetActive(!canStart && !isFree);
  OtherUnlockInProgress->SetActive(!canStart && !isOpening);
  if (isOpening)
    return CountdownTimersManager::SetTimer(timer, Cases().GetTimeWhenSlotClaimable(caseSlot), timeText, To<&CaseContentPopup::OnCaseTimeUpdated>(this),
                                            To<&CaseContentPopup::OnCaseTimeExpired>(this));
  timeText->SetText(StringHelpers::FormatTimeGreatestHideZeroUnitBold(caseData->timeToOpen * 3600));
  OnCaseTimeUpdated(0, int64_t(caseData->timeToOpen * 3.6e10f));
}

void CaseContentPopup::OnCaseTimeUpdated(float, int64_t ticks) {
  instantUnlockCost->SetText("<sprite=icon/gold> " + StringHelpers::FormatValueCommas(DRewardable::CalculateRushCost(ticks)));
}

// ---- the first cases

void CaseContentPopup::CheckCasesTutorial() {
  if (caseData->caseType != eCaseType::Tutorial) return;
  if (!Tutorials().IsTutorialInProgress(Tutorial::VersusRace1) && !Tutorials().IsTutorialInProgress(Tutorial::VersusRace2)) return;
  ConversationPopup::CloseFingerPopup();
  if (Cases().IsSlotActive(caseSlot)) return ShowFreeCaseTutorial(0);
  UIPopupManager::DelayPopupShow(ConversationPopup::ShowFingerPopup(false, &StartUnlockButton->rect), ConversationPopup::PopupShortDelay);
}

void CaseContentPopup::ShowFreeCaseTutorial(float pointerDelay) {
  ConversationPopup::CloseFingerPopup();
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true, settings.AllowModalClickToClose = false;
  settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &tutorialFreeButton->rect, .ShowPointer = true, .ButtonEnabled = true, .PointerDelay = pointerDelay};
  if (auto popup = ConversationPopup::ShowConversationPopup(Data_UI::TutorialPopup().Tutorial_VersusFreeCase(), settings))
    UIPopupManager::DelayPopupShow(popup, ConversationPopup::PopupShortDelay);
}

// ---- what the player does

void CaseContentPopup::OnStartUnlockCaseClicked() {
  Spinner::Show(false, nullptr);
  Cases().ActivateCaseSlot(caseSlot, To<&CaseContentPopup::OnUnlockStarted>(this));
}
void CaseContentPopup::OnUnlockStarted(Row<DServerCall>, int error) {
  Spinner::Hide();
  if (IsGone()) return;
  if (error != -1 || caseData->caseType != eCaseType::Tutorial || Tutorials().IsTutorialCompleted(Tutorial::VersusRace1)) return ClosePopup();
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->RaceModule()->RaceListModule()->SetupCaseSlots();
  ShowVariant();
  ShowFreeCaseTutorial(1.5f);
}

void CaseContentPopup::OnOpenNowClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;       // it is being opened
  Spinner::Show(false, nullptr);
  Header::SetAllowAnimatedCurrencyUpdate(false);
  Cases().AttemptToClaimSlot(caseSlot, true, To<&CaseContentPopup::OnOpened>(this));
}

// The player is given the gold that it takes.
void CaseContentPopup::Tutorial_OnOpenFreeClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;
  if (!Tutorials().IsTutorialInProgress(Tutorial::VersusRace1) && !Tutorials().IsTutorialInProgress(Tutorial::VersusRace2)) return OnOpenNowClicked();
  Spinner::Show(false, nullptr);
  Header::SetAllowAnimatedCurrencyUpdate(false);
  const int cost = DRewardable::CalculateRushCost(Cases().GetTimeWhenSlotClaimable(caseSlot) - UnbiasedTime::Now());
  Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, cost, To<&CaseContentPopup::OnGoldGiven>(this));
}
void CaseContentPopup::OnGoldGiven(Row<DServerCall> item, int error) {
  if (error == -1) return OnOpenNowClicked();
  Spinner::Hide();
  UIPopupManager::ShowUnhandledError(item.Get(), error, nullptr, {});
}

void CaseContentPopup::OnOpened(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != -1) return UIPopupManager::ShowUnhandledError(item.Get(), error, nullptr, {});
  if (Tutorials().IsTutorialInProgress(Tutorial::VersusRace1)) {
    Tutorials().SetTutorialComplete(Tutorial::VersusRace1);
    for (Tutorial next : {Tutorial::VersusRace2, Tutorial::Upgrade}) Tutorials().SetTutorialProgress(next, 1, false);
  } else if (Tutorials().IsTutorialInProgress(Tutorial::VersusRace2)) {
    Tutorials().SetTutorialComplete(Tutorial::VersusRace2);
    Tutorials().SetTutorialProgress(Tutorial::EndlessTakedown, 1, false);
  }
  Cases().GoToCaseRevealScreenForCaseRewards(UIScreenType::None, true, false);
  if (!IsGone()) ClosePopup();
}

}  // namespace UI::Popups
