#include "server/calls/Purchases.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/CarLooks.h"
#include "server/calls/Cases.h"
#include "server/calls/Garage.h"
#include "server/calls/Store.h"
#include "server/calls/Wallet.h"

// Purchases for money. The platform's store has charged the player; the game sends its receipt and gets the goods. Each payment
// grants them once, no matter who sends it again.
namespace server {
namespace {

// Returns true for receipts of the practice store (PracticeStore.cpp), the only one that the game knows so far. Those of other
// stores would have to be verified with the store.
bool IsValidReceipt(const std::string& receipt, const std::string& sku, const std::string& payment) {
  constexpr size_t maxLength = 100;  // bytes, since payments are stored for ever
  return !payment.empty() && payment.size() <= maxLength && receipt == "practice " + sku + " " + payment;
}

std::string ProductOf(const std::string& sku) {  // "" if unknown
  for (auto row : Table::Of("common/IAP").Rows())
    if (engine::ToLower(row["sku"]) == sku) return row["id"];
  return "";
}

// Returns the id of the row that is sold as this product; "" if the sheet has none.
std::string RowSelling(const char* sheet, const std::string& product) {
  for (auto row : Table::Of(sheet).Rows())
    if (row["iap"] == product) return row["id"];
  return "";
}

void GiveCar(Call& call, const std::string& car) {
  if (car.empty() || HasCar(call, car)) return;
  const std::string id = AddCar(call, car, OriginalLook(car), /*preset=*/1);
  Value added = call.account["cars"][id];
  added.Set("id", id);
  call.response.Set("carsAdd", Value::Map{{"success", Value::List{added}}, {"failed", Value::List{}}});
}

void GiveOffer(Call& call, const std::string& offer) {
  const Value& rewards = OfferRewards(offer);
  GiveItems(call, rewards["items"]);
  for (auto& [id, count] : rewards["cases"].AsMap())
    for (int64_t i = 0; i < count.AsLong(); ++i) AddPendingCase(call, id, "StoreCase", "instant");
  GiveCar(call, rewards["car"].AsText());
  MarkOfferBought(call, offer);
}

void RemoveAds(Call& call) {
  call.Section("products").Set("removeAds", call.now);
  call.Section("profile").EditMap()["adServe"].Set("enabled", 0);
}

void GrantProduct(Call& call, const std::string& product) {
  const std::string goldPack = RowSelling("common/GoldPacks", product);
  if (!goldPack.empty()) {
    ChangeItem(call, "c_Gold", int64_t(Table::Of("common/GoldPacks").Find(goldPack).Number("gold")));
    return;
  }
  const std::string storeCase = RowSelling("common/StoreCases", product);
  if (!storeCase.empty()) {
    AddPendingCase(call, Table::Of("common/StoreCases").Find(storeCase)["storeCase"], "StoreCase", "instant");
    return;
  }
  const std::string offer = RowSelling("common/OfferPacks", product);
  if (OfferRewards(offer).IsMap()) return GiveOffer(call, offer);
  if (RowSelling("common/Generic", product) == "removeAds") return RemoveAds(call);
  throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, product + " isn't sold");
}

void Buy(Call& call) {
  const std::string sku = engine::ToLower(call.Text("sku")), payment = call.Text("transactionId"), product = ProductOf(sku);
  if (product.empty() || !IsValidReceipt(call.Text("receipt"), sku, payment))
    throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, "invalid receipt for " + sku);  // the game has no better code for this
  if (!call.transaction.IsPaymentUsed(payment)) {
    GrantProduct(call, product);
    call.transaction.UsePayment(payment, product, call.PlayerId());
  }
  // Changes of 0 add the totals to the response, which needs both, even if the payment was handled before.
  ChangeItem(call, "c_Cash", 0);
  ChangeItem(call, "c_Gold", 0);
  call.response.Set("adServe", call.account["profile"]["adServe"]);
  RespondWithStore(call);
  RespondWithOffers(call);
  RespondWithCases(call);
}

const CallGroup purchases({.calls = {{"storePurchase", Buy}}});

}  // namespace

void RestoreLostPurchases(Call& call) {
  for (auto& product : call.transaction.TakeLostPurchases(call.PlayerId())) {
    try {
      GrantProduct(call, product);
    } catch (const Refusal& refusal) {  // the player can log in nevertheless
      engine::LogError("Game server: " + product + " was paid for, but can't be restored: " + refusal.what());
    }
  }
}

}  // namespace server
