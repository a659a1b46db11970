#include <set>
#include "tests/server/ServerTest.h"

namespace {

// The goods of the store that are paid with gold and cash, and their sales. PurchasesTest.cpp tests payments with real money,
// OffersTest.cpp special offers.
//
// The server lists the goods in sections. Each item looks like this; "sale" is only present if the price is lowered:
//   {"itemID": 0, "item": {"category": "cards", "type": "u_civic", "qty": 5}, "cost": {"type": "cash", "qty": 900}, "sale": {…}}
struct StoreTest : PlayerTest {
  static int64_t PriceOf(const Value& item) { return item["cost"]["qty"].AsLong(); }

  void BuyCase(const std::string& id, int64_t gold) {
    device.Call("caseSetPending",
        Value::Map{
            {"caseID", id}, {"caseType", "StoreCase"}, {"caseCategory", "instant"}, {"items", Value::Map{{"c_Gold", -gold}}}});
  }
  void BuyCash(int64_t cash, int64_t gold) {
    device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -gold}, {"c_Cash", cash}}}});
  }
  Value BuyCards(const Value& item, int64_t cash) {
    return device.Call(
        "profileUpgradeCardsClaim", Value::Map{{"itemID", item["itemID"]}, {"items", Value::Map{{"c_Cash", -cash}}}});
  }

  int64_t Now() { return device.Call("sessionWhoAmI")["time"].AsLong(); }
  Value ItemsIn(const char* section) { return device.Call("sessionWhoAmI")["store"]["sections"][section]["items"]; }
  // Returns the upgrade cards that the store offers today: "u_civic" are cards for a Civic.
  std::set<std::string> KindsOfCards() {
    std::set<std::string> kinds;
    const Value items = ItemsIn("purchaseCards");
    for (auto& item : items.AsList()) kinds.insert(item["item"]["type"].AsText());
    return kinds;
  }
  // Waits until a sale lowers the price of an item in this section, and returns the item; none if that takes two months.
  Value AwaitSale(const char* section) {
    for (int days = 0; days < 60; ++days) {
      const Value items = ItemsIn(section);
      for (auto& item : items.AsList())
        if (item.Has("sale")) return item;
      server.PassTime(day);
    }
    return nullptr;
  }
};

// ---- prices

TEST_F(StoreTest, ACaseCostsItsPrice) {
  constexpr int64_t price = 200;  // gold; a row of common/StoreCases.tsv
  device.Give("c_Gold", price);
  BuyCase("Store_Rare", 1);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the server has accepted one gold";
  BuyCase("Store_Rare", price);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

TEST_F(StoreTest, APackOfCashCostsItsPrice) {
  constexpr int64_t cash = 10'000, price = 500;  // a row of common/CashPacks.tsv
  device.Give("c_Gold", price);
  BuyCash(cash, 1);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the server has accepted one gold";
  BuyCash(cash, price);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

TEST_F(StoreTest, OtherAmountsOfCashHaveAFixedRate) {
  constexpr int64_t cashPerGold = 17;  // goldToCashConversionRate in common/Settings.tsv
  BuyCash(10 * cashPerGold + 1, 10);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  BuyCash(10 * cashPerGold, 10);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(StoreTest, UnaffordablePurchasesChangeNothing) {
  device.Give("c_Cash", 100);
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Star", 5}, {"c_Cash", -101}}}});
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Cash");
  EXPECT_EQ(device.AmountOf("c_Cash"), 100);
  EXPECT_EQ(device.AmountOf("c_Star"), 0);

  BuyCase("Store_Epic", /*gold=*/800);
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Gold");
  EXPECT_EQ(device.Call("caseGetAll")["pendingCases"].Count(), 0u);
}

// ---- upgrade cards, of which the store offers others each day

TEST_F(StoreTest, SellsCardsOfOwnCarsOnce) {
  device.AddCar("civic");
  const Value item = ItemsIn("purchaseCards")[0];
  EXPECT_EQ(item["item"]["type"].AsText(), "u_civic");
  const int64_t price = PriceOf(item);
  device.Give("c_Cash", 2 * price);

  BuyCards(item, 1);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN) << "too low a price was accepted";
  EXPECT_EQ(BuyCards(item, price)["items"]["u_civic"], item["item"]["qty"]);
  BuyCards(item, price);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN) << "the same cards were sold twice";
  EXPECT_EQ(device.AmountOf("c_Cash"), price);
}

TEST_F(StoreTest, SellsNoCardsForACarThatHasAllUpgrades) {
  const std::string car = device.AddCar("civic");
  EXPECT_EQ(KindsOfCards().size(), 1u);
  device.UpgradeFully(car, "civic");
  server.PassTime(day);
  EXPECT_EQ(KindsOfCards().size(), 0u);
}

TEST_F(StoreTest, DailyCardsAreForDifferentCars) {
  for (const char* car : {"civic", "gtx", "challenger1970"}) device.AddCar(car);
  for (int days = 0; days < 5; ++days) {
    EXPECT_EQ(KindsOfCards().size(), 3u);
    server.PassTime(day);
  }
}

TEST_F(StoreTest, DailyCardsAreThoseNeededForUpgrades) {
  for (const char* car : {"civic", "gtx", "challenger1970", "impala", "focus", "buick"}) device.AddCar(car);
  for (const char* cards : {"u_civic", "u_impala", "u_buick"}) device.Give(cards, 100);
  for (int days = 0; days < 5; ++days) {
    EXPECT_EQ(KindsOfCards(), (std::set<std::string>{"u_challenger1970", "u_focus", "u_gtx"}));
    server.PassTime(day);
  }
}

// ---- sales

TEST_F(StoreTest, SalesLowerPricesTemporarily) {
  constexpr int64_t gracePeriod = 600;  // s after the end of a sale during which its prices are still valid
  const auto buy = [this](const Value& item) {
    const Value& goods = item["item"];
    if (goods["category"].AsText() == "case") BuyCase(goods["type"].AsText(), PriceOf(item));
    else BuyCash(goods["qty"].AsLong(), PriceOf(item));
  };
  device.Give("c_Gold", 40'000);  // enough for all purchases
  for (const char* section : {"cashPack", "cases"}) {
    SCOPED_TRACE(section);
    const Value item = AwaitSale(section);
    ASSERT_TRUE(item.IsMap());
    EXPECT_LT(PriceOf(item), item["sale"]["originalCost"]["qty"].AsLong());
    buy(item);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);

    server.PassTime(item["sale"]["dateEnd"].AsLong() - Now() + gracePeriod / 2);
    buy(item);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the price has risen for a player who was about to buy";
    server.PassTime(gracePeriod);
    buy(item);
    EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the sale price is still valid";
  }
}

// A running game learns of sales only when it asks for new cards.
TEST_F(StoreTest, SalesBeginWhenTheCardsAreRenewed) {
  int sales = 0;
  for (int days = 0; days < 30; ++days) {
    const Value sections = device.Call("profileUpgradeCardsGet")["store"]["sections"];
    const int64_t nextRenewal = sections["purchaseCards"]["countdown"].AsLong();
    for (auto& pack : sections["cashPack"]["items"].AsList()) {
      if (!pack.Has("sale")) continue;
      ++sales;
      EXPECT_EQ((nextRenewal - pack["sale"]["dateStart"].AsLong()) % day, 0) << "the cards are renewed at another time of the day";
    }
    server.PassTime(day);
  }
  EXPECT_GT(sales, 0);
}

TEST_F(StoreTest, SeasonalSalesHaveTheirOwnPictures) {
  constexpr int64_t firstWinterSale = 1703116800;  // Unix seconds; see assets/server/sales.json
  constexpr int64_t interval = 365 * day;
  const auto pictures = [this] { return device.Call("profileUpgradeCardsGet")["store"]["look"]; };
  const int64_t sinceLastSale = (Now() - firstWinterSale) % interval;
  server.PassTime(interval - sinceLastSale + 60);  // advances the clock to the first minute of the next winter sale
  EXPECT_TRUE(pictures().IsMap());
  server.PassTime(7 * day);
  EXPECT_TRUE(pictures().IsNone());
}

TEST_F(StoreTest, BoughtCardsAreNoLongerInTheSale) {
  device.AddCar("civic");
  const Value item = AwaitSale("purchaseCards");
  ASSERT_TRUE(item.IsMap());
  device.Give("c_Cash", PriceOf(item));
  const Value answer = BuyCards(item, PriceOf(item));
  const Value& bought = answer["store"]["sections"]["purchaseCards"]["items"][0];
  EXPECT_EQ(bought["purchased"].AsLong(), 1);
  EXPECT_FALSE(bought.Has("sale"));
}

}  // namespace
