#include "server/calls/Wallet.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Earnings.h"
#include "server/calls/Garage.h"
#include "server/calls/Store.h"

namespace server {

static constexpr int64_t maxTotal = 2'000'000'000;
static constexpr std::string_view currencies[] = {"c_Cash", "c_Gold", "c_Star", "c_Level"};

static int64_t CashPerGold() { return int64_t(Table::Of("common/Settings").First().Number("goldToCashConversionRate")); }

bool IsItem(std::string_view id) { return id.starts_with("u_") || id.starts_with("b_") || std::ranges::count(currencies, id); }
int64_t ItemCount(const Call& call, std::string_view item) { return call.account["items"][item].AsLong(); }

void ChangeItem(Call& call, const std::string& item, int64_t change) {
  if (!IsItem(item)) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown item: " + item);
  const int64_t total = ItemCount(call, item) + std::clamp(change, -maxTotal, maxTotal);
  if (total < 0) {
    const bool isMoney = item == "c_Gold" || item == "c_Cash";
    throw Refusal(ErrorCode::INVENTORY_VALUE_BELOW_ZERO, "not enough " + item, isMoney ? Value(item) : Value());
  }
  const int64_t newTotal = std::min(total, maxTotal);
  call.Section("items").Set(item, newTotal);
  call.response.EditMap()["items"].Set(item, newTotal);
}

static void ChangeItems(Call& call, const Value& changes) {
  // Gold first, so that the refusal names the gold if the player lacks both currencies.
  if (changes.Has("c_Gold")) ChangeItem(call, "c_Gold", changes["c_Gold"].AsLong());
  for (auto& [item, change] : changes.AsMap()) {
    if (!change.IsNumber()) throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, "the amount of " + item + " isn't a number");
    if (item != "c_Gold") ChangeItem(call, item, change.AsLong());
  }
  ChangeItem(call, "c_Cash", 0);  // a change of 0 adds the total to the response
}

void Pay(Call& call, const Value& price) {
  for (auto& [item, change] : price.AsMap()) {
    if (change.AsLong() > 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "a price can't give " + item);
  }
  ChangeItems(call, price);
}

void GiveItems(Call& call, const Value& rewards) {
  for (auto& [item, amount] : rewards.AsMap()) {
    if (amount.AsLong() < 0) throw Refusal(ErrorCode::UNKNOWN_ERROR, "negative reward: " + item);
  }
  ChangeItems(call, rewards);
}

// Changes are positive if the player receives something, and negative if the player pays.
static int64_t AmountReceived(const Value& changes, std::string_view item) {
  return std::clamp(changes[item].AsLong(), -maxTotal, maxTotal);
}
static int64_t AmountPaid(const Value& changes, std::string_view item) { return -AmountReceived(changes, item); }

bool PaysCash(const Value& changes, int64_t price) {
  return AmountPaid(changes, "c_Cash") + AmountPaid(changes, "c_Gold") * CashPerGold() >= price;
}
bool PaysGold(const Value& changes, int64_t price) { return AmountPaid(changes, "c_Gold") >= price; }

namespace {

void GetInventory(Call& call) { call.response.Set("items", call.account["items"]); }

// Returns the cash that the player gets for gold: at the price of one of the store's packs, or at the usual rate. Refuses the call
// if that much cash costs more.
int64_t BoughtCash(const Call& call) {
  const int64_t cash = AmountReceived(call.parameters["items"], "c_Cash"), gold = AmountPaid(call.parameters["items"], "c_Gold");
  if (cash <= 0 || gold <= 0) return 0;
  if (cash <= gold * CashPerGold() || SellsCash(cash, gold, call.now)) return cash;
  throw Refusal(ErrorCode::UNKNOWN_ERROR, std::to_string(cash) + " cash costs more than " + std::to_string(gold) + " gold");
}

void UpdateInventory(Call& call) {
  const int64_t boughtCash = BoughtCash(call);
  const Value changes = CutToReportable(call, call.parameters["items"], boughtCash);
  ChangeItems(call, changes);
  AddCarsAndParts(call);  // the call may also list cars and parts
}

void InitAccount(Call& call) {
  const auto settings = Table::Of("common/Settings").First();
  call.Section("items") = Value::Map{{"c_Cash", int64_t(settings.Number("startingCash"))},
      {"c_Gold", int64_t(settings.Number("startingGold"))}, {"c_Star", 0}, {"c_Level", 1}};
}

void AddToProfile(Call& call) {
  Value items = call.account["items"];
  if (call.IsSet("hideInventory")) {  // currencies are always sent, since the game doesn't store them
    for (auto& [item, total] : call.account["items"].AsMap())
      if (!item.starts_with("c_")) items.EditMap().erase(item);
  }
  call.response.Set("items", items);
  call.response.Set("totalStars", ItemCount(call, "c_Star"));
}

const CallGroup wallet({.calls = {{"profileGetInventory", GetInventory}, {"profileUpdateInventory", UpdateInventory}},
    .initAccount = InitAccount,
    .addToProfile = AddToProfile});

}  // namespace
}  // namespace server
