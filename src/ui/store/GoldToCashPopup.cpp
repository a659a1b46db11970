#include "ui/store/GoldToCashPopup.h"
#include "data/sheets/common/CurrencyRewards.h"
#include "data/sheets/common/Tracking.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/cases/RewardData.h"
#include "profile/UserData.h"
#include "profile/UserTutorialData.h"
#include "profile/server/ErrorCode.h"
#include "services/AnalyticsUtilities.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/HomeScreen.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(GoldToCashPopup);

void GoldToCashPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(goldText);
  FIELD(divider);
  FIELD(raceContainer);
  CALL(OnConfirmPressed);
  CALL(OnRacePressed);
  CALL(OnEventsPressed);
  CALL(OnClosePressed);
}

Ref<GoldToCashPopup> GoldToCashPopup::OpenGoldToCashPopup(int cashCost, int goldCost, bool cashExchange,
    Row<DServerCall> recallCall, const Value::Map& passedData, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<GoldToCashPopup>(UIPopupType::GoldToCash, true, false);
  if (!popup) {
    CouldNotCreatePopup(closed);
    return nullptr;
  }
  popup->recallCall = recallCall;
  popup->recallData = passedData;
  popup->Initialise(cashCost, goldCost, cashExchange, std::move(closed));
  return popup;
}

// A call names what it changes under "items"; some have no more than that, without a name.
static void ReplaceAmounts(Value::Map& sent, int cashCost, int goldCost, bool cashExchange) {
  Value::Map& items = sent.contains("items") ? sent["items"].EditMap() : sent;
  const std::string cash = RewardData::GetRewardServerIDString(Data_Common::CurrencyRewards().Cash());
  const std::string gold = RewardData::GetRewardServerIDString(Data_Common::CurrencyRewards().Gold());
  if (cashExchange) items[cash] = cashCost;
  else if (items.contains(cash)) items[cash] = -cashCost;
  items[gold] = items[gold].AsLong() - goldCost;
}

void GoldToCashPopup::Initialise(int cashCost, int goldCost, bool cashExchange, ClosedCallback closed) {
  const bool isLed = Storage::User().TutorialData().IsInRestrictedTutorial();
  divider->SetActive(!isLed);
  raceContainer->SetActive(!isLed);
  callError = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;
  ReplaceAmounts(recallData, cashCost, goldCost, cashExchange);
  goldText->SetText(Data_UI::Copy().Inline_GoldIcon()->copy() + " " + StringHelpers::FormatValueCommas(goldCost));
  UIScreenManager::LockUIInput(false);
  OnInitialise(std::move(closed));
}

// ---- buttons

static void Track(const char* action, const std::vector<std::string>& label = {}) {
  Analytics::Utilities::SetOrientation();
  Data_Common::Tracking().Event_Popup()->LogEvent({"Not Enough Cash"}, {action}, label);
}

void GoldToCashPopup::OnConfirmPressed() {
  Track("Press", {"Buy Cash"});
  EnableInput(false);
  Spinner::Show(false, nullptr);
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

void GoldToCashPopup::OnRacePressed() {
  UIPopupManager::CloseAllActivePopups();
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Race);
}
void GoldToCashPopup::OnEventsPressed() {
  UIPopupManager::CloseAllActivePopups();
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SelectTab(MainNavModules::Events);
  else UIScreenManager::SwitchScreen(UIScreenType::Home, false, false, MainNavModules::Events);
}

}  // namespace UI::Popups
