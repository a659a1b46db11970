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
#include "game/services/outside/PlatformStore.h"
#include "toolkit/framework/Spinner.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/home/Header.h"

using namespace engine;
using UI::Header;

static Static<std::set<std::string>> refused;  // transactions refused in this run, which the platform's store refunds

// The player who pays gets the goods, even if somebody else plays on the device meanwhile. What a guest has paid for goes to the
// next player on the device, since nobody can return to a guest's profile.
static std::string ThisServer() { return Storage::ServerSettings().PersistentAddress().empty() ? "own" : "other"; }
static std::string ThisPlayer() { return ThisServer() + " " + std::to_string(Storage::User().UserID()); }
static std::string ThisBuyer() { return Storage::User().IsGuest() ? ThisServer() : ThisPlayer(); }
static bool IsForPlayer(const PlatformStore::Payment& payment) {
  return payment.buyer.empty() || payment.buyer == ThisServer() || payment.buyer == ThisPlayer();
}

void Purchases::Buy(Row<DPurchase> purchase, const Answer& answer) {
  if (!purchase || !purchase->GetIsIAPEnabled()) return answer(purchase, Outcome::Failed);
  PlatformStore::Instance().Buy(purchase->iap->SKU(), ThisBuyer(), Then([purchase, answer](PlatformStore::Outcome outcome) {
    using enum PlatformStore::Outcome;
    if (const auto payments = PlatformStore::Instance().Unfinished(); outcome == Paid && !payments.empty())
      purchase->iap->TrackPurchase(payments.back().transaction);
    answer(purchase, outcome == Paid ? Outcome::Paid : outcome == Cancelled ? Outcome::Cancelled : Outcome::Failed);
  }));
}

namespace {

struct Claiming {
  Ref<Transform> origin;
  delegateLoaded answer;
  int cash = Storage::User().Cash(), gold = Storage::User().Gold();  // before the claim
};

// Lets coins fly, unless a case or a car opens a screen of its own, where they would only flash up.
void ShowGoods(const Claiming& claiming) {
  const bool leadsAway = Cases().AreAnyInstantCasesPending() || UI::Garage::CarRevealModule::HasCarsToReveal();
  bool isFlying = false;
  const auto fly = [&](eCurrencyType currency, int amount) {
    const Header::Shower how{.start = claiming.origin, .showOverPopup = true, .withTextAnimation = true};
    if (claiming.origin && !leadsAway && Header::CurrencyShower(currency, amount, how)) isFlying = true;
  };
  fly(eCurrencyType::Gold, Storage::User().Gold() - claiming.gold);
  fly(eCurrencyType::Cash, Storage::User().Cash() - claiming.cash);
  if (!isFlying) {
    Header::SetAllowAnimatedCurrencyUpdate(true);
    Header::UpdateMoney(true, true);
  }
}

void TakeGoods(Row<DServerCall> call) {
  UserData& user = Storage::User();
  user.InventoryData().ParseInventoryItemsChanged(call, ErrorCode::SUCCESS);
  user.StoreData().ParseStore(call, ErrorCode::SUCCESS);
  user.StoreData().ParseOffersAvailable(call, ErrorCode::SUCCESS);
  user.CaseData().ParseCasesData(call, ErrorCode::SUCCESS);
  for (auto& car : call->GetData()["carsAdd"]["success"].AsList())
    if (const auto own = user.GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item(car["name"].AsText()), false))
      UI::Garage::CarRevealModule::RegisterRevealCar(own);
}

// Claims one payment after another.
void ClaimNext(const Claiming& claiming, Row<DServerCall> last) {
  const auto payments = PlatformStore::Instance().Unfinished();
  const auto next =
      std::ranges::find_if(payments, [](auto& payment) { return IsForPlayer(payment) && !refused.contains(payment.transaction); });
  if (next == payments.end()) {
    if (last) {
      UI::Spinner::Hide();
      ShowGoods(claiming);
    }
    return claiming.answer(last, ErrorCode::SUCCESS);
  }
  UI::Spinner::Show(false, nullptr);
  Header::SetAllowAnimatedCurrencyUpdate(false);
  Data_Common::ServerCalls().storePurchase()->Call(Value::List{next->sku, next->transaction, next->receipt},
      Then([claiming, transaction = next->transaction](Row<DServerCall> call, int error) {
        if (error == ErrorCode::SUCCESS) {
          TakeGoods(call);
          PlatformStore::Instance().Finish(transaction);
          return ClaimNext(claiming, call);
        }
        QuonLog::LogError("What was paid with " + transaction + " isn't there yet: " + std::to_string(error));
        UI::Spinner::Hide();
        if (!ErrorCode::IsClientError(error)) refused.insert(transaction);
        Header::SetAllowAnimatedCurrencyUpdate(true);
        Header::UpdateMoney(true, true);
        claiming.answer(call, error);
      }));
}

}  // namespace

void Purchases::Claim(Ref<Transform> origin, const delegateLoaded& answer) { ClaimNext({origin, answer}, nullptr); }
