#include "ui/store/GoldToCashPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/Inline.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

namespace UI::Popups {

REGISTER(GoldToCashPopup);

void GoldToCashPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(goldText);
  FIELD(cashText);
  FIELD(divider);
  FIELD(raceContainer);
  CALL(OnConfirmPressed);
  CALL(OnRacePressed);
  CALL(OnEventsPressed);
  CALL(OnClosePressed);
}

Ref<GoldToCashPopup> GoldToCashPopup::OpenGoldToCashPopup(
    int missingCash, int goldCost, Row<DServerCall> recallCall, const Value::Map& passedData, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<GoldToCashPopup>(UIPopupType::GoldToCash);
  if (!popup) return nullptr;
  popup->recallCall = recallCall;
  popup->recallData = passedData;
  popup->Initialise(missingCash, goldCost, std::move(closed));
  return popup;
}

// Changes the data of a call, so that gold pays for the missing cash. The data lists the changes of the player's possessions either
// directly or under "items".
static void PayInGold(Value::Map& callData, int missingCash, int goldCost) {
  Value::Map& items = callData.contains("items") ? callData["items"].EditMap() : callData;
  const auto change = [&](Row<DRewardable> currency, int difference) {
    Value& amount = items[RewardData::GetRewardServerIDString(currency)];
    amount = amount.AsLong() + difference;
  };
  change(Data_Common::CurrencyRewards().Cash(), missingCash);
  change(Data_Common::CurrencyRewards().Gold(), -goldCost);
}

void GoldToCashPopup::Initialise(int missingCash, int goldCost, ClosedCallback closed) {
  const bool isInTutorial = Storage::User().TutorialData().IsInRestrictedTutorial();
  divider->SetActive(!isInTutorial);
  raceContainer->SetActive(!isInTutorial);
  // The popup counts as declined until the player agrees.
  callError = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;
  PayInGold(recallData, missingCash, goldCost);
  cashText->SetText(UICopy::Inline_Cash()->copy() + " " + StringHelpers::FormatValueCommas(missingCash));
  goldText->SetText(UICopy::Inline_GoldIcon()->copy() + " " + StringHelpers::FormatValueCommas(goldCost));
  UIScreenManager::LockUIInput(false);  // the caller may have locked it until the server's response
  OnInitialise(std::move(closed));
}

// ---- buttons

static void Track(const char* action, const std::vector<std::string>& label = {}) {
  Data_Common::Tracking().Event_Popup()->LogEvent({.category = {"Not Enough Cash"}, .action = {action}, .label = label});
}

void GoldToCashPopup::OnConfirmPressed() {
  Track("Press", {"Buy Cash"});
  EnableInput(false);
  Spinner::Show();
  recallCall->Call(recallData, To<&GoldToCashPopup::OnCurrencyExchangeSuccessful>(this));
}
void GoldToCashPopup::OnCurrencyExchangeSuccessful(Row<DServerCall> call, int error) {
  Spinner::Hide();
  recallCall = call;
  callError = error;
  ClosePopup();
}

void GoldToCashPopup::OnClosePressed() {
  Track("Close");
  ClosePopup();
}

// Opens the Race tab of the home screen. Other screens continue to a race anyway, so there only the popups are closed. Events are
// reached from the home screen only.
void GoldToCashPopup::OnRacePressed() {
  UIPopupManager::CloseAllActivePopups();
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Race);
}
void GoldToCashPopup::OnEventsPressed() {
  UIPopupManager::CloseAllActivePopups();
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Events);
  else
    UIScreenManager::SwitchScreen(UIScreenType::Home, {.recordScreenHistory = false, .customHistoryTag = MainNavModules::Events});
}

}  // namespace UI::Popups
