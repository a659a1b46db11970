#include "server/calls/Store.h"
#include "engine/core/Random.h"
#include "server/Bundles.h"
#include "server/CallGroup.h"
#include "server/LiveFile.h"
#include "server/Tables.h"
#include "server/calls/CarUpgrades.h"
#include "server/calls/Wallet.h"

// The store's permanent goods: cases, packs of cash and gold, and a daily choice of upgrade cards; and their sales, which last for
// some days (assets/server/sales.json).
namespace server {
namespace {

constexpr size_t carsPerDay = 3;  // number of cars whose upgrade cards are offered each day
constexpr int cardsInPack = 5;    // cards that are sold together

// Id of the first item of each section. They are ten apart, so that cases, packs and other goods never share an id. Upgrade cards
// have ids of their own: their positions, by which the game buys them.
constexpr int64_t firstCaseId = 1;
constexpr int64_t firstCashPackId = 11;
constexpr int64_t firstGoldPackId = 21;
constexpr int64_t removeAdsId = 31;
constexpr int64_t firstCardsId = 0;

// currency: "gold", "cash", or "iap" for real money. Only the platform's store knows prices in real money.
Value Item(int64_t id, const std::string& reference, Value goods, const char* currency, int64_t price) {
  return Value::Map{{"itemID", id}, {"legacySheetReference", reference}, {"item", std::move(goods)},
      {"cost", Value::Map{{"type", currency}, {"qty", price}}}};
}

Value Goods(const char* category, const std::string& type, int64_t amount) {
  return Value::Map{{"category", category}, {"type", type}, {"qty", amount}};
}
Value StoreSection(Value::List items) { return Value::Map{{"items", std::move(items)}}; }

// ---- sales

constexpr const char* cardsReference = "UpgradeCards";  // name of the cards of the day in sales.json

const Value& Sales() {
  static LiveFile file("server/sales.json");
  return file.Read();
}

struct Sale {
  double discount;  // percent
  Window window;
};

// Returns the sale of an item that runs now; none if the item has its usual price.
std::optional<Sale> SaleOf(const std::string& reference, int64_t now) {
  for (auto& sale : Sales().AsList()) {
    if (sale["item"].AsText() != reference) continue;
    if (const auto window = RunningWindow(sale, now)) return Sale{sale["discount"].AsDouble(), *window};
  }
  return {};
}

int64_t DiscountedPrice(int64_t price, const std::optional<Sale>& sale) {
  return sale ? int64_t(std::ceil(double(price) * (100 - sale->discount) / 100)) : price;
}

// Lowers the item's price, and adds the sale to its description. Does nothing if there is no sale.
void ApplySale(Value& item, const std::optional<Sale>& sale) {
  if (!sale) return;
  const int64_t price = item["cost"]["qty"].AsLong();
  item.EditMap()["cost"].Set("qty", DiscountedPrice(price, sale));
  item.Set("sale",
      Value::Map{{"discount", sale->discount}, {"originalCost", Value::Map{{"qty", price}}}, {"dateStart", sale->window.start},
          {"dateEnd", sale->window.end}});
}

// Returns the pictures of a seasonal sale; none if there is no such sale now.
Value SeasonalLook(const Call& call) {
  for (auto& sale : Sales().AsList())
    if (const std::string& look = sale["look"].AsText(); !look.empty() && RunningWindow(sale, call.now))
      return DescribeBundle(look, call.address);
  return nullptr;
}

// ---- sections

Value Cases(int64_t now) {
  Value::List items;
  for (auto row : Table::Of("common/StoreCases").Rows()) {
    const bool isForMoney = !row["iap"].empty();
    const int64_t id = firstCaseId + int64_t(items.size());
    const int64_t price = isForMoney ? 0 : int64_t(row.Number("goldCost"));
    items.push_back(Item(id, row["id"], Goods("case", row["storeCase"], 1), isForMoney ? "iap" : "gold", price));
    if (!isForMoney) ApplySale(items.back(), SaleOf(row["id"], now));
  }
  return StoreSection(std::move(items));
}

Value CashPacks(int64_t now) {
  Value::List items;
  for (auto row : Table::Of("common/CashPacks").Rows()) {
    const int64_t id = firstCashPackId + int64_t(items.size());
    const Value cash = Goods("currency", "c_Cash", int64_t(row.Number("cash")));
    items.push_back(Item(id, row["id"], cash, "gold", int64_t(row.Number("goldCost"))));
    ApplySale(items.back(), SaleOf(row["id"], now));
  }
  return StoreSection(std::move(items));
}

Value GoldPacks() {
  Value::List items;
  for (auto row : Table::Of("common/GoldPacks").Rows()) {
    if (row["isActive"] != "true") continue;
    const int64_t id = firstGoldPackId + int64_t(items.size());
    const Value gold = Goods("currency", "c_Gold", int64_t(row.Number("gold")));
    items.push_back(Item(id, row["id"], gold, "iap", 0));
  }
  return StoreSection(std::move(items));
}

// The player's cars that can use more cards.
struct CarsForCards {
  std::vector<std::string> needed;  // cars that need cards for their next upgrade
  std::vector<std::string> others;
};

CarsForCards FindCarsForCards(const Call& call) {
  CarsForCards found;
  for (auto& [id, car] : call.account["cars"].AsMap()) {
    if (UpgradeLevelOf(car) >= HighestUpgradeLevel()) continue;
    auto& cars = NeedsUpgradeCards(call, car) ? found.needed : found.others;
    cars.push_back(car["name"].AsText());
  }
  return found;
}

// Selects random cars, and offers cards for them. Cars that need cards come first. In a sale, only the first pack of cards is
// cheaper.
Value::List DrawCards(CarsForCards cars, int64_t now) {
  Value::List items;
  while (items.size() < carsPerDay && !(cars.needed.empty() && cars.others.empty())) {
    auto& candidates = cars.needed.empty() ? cars.others : cars.needed;
    const auto drawnCar = candidates.begin() + engine::SecureRandom(1)[0] % std::ssize(candidates);
    const std::string& rarity = Table::Of("cars/car").Find(*drawnCar)["rarity"];
    const int64_t price = int64_t(Table::Of("common/UpgradeCardsPurchaseCosts").Find(rarity).Number("cash")) * cardsInPack;
    const int64_t id = firstCardsId + int64_t(items.size());
    items.push_back(Item(id, "", Goods("cards", "u_" + *drawnCar, cardsInPack), "cash", price));
    items.back().Set("purchased", 0);
    candidates.erase(drawnCar);
  }
  if (!items.empty()) ApplySale(items.front(), SaleOf(cardsReference, now));
  return items;
}

// Offers new cards each day. A player without cars has no offer, and gets one as soon as there is a first car.
void RenewCards(Call& call) {
  Value& offer = call.Section("cardOffer");
  call.LimitTimer(offer, "countdown", day);  // in case the computer's clock was ahead when the offer was made
  const CarsForCards cars = FindCarsForCards(call);
  const bool hasCars = !cars.needed.empty() || !cars.others.empty();
  const bool isFirstOffer = !offer["items"].Count() && hasCars;
  const bool isNewDay = call.now >= offer["countdown"].AsLong();
  const int64_t nextMidnight = (call.now / day + 1) * day;
  if (isFirstOffer || isNewDay) offer = Value::Map{{"countdown", nextMidnight}, {"items", DrawCards(cars, call.now)}};
}

// Returns the part of the store that changes daily. Sales begin and end at midnight like the card offers, so a running game learns
// of them when it asks for new cards.
Value StoreOfTheDay(Call& call) {
  RenewCards(call);
  return Value::Map{
      {"sections",
          Value::Map{{"cases", Cases(call.now)}, {"cashPack", CashPacks(call.now)}, {"purchaseCards", call.account["cardOffer"]}}},
      {"look", SeasonalLook(call)}};
}

void GetCards(Call& call) { call.response.Set("store", StoreOfTheDay(call)); }

void BuyCards(Call& call) {
  const int64_t id = call.Number("itemID");
  const Value& payment = call.parameters["items"];
  auto& items = call.Section("cardOffer").EditMap()["items"].EditList();
  if (id < 0 || id >= std::ssize(items) || items[size_t(id)]["purchased"].AsLong()) {
    throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, "these cards aren't on sale");
  }
  Value& item = items[size_t(id)];
  if (!PaysCash(payment, item["cost"]["qty"].AsLong()))
    throw Refusal(ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN, "the cards cost more than was paid");
  Pay(call, payment);
  ChangeItem(call, item["item"]["type"].AsText(), item["item"]["qty"].AsLong());
  item.Set("purchased", 1);
  item.EditMap().erase("sale");  // otherwise the game would list it among the sales at each start that day
  GetCards(call);
}

void InitAccount(Call& call) { call.Section("cardOffer") = Value::Map{}; }

// ---- prices

// Returns the row of a case or a pack of cash in the store's sheets.
Table::Row FindGoods(const std::string& reference) {
  const auto storeCase = Table::Of("common/StoreCases").Find(reference);
  return storeCase ? storeCase : Table::Of("common/CashPacks").Find(reference);
}

// Returns the row of the store that sells this case; none if it isn't sold.
Table::Row FindStoreRowOfCase(const std::string& caseID) {
  const Table& cases = Table::Of("common/StoreCases");
  for (auto row : cases.Rows())
    if (row["storeCase"] == caseID) return row;
  return cases.Find("");  // no such row
}

const CallGroup store({.calls = {{"profileUpgradeCardsGet", GetCards}, {"profileUpgradeCardsClaim", BuyCards}},
    .initAccount = InitAccount,
    .addToProfile = RespondWithStore});

}  // namespace

std::optional<Window> RunningWindow(const Value& schedule, int64_t now) {
  const int64_t interval = schedule["every"].AsLong() * day;
  const int64_t elapsed = now - schedule["first"].AsLong();
  if (interval <= 0 || elapsed < 0) return {};
  const int64_t start = now - elapsed % interval;
  const int64_t end = start + schedule["duration"].AsLong() * hour;
  if (now >= end) return {};
  return Window{start, end};
}

int64_t GoldPriceOf(const std::string& reference, int64_t now) {
  constexpr int64_t gracePeriod = 10 * 60;  // s, for players who were about to buy when the sale ended
  const int64_t regularPrice = int64_t(FindGoods(reference).Number("goldCost"));
  const auto priceAt = [&](int64_t time) { return DiscountedPrice(regularPrice, SaleOf(reference, time)); };
  return std::min(priceAt(now), priceAt(now - gracePeriod));
}

bool SellsCash(int64_t cash, int64_t gold, int64_t now) {
  const auto packs = Table::Of("common/CashPacks").Rows();
  return std::ranges::any_of(
      packs, [&](const Table::Row& pack) { return cash <= int64_t(pack.Number("cash")) && gold >= GoldPriceOf(pack["id"], now); });
}

bool IsSoldInStore(const std::string& caseID) { return bool(FindStoreRowOfCase(caseID)); }

void CheckCasePrice(const Call& call, const std::string& caseID) {
  const Table::Row row = FindStoreRowOfCase(caseID);
  const bool isForMoney = !row["iap"].empty();
  if (isForMoney) throw Refusal(ErrorCode::UNKNOWN_ERROR, "this case can only be bought with real money");
  const int64_t price = GoldPriceOf(row["id"], call.now);
  if (!PaysGold(call.parameters["items"], price))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "this case costs " + std::to_string(price) + " gold");
}

// Responds with the whole store, not only with what changes daily, since the game doesn't keep the rest.
void RespondWithStore(Call& call) {
  Value store = StoreOfTheDay(call);
  Value::List miscItems;
  if (!call.account["products"].Has("removeAds"))
    miscItems.push_back(Item(removeAdsId, "removeAds", Goods("special", "NoAds", 1), "iap", 0));
  Value& sections = store.EditMap()["sections"];
  sections.Set("goldPack", GoldPacks());
  sections.Set("misc", StoreSection(std::move(miscItems)));
  call.response.Set("store", std::move(store));
}

}  // namespace server
