#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/store/DRewardable.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AdvertisingHelpers.h"
#include "game/services/AnalyticsUtilities.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/store/BuyButton.h"
#include "ui/store/CurrencyPopups.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/Purchases.h"

using namespace engine;

namespace UI::Popups {

void CaseContentPopup::ButtonClose() {
  Track("Close");
  ClosePopup();
}

// ---- starting the countdown of a case

void CaseContentPopup::OnStartUnlockCaseClicked() {
  Track("Press", {"Start Unlock"});
  Spinner::Show();
  Cases().ActivateCaseSlot(caseSlot, To<&CaseContentPopup::OnUnlockStarted>(this));
}

void CaseContentPopup::OnUnlockStarted(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);  // the case stays locked
  if (IsDestroyed()) return;
  ConversationPopup::CloseFingerPopup();
  // A new player can open the first case for free as soon as its countdown has begun. For all other cases the player has to wait,
  // so the popup closes.
  const bool canOpenForFree = caseData->caseType == eCaseType::Tutorial && !Tutorials().IsTutorialCompleted(Tutorial::VersusRace1);
  if (!canOpenForFree) return ClosePopup();
  ShowSlotState();
  if (tutorialFreeButton->object->IsActive()) ShowFreeCaseTutorial(/*pointerDelay=*/1.5f);
  else ClosePopup();
}

// ---- opening early, for gold

void CaseContentPopup::OpenForGold() {
  Cases().AttemptToClaimSlot(caseSlot,
      Header::HoldUpdates(Header::Until::CaseOpened, To<&CaseContentPopup::OnRushCasePopupOpenNowReturned>(this)), {.rush = true});
}

void CaseContentPopup::OnRushCasePopupOpenNowReturned(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  AdvanceTutorial();
  Track_On_Case_SpeedUp(SpeedUp::Gold);
  Cases().GoToCaseRevealScreenForCaseRewards();
  if (!IsDestroyed()) ClosePopup();
}

void CaseContentPopup::OnOpenNowClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;  // the case is already being opened
  Track("Press", {"Open Now"});
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->StoreModule()->SetGoldRequested(buyOutGoldCost ? buyOutGoldCost : CurrencyPopups::assumedGoldCost);
  Spinner::Show();
  OpenForGold();
}

// Opens the case for gold. During the tutorial, the player first receives the required gold as a gift.
void CaseContentPopup::Tutorial_OnOpenFreeClicked() {
  if (Cases().HasGeneratedCaseRewards()) return;
  Spinner::Show();
  if (!IsTutorial()) return OpenForGold();
  const int cost = DRewardable::CalculateRushCost(Cases().GetTimeWhenSlotClaimable(caseSlot) - UnbiasedTime::Now());
  const auto onGoldGranted = [this](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) return OpenForGold();
    Spinner::Hide();
    ShowUnhandledError(item, error);
  };
  Storage::User().InventoryData().ChangeCurrencyAmount(
      eCurrencyType::Gold, cost, Header::HoldUpdates(Header::Until::CaseOpened, To(this, onGoldGranted)));
}

// ---- an advert shortens the time

void CaseContentPopup::OnClickWatchAd() {
  Track("Press", {"Watch Video"});
  AdvertisingHelpers::WatchAd(To<&CaseContentPopup::OnAdWatched>(this), "Case_Speed_Up");
}

void CaseContentPopup::OnAdWatched() {
  Spinner::Show();
  Cases().AttemptToReduceCaseTime(
      caseSlot, Data_Common::Settings().Globals()->adTimeReduction, To<&CaseContentPopup::OnCaseTimeReduced>(this));
}

void CaseContentPopup::OnCaseTimeReduced(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error == ErrorCode::SUCCESS) {
    ++caseData->AdViews;  // counts for all cases of this type, and is reported when one of them is opened
    Track_On_Case_SpeedUp(SpeedUp::Advert);
  } else ShowUnhandledError(item, error);
  if (!IsDestroyed()) ClosePopup();
}

// ---- purchases

void CaseContentPopup::OnConfirmPurchaseButtonPressed() {
  if (Cases().HasGeneratedCaseRewards()) return;
  Track("Press", {"Purchase"});
  confirmPurchaseButton->SetInteractable(false);
  if (storeItem->Cost.Type == eCurrencyType::IAP) return BuyForMoney();
  Spinner::Show();
  Cases().GetCaseFromServer(
      caseData, storeItem->Cost.Type, storeItem->Cost.Value, To<&CaseContentPopup::OnPurchaseNewCasesFinalised>(this));
}

void CaseContentPopup::BuyForMoney() {
  const auto onAnswered = [this](Row<DPurchase>, Purchases::Outcome outcome) {
    if (outcome == Purchases::Outcome::Paid) return Purchases::Claim(To<&CaseContentPopup::OnPurchaseNewCasesFinalised>(this));
    if (!IsDestroyed()) confirmPurchaseButton->SetInteractable(true);
    if (outcome == Purchases::Outcome::Failed) ShowUnhandledError("Purchase error", ErrorCode::UNKNOWN_ERROR);
  };
  Purchases::Buy(storeItem->Data, To(this, onAnswered));
}

// Analytics count purchases for cash or gold as cases that were sped up. Purchases tracks those for real money.
static void TrackPurchase(const StoreCostData& cost) {
  if (cost.Type == eCurrencyType::IAP) return;
  const bool isGold = cost.Type == eCurrencyType::Gold;
  Analytics::Utilities::ClearTransactionCounts();  // other events may have left their values
  if (isGold) Analytics::Utilities::TRANSACTION_GOLD = -cost.Value;
  else Analytics::Utilities::TRANSACTION_CASH = -cost.Value;
  Data_Common::Tracking().Event_Metric_Case_Speedup()->LogEvent({.label = {isGold ? "Gold" : "Cash"}});
}

void CaseContentPopup::OnPurchaseNewCasesFinalised(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (!IsDestroyed()) confirmPurchaseButton->SetInteractable(true);
  if (error != ErrorCode::SUCCESS) return ShowUnhandledError(item, error);
  TrackPurchase(storeItem->Cost);
  Cases().GoToCaseRevealScreenForPendingCases();
  if (!IsDestroyed()) ClosePopup();
}

// ---- analytics

// Returns the analytics event for actions in the popup, which is that of the screen below it. Null if there is none.
static Row<DTracking> EventOfCurrentScreen() {
  auto& events = Data_Common::Tracking();
  if (UIScreenManager::CurrentScreen() == UIScreenType::Rewards) return events.Event_Reward();
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return nullptr;
  const bool isInStore = home->mainNav->GetSelectedModule() == MainNavModules::Store;
  return isInStore ? events.Event_Store() : events.Event_Race();
}

static std::string EnglishNameOf(const DCase& dCase) { return dCase.caseName->GetEnglishSplit(/*index=*/0); }

void CaseContentPopup::Track(const char* action, const std::vector<std::string>& label) const {
  const Row<DTracking> event = EventOfCurrentScreen();
  if (!event) return;
  Analytics::Utilities::TYPE = EnglishNameOf(*caseData);
  event->LogEvent(
      {.category = {"Case", std::string(EnumNames<eCaseType>::Of(caseData->caseType))}, .action = {action}, .label = label});
  Analytics::Utilities::TYPE.clear();
}

void CaseContentPopup::Track_On_Case_SpeedUp(SpeedUp method) const {
  using Analytics::Utilities;
  constexpr float msPerHour = 3'600'000;
  const bool isGold = method == SpeedUp::Gold;
  Utilities::ClearTransactionCounts();  // UserCaseData has already set the price, but as a positive number
  Utilities::TYPE = EnglishNameOf(*caseData);
  if (isGold) Utilities::TRANSACTION_GOLD = -buyOutGoldCost;
  else Utilities::TIME = std::floor(Data_Common::Settings().Globals()->adTimeReduction * msPerHour);  // time saved
  Data_Common::Tracking().Event_Metric_Case_Speedup()->LogEvent({.label = {isGold ? "Gold" : "ADS"}});
  Utilities::TYPE.clear();
  Utilities::TIME = 0;
}

}  // namespace UI::Popups
