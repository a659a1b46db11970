#include "engine/core/Assets.h"
#include "engine/core/Random.h"
#include "server/Tables.h"
#include "server/calls/Wallet.h"

// What the store sells: cases, packs of cash and gold, a daily choice of upgrade cards, and special offers (assets/server/offers.json).
namespace server {
namespace {

constexpr int cardsOnSale = 3, cardsInPack = 5;
constexpr int64_t cardsStay = 24 * 3600;               // seconds

Value Item(int64_t id, const std::string& reference, Value goods, const char* currency, int64_t price) {
  return Value::Map{{"itemID", id}, {"legacySheetReference", reference}, {"item", std::move(goods)}, {"cost", Value::Map{{"type", currency}, {"qty", price}}}};
}
Value Goods(const char* category, const std::string& type, int64_t amount) {
  return Value::Map{{"category", category}, {"type", type}, {"qty", amount}};
}
Value Section(Value::List items) { return Value::Map{{"items", std::move(items)}}; }

Value Cases() {
  Value::List items;
  for (auto row : Table::Of("common/StoreCases").Rows()) {
    items.push_back(Item(1 + int64_t(items.size()), row["id"], Goods("case", row["storeCase"], 1), "gold", int64_t(row.Number("goldCost"))));
  }
  return Section(std::move(items));
}
Value CashPacks() {
  Value::List items;
  for (auto row : Table::Of("common/CashPacks").Rows()) {
    items.push_back(Item(11 + int64_t(items.size()), row["id"], Goods("currency", "c_Cash", int64_t(row.Number("cash"))), "gold", int64_t(row.Number("goldCost"))));
  }
  return Section(std::move(items));
}
Value GoldPacks() {
  Value::List items;
  for (auto row : Table::Of("common/GoldPacks").Rows()) {
    if (row["isActive"] == "true") items.push_back(Item(21 + int64_t(items.size()), row["id"], Goods("currency", "c_Gold", int64_t(row.Number("gold"))), "iap", 0));
  }
  return Section(std::move(items));
}

// Cards of cars that the player owns, others each day.
void RenewCards(Call& call) {
  Value& offer = call.Of("cardOffer");
  std::vector<std::string> cars;
  for (auto& [id, car] : call.account["cars"].AsMap()) cars.push_back(car["name"].AsText());
  if (call.now < offer["countdown"].AsLong() && (offer["items"].Count() || cars.empty())) return;
  Value::List items;
  while (int(items.size()) < cardsOnSale && !cars.empty()) {
    const auto drawn = cars.begin() + engine::SecureRandom(1)[0] % std::ssize(cars);
    const std::string& rarity = Table::Of("cars/car").Find(*drawn)["rarity"];
    const int64_t price = int64_t(Table::Of("common/UpgradeCardsPurchaseCosts").Find(rarity).Number("cash")) * cardsInPack;
    items.push_back(Item(int64_t(items.size()), "", Goods("cards", "u_" + *drawn, cardsInPack), "cash", price));
    items.back().Set("purchased", 0);
    cars.erase(drawn);
  }
  offer = Value::Map{{"countdown", call.now + cardsStay}, {"items", std::move(items)}};
}

void GetCards(Call& call) {
  RenewCards(call);
  call.answer.Set("store", Value::Map{{"sections", Value::Map{{"purchaseCards", call.account["cardOffer"]}}}});
}

void BuyCards(Call& call) {
  const int64_t id = call.Number("itemID");
  auto& items = call.Of("cardOffer").EditMap()["items"].EditList();
  if (id < 0 || id >= std::ssize(items) || items[size_t(id)]["purchased"].AsLong()) {
    throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, "these cards aren't on sale");
  }
  Value& item = items[size_t(id)];
  if (!PaysCash(call.sent["items"], item["cost"]["qty"].AsLong())) throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, "these cards cost more than that");
  ChangeItems(call, call.sent["items"]);
  ChangeItem(call, item["item"]["type"].AsText(), item["item"]["qty"].AsLong());
  item.Set("purchased", 1);
  GetCards(call);
}

const Value& AllOffers() { static const Value offers = engine::ReadJson(engine::ReadAsset("server/offers.json")); return offers; }

void AnswerOffers(Call& call) {
  Value::List offers;
  for (Value offer : AllOffers().AsList()) {
    const std::string& name = offer["offerName"].AsText();
    const Value& times = call.account["offers"][name];
    if (times["end"].AsLong() && times["end"].AsLong() <= call.now) continue;          // over, for this player
    const std::string& product = Table::Of("common/OfferPacks").Find(name)["iap"];
    offer.Set("iap", product);
    offer.Set("sku", Table::Of("common/IAP").Find(product)["sku"]);
    offer.Set("offerStart", times["start"].AsLong());
    offer.Set("offerEnd", times["end"].AsLong());
    offers.push_back(std::move(offer));
  }
  call.answer.Set("offersAvailable", std::move(offers));
}

void StartOffer(Call& call) {                          // its time runs from when the player first sees it
  const std::string& name = call.Text("trigger");
  for (auto& offer : AllOffers().AsList()) {
    if (offer["offerName"].AsText() != name || call.account["offers"].Has(name)) continue;
    call.Of("offers").Set(name, Value::Map{{"start", call.now}, {"end", call.now + offer["duration"].AsLong() * 3600}});
  }
  AnswerOffers(call);
}

void Begin(Call& call) { call.Of("offers") = Value::Map{}, call.Of("cardOffer") = Value::Map{}; }

void Profile(Call& call) {                             // always all: the game doesn't keep it
  RenewCards(call);
  const Value noAds = Item(31, "removeAds", Goods("special", "NoAds", 1), "iap", 0);
  call.answer.Set("store", Value::Map{{"sections", Value::Map{{"cases", Cases()}, {"cashPack", CashPacks()}, {"goldPack", GoldPacks()},
    {"purchaseCards", call.account["cardOffer"]}, {"misc", Section({noAds})}}}});
  AnswerOffers(call);
}

const Family store({
  .calls = {{"profileUpgradeCardsGet", GetCards}, {"profileUpgradeCardsClaim", BuyCards}, {"profileSpecialOffers", StartOffer}},
  .begin = Begin, .profile = Profile});

}  // namespace
}  // namespace server
