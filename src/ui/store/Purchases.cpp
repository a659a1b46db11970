#include "ui/store/Purchases.h"
#include <set>
#include "core/QuonLog.h"
#include "engine/core/Static.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/external/PlatformStore.h"
#include "toolkit/framework/Spinner.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/home/Header.h"

using namespace engine;
using UI::Header;

// Transactions that the server has refused. They aren't claimed again before the next start.
static Static<std::set<std::string>> refusedTransactions;

// ---- the buyer. Each payment is stored with its buyer, who gets the goods even if another player uses the device meanwhile. Goods
// that a guest has paid for go to the next player on the device, since nobody can return to a guest's profile.

static std::string CurrentServer() {
  const std::string address = Storage::ServerSettings().PersistentAddress();
  return address.empty() ? "own" : address;
}
static std::string CurrentPlayer() { return CurrentServer() + " " + std::to_string(Storage::User().UserID()); }
static std::string CurrentBuyer() { return Storage::User().IsGuest() ? CurrentServer() : CurrentPlayer(); }
static bool IsForPlayer(const PlatformStore::Payment& payment) {
  const bool isFromOutside = payment.buyer.empty();  // the payment was made outside the game
  return isFromOutside || payment.buyer == CurrentServer() || payment.buyer == CurrentPlayer();
}

void Purchases::Buy(Row<DPurchase> purchase, const PurchaseCallback& callback) {
  if (!purchase || !purchase->GetIsIAPEnabled()) return callback(purchase, Outcome::Failed);
  PlatformStore::Instance().Buy(purchase->iap->SKU(), CurrentBuyer(), Then([purchase, callback](PlatformStore::Outcome outcome) {
    using enum PlatformStore::Outcome;
    if (outcome != Paid) return callback(purchase, outcome == Cancelled ? Outcome::Cancelled : Outcome::Failed);
    const auto payments = PlatformStore::Instance().Unfinished();  // the latest is the last one
    if (!payments.empty()) purchase->iap->TrackPurchase(payments.back().transaction);
    callback(purchase, Outcome::Paid);
  }));
}

namespace {

struct PendingClaim {
  Ref<Transform> origin;
  delegateLoaded callback;
  // The balances before a claim: create this object before claiming.
  int cash = Storage::User().Cash();
  int gold = Storage::User().Gold();
};

// Lets coins fly, unless a case or a car opens a screen of its own, where they would only flash up.
void ShowGoods(const PendingClaim& claim) {
  const bool opensScreen = Cases().AreAnyInstantCasesPending() || UI::Garage::CarRevealModule::HasCarsToReveal();
  const bool letCoinsFly = claim.origin && !opensScreen;
  const Header::ShowerOptions shower{.start = claim.origin, .showOverPopup = true, .withTextAnimation = true};
  const int gold = Storage::User().Gold() - claim.gold;
  const int cash = Storage::User().Cash() - claim.cash;
  const bool isGoldFlying = letCoinsFly && Header::CurrencyShower(eCurrencyType::Gold, gold, shower);
  const bool isCashFlying = letCoinsFly && Header::CurrencyShower(eCurrencyType::Cash, cash, shower);
  if (!isGoldFlying && !isCashFlying) {  // otherwise, EndHold is called when the last coin has landed
    Header::EndHold();
    Header::UpdateMoney();
  }
}

void ApplyPurchase(Row<DServerCall> call) {
  UserData& user = Storage::User();
  user.InventoryData().ParseInventoryItemsChanged(call, ErrorCode::SUCCESS);
  user.StoreData().ParseStore(call, ErrorCode::SUCCESS);
  user.StoreData().ParseOffersAvailable(call, ErrorCode::SUCCESS);
  user.CaseData().ParseCasesData(call, ErrorCode::SUCCESS);
  for (auto& car : call->GetData()["carsAdd"]["success"].AsList())
    if (const auto ownedCar =
            user.GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item(car["name"].AsText()), LoanedCars::Exclude))
      UI::Garage::CarRevealModule::RegisterRevealCar(ownedCar);
}

// Claims one payment after another. lastCall: the call for the previous payment; null before the first one.
void ClaimNext(const PendingClaim& claim, Row<DServerCall> lastCall) {
  const auto payments = PlatformStore::Instance().Unfinished();
  const auto nextPayment = std::ranges::find_if(
      payments, [](auto& payment) { return IsForPlayer(payment) && !refusedTransactions.contains(payment.transaction); });
  if (nextPayment == payments.end()) {
    if (lastCall) {
      UI::Spinner::Hide();
      ShowGoods(claim);
    }
    return claim.callback(lastCall, ErrorCode::SUCCESS);
  }
  UI::Spinner::Show();
  Header::BeginHold();  // may be called repeatedly: a single EndHold ends the hold
  Data_Common::ServerCalls().storePurchase()->Call(Value::List{nextPayment->sku, nextPayment->transaction, nextPayment->receipt},
      Then([claim, transaction = nextPayment->transaction](Row<DServerCall> call, int error) {
        if (error == ErrorCode::SUCCESS) {
          ApplyPurchase(call);
          PlatformStore::Instance().Finish(transaction);
          return ClaimNext(claim, call);
        }
        UI::Spinner::Hide();
        const bool isRefused = !ErrorCode::IsClientError(error);
        if (isRefused) refusedTransactions.insert(transaction);
        QuonLog::LogError("The purchase with transaction " + transaction + (isRefused ? " was refused" : " can't be claimed yet") +
            ": error " + std::to_string(error));
        Header::EndHold();
        Header::UpdateMoney();
        claim.callback(call, error);
      }));
}

}  // namespace

void Purchases::Claim(const delegateLoaded& callback, Ref<Transform> origin) {
  ClaimNext({origin, callback}, /*lastCall=*/nullptr);
}
