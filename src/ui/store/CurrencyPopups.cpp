#include "ui/store/CurrencyPopups.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/store/GoldToCashPopup.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/RaceExtenderGoldPurchasePopup.h"

using engine::Ref, engine::Then, engine::Value;
using namespace UI::Popups;

namespace {

constexpr int declinedError = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;

// A copy of a server call that the player couldn't pay for. The DServerCall forgets its data and callback once the server has
// answered.
struct InterruptedCall {
  Row<DServerCall> call;
  Value::Map callData;
  delegateLoaded onLoaded;
  void Decline() const { onLoaded(nullptr, declinedError); }
};

int AmountOf(Row<DRewardable> currency, const Value& items) {
  return std::abs(items[RewardData::GetRewardServerIDString(currency)].AsInt());
}

// ---- gold

// Calls list their price under "items", together with other changes, or under "cost".
int GoldNeeded(const Value::Map& callData) {
  const auto goldUnder = [&](const char* key) {
    const auto found = callData.find(key);
    return found == callData.end() ? 0 : AmountOf(Data_Common::CurrencyRewards().Gold(), found->second);
  };
  if (const int gold = goldUnder("items")) return gold;
  if (const int gold = goldUnder("cost")) return gold;
  return CurrencyPopups::assumedGoldCost;
}

// Opens the store at the smallest pack that is sufficient.
void GoToStore(int gold) {
  UIPopupManager::CloseAllActivePopups();
  Cases().ClearGeneratedCase();  // forgets the contents that were drawn for a case: the player couldn't pay for opening it
  UI::Header::EndHold();
  if (const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->StoreModule()->SetGoldRequested(gold - Storage::User().Gold());
  UI::Header::OnPressGoToStore({.requestFromMissingGold = true});
}

// Returns true if the player can't go to the store now: during a race, and while opening cases.
bool MustStayOnScreen() {
  const UIScreenType screen = UIScreenManager::CurrentScreen();
  return screen == UIScreenType::Game || screen == UIScreenType::Rewards;
}

// Sells gold in a popup, then sends the call again.
bool OfferGoldHere(const InterruptedCall& interruptedCall) {
  const auto onClosed = [interruptedCall](Ref<UIPopupBase> closedPopup) {
    const auto popup = closedPopup.As<RaceExtenderGoldPurchasePopup>();
    const bool hasBought = popup && popup->DidPurchaseGold();
    if (hasBought) interruptedCall.call->Call(interruptedCall.callData, interruptedCall.onLoaded);
    else interruptedCall.Decline();
  };
  return bool(RaceExtenderGoldPurchasePopup::Show(GoldNeeded(interruptedCall.callData), Then(onClosed)));
}

// Asks whether to go to the store. If the player goes there, the call isn't sent again.
bool OfferStore(const InterruptedCall& interruptedCall) {
  const auto onClosed = [interruptedCall](Ref<UIPopupBase> closedPopup) {
    const auto popup = closedPopup.As<MessagePopup>();
    const bool agrees = popup && popup->Response() == MessagePopup::MessageResponse::Confirm;
    if (agrees) GoToStore(GoldNeeded(interruptedCall.callData));
    else interruptedCall.Decline();
  };
  return bool(MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Currency_NotEnoughGoldAlert(), Then(onClosed), {Data_Common::CurrencyRewards().Gold()->copy()}));
}

void OfferGold(const InterruptedCall& interruptedCall) {
  const bool isOffered = MustStayOnScreen() ? OfferGoldHere(interruptedCall) : OfferStore(interruptedCall);
  if (!isOffered) interruptedCall.Decline();
}

// ---- cash

void OfferExchange(const InterruptedCall& interruptedCall, int missingCash) {
  const auto onClosed = [interruptedCall](Ref<UIPopupBase> closedPopup) {
    const auto popup = closedPopup.As<GoldToCashPopup>();
    if (!popup) return interruptedCall.Decline();
    // The player also lacks the gold that should have replaced the cash.
    const bool lacksGold = popup->CallError() == ErrorCode::INVENTORY_VALUE_BELOW_ZERO;
    if (lacksGold) OfferGold({interruptedCall.call, popup->RecallData(), interruptedCall.onLoaded});
    else interruptedCall.onLoaded(popup->CallResults(), popup->CallError());
  };
  if (!GoldToCashPopup::OpenGoldToCashPopup(
          missingCash, CurrencyPopups::GoldFor(missingCash), interruptedCall.call, interruptedCall.callData, Then(onClosed)))
    interruptedCall.Decline();
}

}  // namespace

int CurrencyPopups::GoldFor(int missingCash) {
  return int(std::ceil(float(missingCash) / Data_Common::Settings().Globals()->goldToCashConversionRate));
}

bool CurrencyPopups::OfferMissingCurrency(Row<DServerCall> call) {
  if (!UIPopupManager::IsInstantiated()) return false;
  const Ref<UIPopupBase> current = UIPopupManager::Instance()->CurrentPopup();
  if (current && current->PopupType() == UIPopupType::GoldToCash) return false;  // this popup handles the error itself
  const std::string& lackedCurrency = call->GetData()["extra"].AsText();         // such as "c_Gold"
  const bool isGold = lackedCurrency.ends_with("Gold");
  const bool isCash = lackedCurrency.ends_with("Cash");
  if (!isGold && !isCash) return false;

  const int cashCost = isCash ? AmountOf(Data_Common::CurrencyRewards().Cash(), call->PassedData()["items"]) : 0;
  const int missingCash = cashCost - Storage::User().Cash();
  // By the game's count, the player has enough cash. The server's balance differs, which an exchange wouldn't solve.
  if (isCash && missingCash <= 0) return false;
  const InterruptedCall interruptedCall{call, call->PassedData().AsMap(), call->OnLoadedCall()};
  UI::Spinner::Hide();  // the caller waits for the player now, not for the server
  if (isGold) OfferGold(interruptedCall);
  else OfferExchange(interruptedCall, missingCash);
  return true;
}

void CurrencyPopups::ExchangeGoldForCashAndShowPopup(const delegateLoaded& callback, int cashCost) {
  const delegateLoaded onExchanged = Then([callback](Row<DServerCall> item, int error) {
    if (Storage::User().InventoryData().ParseInventoryItemsChanged(item, error)) callback(item, error);
  });
  // An empty change of the inventory, to which the popup adds cash and gold
  const InterruptedCall exchange{Data_Common::ServerCalls().profileUpdateInventory(), {{"items", Value::Map{}}}, onExchanged};
  OfferExchange(exchange, cashCost - Storage::User().Cash());
}
