#include <set>
#include "engine/core/Text.h"
#include "tests/server/Device.h"

namespace {

// The store's goods, sales and special offers, and purchases for money.
struct StoreServerTest : ServerTest {
  static constexpr const char* goldPack = "1ra32_kovrarun_goldpack_tier05";
  static constexpr int64_t goldInPack = 500;
  static constexpr int64_t rareCasePrice = 200;  // gold
  static constexpr int64_t gracePeriod = 600;    // time in s after the end of a sale during which its prices are still valid

  StoreServerTest() { device.Begin(); }
  // Pays gold for cash.
  void BuyCash(int64_t gold, int64_t cash) {
    device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -gold}, {"c_Cash", cash}}}});
  }
  static Value CardsIn(const Value& answer) { return answer["store"]["sections"]["purchaseCards"]["items"]; }
  Value CardsOnSale() { return CardsIn(device.Call("profileUpgradeCardsGet")); }
  // Returns the upgrade cards on sale, such as "u_civic".
  std::set<std::string> KindsOfCardsOnSale() {
    std::set<std::string> kinds;
    const Value cards = CardsOnSale();
    for (auto& item : cards.AsList()) kinds.insert(item["item"]["type"].AsText());
    return kinds;
  }
  void BuyCase(int64_t gold, const std::string& id = "Store_Rare") {
    device.Call("caseSetPending",
        Value::Map{
            {"caseID", id}, {"caseType", "StoreCase"}, {"caseCategory", "instant"}, {"items", Value::Map{{"c_Gold", -gold}}}});
  }
  static Value OfferIn(const Value& answer, std::string_view name) {  // none if it isn't offered
    for (auto& offer : answer["offersAvailable"].AsList())
      if (offer["offerName"].AsText() == name) return offer;
    return nullptr;
  }
  Value Offer(std::string_view name) { return OfferIn(device.Call("sessionWhoAmI"), name); }
  // Asks the server to start an offer, as the game does when the player first sees the starter pack.
  Value Trigger(const char* name) { return OfferIn(device.Call("profileSpecialOffers", Value::Map{{"trigger", name}}), name); }
  void AwaitOffer(std::string_view name) {
    for (int days = 0; days < 28 && Offer(name).IsNone(); ++days) server.PassTime(day);
  }
  // Returns the id of an offer's product, in lower case, as the game sends it.
  static std::string SkuOf(const Value& offer) { return engine::ToLower(offer["sku"].AsText()); }
  // Waits until an item of that section is on sale, and returns it.
  Value FirstSale(const char* section) {
    for (int days = 0; days < 60; ++days) {
      const Value profile = device.Call("sessionWhoAmI");
      for (auto& item : profile["store"]["sections"][section]["items"].AsList())
        if (item.Has("sale")) return item;
      server.PassTime(day);
    }
    return nullptr;
  }
};

TEST_F(StoreServerTest, PricesAreCheckedByTheServer) {
  constexpr int64_t cashPack = 10'000, cashPackPrice = 500;  // a row of common/CashPacks.tsv
  constexpr int64_t cashPerGold = 17;                        // the usual rate, for other amounts
  device.Give("c_Gold", 1000);
  BuyCase(1);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "one gold is too little, even in a sale";
  BuyCase(rareCasePrice);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  BuyCash(1, cashPack);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  BuyCash(cashPackPrice, cashPack);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  BuyCash(10, 10 * cashPerGold);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold + 1000 - rareCasePrice - cashPackPrice - 10);
}

TEST_F(StoreServerTest, UnaffordablePurchasesChangeNothing) {
  device.Give("c_Cash", 100);
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Star", 5}, {"c_Cash", -101}}}});
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Cash");
  BuyCase(800, "Store_Epic");
  EXPECT_EQ(device.error, ErrorCode::INVENTORY_VALUE_BELOW_ZERO);
  EXPECT_EQ(device.extra.AsText(), "c_Gold");
  EXPECT_EQ(device.AmountOf("c_Cash"), 100);
  EXPECT_EQ(device.AmountOf("c_Star"), 0);
  EXPECT_EQ(device.Call("caseGetAll")["pendingCases"].Count(), 0u);
}

TEST_F(StoreServerTest, SellsCardsOfOwnCarsOnce) {
  device.AddCar("civic");
  const Value item = CardsOnSale()[0];
  EXPECT_EQ(item["item"]["type"].AsText(), "u_civic");
  const int64_t price = item["cost"]["qty"].AsLong();
  device.Give("c_Cash", 2 * price);
  const auto buy = [&](int64_t cash) {
    return device.Call("profileUpgradeCardsClaim", Value::Map{{"itemID", 0}, {"items", Value::Map{{"c_Cash", -cash}}}});
  };
  buy(1);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN) << "too low a price was accepted";
  EXPECT_EQ(buy(price)["items"]["u_civic"], item["item"]["qty"]);
  buy(price);
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN) << "the same cards were sold twice";
  EXPECT_EQ(device.AmountOf("c_Cash"), price);
}

TEST_F(StoreServerTest, SellsNoCardsForACarThatHasAllUpgrades) {
  const std::string car = device.AddCar("civic");
  EXPECT_EQ(CardsOnSale().Count(), 1u);
  device.UpgradeFully(car, "civic");
  server.PassTime(day);
  EXPECT_EQ(CardsOnSale().Count(), 0u);
}

TEST_F(StoreServerTest, DailyCardsAreForDifferentCars) {
  for (const char* car : {"civic", "gtx", "challenger1970"}) device.AddCar(car);
  for (int days = 0; days < 5; ++days) {
    EXPECT_EQ(KindsOfCardsOnSale().size(), 3u);
    server.PassTime(day);
  }
}

TEST_F(StoreServerTest, DailyCardsAreThoseNeededForUpgrades) {
  for (const char* car : {"civic", "gtx", "challenger1970", "impala", "focus", "buick"}) device.AddCar(car);
  for (const char* cards : {"u_civic", "u_impala", "u_buick"}) device.Give(cards, 100);
  for (int days = 0; days < 5; ++days) {
    EXPECT_EQ(KindsOfCardsOnSale(), (std::set<std::string>{"u_challenger1970", "u_focus", "u_gtx"}));
    server.PassTime(day);
  }
}

TEST_F(StoreServerTest, SalesLowerPricesTemporarily) {
  device.Give("c_Gold", 40000);
  for (const char* section : {"cashPack", "cases"}) {
    SCOPED_TRACE(section);
    const Value item = FirstSale(section), goods = item["item"];
    ASSERT_TRUE(item.IsMap());
    const int64_t before = item["sale"]["originalCost"]["qty"].AsLong();
    const int64_t price = item["cost"]["qty"].AsLong();
    EXPECT_LT(price, before);
    const auto buy = [&] {
      if (goods["category"].AsText() == "case") BuyCase(price, goods["type"].AsText());
      else BuyCash(price, goods["qty"].AsLong());
    };
    buy();
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    const int64_t now = device.Call("sessionWhoAmI")["time"].AsLong();
    server.PassTime(item["sale"]["dateEnd"].AsLong() - now + gracePeriod / 2);
    buy();
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the sale price is no longer valid";
    server.PassTime(gracePeriod);
    buy();
    EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  }
}

TEST_F(StoreServerTest, SeasonalSalesHaveTheirOwnPictures) {
  constexpr int64_t winterSale = 1703116800;  // start of one of these sales, which recur every 365 days (assets/server/sales.json)
  constexpr int64_t year = 365 * day;
  const auto look = [&] { return device.Call("profileUpgradeCardsGet")["store"]["look"]; };
  const int64_t sinceLastSale = (device.Call("sessionWhoAmI")["time"].AsLong() - winterSale) % year;
  server.PassTime(year - sinceLastSale + 60);  // advances the clock to the next sale
  EXPECT_TRUE(look().IsMap());
  server.PassTime(7 * day);
  EXPECT_TRUE(look().IsNone());
}

TEST_F(StoreServerTest, BoughtCardsAreNoLongerOnSale) {
  device.AddCar("civic");
  const Value item = FirstSale("purchaseCards");
  ASSERT_TRUE(item.IsMap());
  const int64_t price = item["cost"]["qty"].AsLong();
  device.Give("c_Cash", price);
  const Value answer =
      device.Call("profileUpgradeCardsClaim", Value::Map{{"itemID", item["itemID"]}, {"items", Value::Map{{"c_Cash", -price}}}});
  const Value bought = CardsIn(answer)[0];
  EXPECT_EQ(bought["purchased"].AsLong(), 1);
  EXPECT_FALSE(bought.Has("sale"));
}

TEST_F(StoreServerTest, SalesBeginWhenTheCardsAreRenewed) {
  int newSales = 0;
  std::set<int64_t> previousSales;  // items on sale at the last renewal
  for (int renewals = 0; renewals < 30; ++renewals) {
    const Value answer = device.Call("profileUpgradeCardsGet"), sections = answer["store"]["sections"];
    const int64_t now = answer["time"].AsLong();
    std::set<int64_t> sales;
    for (auto& item : sections["cashPack"]["items"].AsList()) {
      if (!item.Has("sale")) continue;
      sales.insert(item["itemID"].AsLong());
      if (renewals == 0 || previousSales.contains(item["itemID"].AsLong())) continue;
      ++newSales;
      EXPECT_LT(now - item["sale"]["dateStart"].AsLong(), 60);
    }
    previousSales = sales;
    server.PassTime(sections["purchaseCards"]["countdown"].AsLong() - now + 1);
  }
  EXPECT_GT(newSales, 0);
}

TEST_F(StoreServerTest, APaymentCountsOnce) {
  for (int i = 0; i < 2; ++i) {  // the game repeats the call if the answer gets lost
    EXPECT_EQ(device.Buy(goldPack, "a")["items"]["c_Gold"].AsLong(), startingGold + goldInPack);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  Device other(server, "other phone");
  other.Begin();
  other.Buy(goldPack, "a");
  EXPECT_EQ(other.AmountOf("c_Gold"), startingGold) << "another player has used the same payment";
}

TEST_F(StoreServerTest, ForgedReceiptsAreRefused) {
  device.Call("storePurchase", Value::Map{{"sku", goldPack}, {"transactionId", "b"}, {"receipt", "none"}});
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);
  ExpectUnharmed();
}

TEST_F(StoreServerTest, AdvertsCanBeRemoved) {
  const Value bought = device.Buy("1ra32_kovrarun_removeads_tier3", "c");
  EXPECT_EQ(bought["adServe"]["enabled"].AsLong(), 0);
  EXPECT_EQ(bought["store"]["sections"]["misc"]["items"].Count(), 0u);
}

// Payments are also recorded in payments.txt, from which a restored database takes them.
TEST_F(StoreServerTest, PaymentsSurviveADamagedStateAndCountOnce) {
  using engine::Files;
  const std::string state = Files::DataFolder() + "/server.db", backup = state + ".last";
  Restart();  // creates a backup that includes the player
  const auto stateBeforePayment = Files::ReadAllBytes(backup);
  Files::WriteAllText(Files::DataFolder() + "/payments.txt", "[\"earlier\",\"Gol");  // an incomplete line, as on a full disk
  device.Buy(goldPack, "a");

  // The database is damaged, and its backup doesn't know the payment.
  server.Stop();
  Files::WriteAllBytes(backup, stateBeforePayment);
  Files::WriteAllText(state, "damaged");
  for (int starts = 0; starts < 2; ++starts) {
    Restart();
    EXPECT_EQ(device.Call("sessionInit")["items"]["c_Gold"].AsLong(), startingGold + goldInPack);
    EXPECT_EQ(device.Buy(goldPack, "a")["items"]["c_Gold"].AsLong(), startingGold + goldInPack);
  }

  device.Call("profileDelete");
  device.Begin();
  EXPECT_EQ(device.Buy(goldPack, "a")["items"]["c_Gold"].AsLong(), startingGold) << "a new player has used the payment again";
}

TEST_F(StoreServerTest, OffersGiveTheirCasesAndDisappear) {
  const Value offer = Trigger("promoOffer1");
  EXPECT_EQ(offer["offerEnd"].AsLong() - offer["offerStart"].AsLong(), day);
  const Value answer = device.Buy(SkuOf(offer), "a");
  EXPECT_EQ(answer["items"]["c_Cash"].AsLong(), 5000);
  EXPECT_EQ(answer["pendingCases"].Count(), 1u);
  EXPECT_TRUE(OfferIn(answer, "promoOffer1").IsNone());
  const Value more = device.Buy(SkuOf(Offer("versusPromotion01")), "b");
  EXPECT_EQ(more["pendingCases"].Count(), 1u + 3) << "the offer contains one of its cases twice";
}

TEST_F(StoreServerTest, CarsAreOnlySoldToPlayersWithoutThem) {
  AwaitOffer("heroEscort");
  const Value offer = Offer("heroEscort");
  ASSERT_TRUE(offer.IsMap());
  Device owner(server, "other phone");
  owner.Begin();
  owner.AddCar("escort");
  EXPECT_TRUE(OfferIn(owner.Call("sessionWhoAmI"), "heroEscort").IsNone());
  // The player paid just before winning the car, so only the rest of the offer is given.
  EXPECT_EQ(owner.Buy(SkuOf(offer), "owner's payment")["items"]["c_Cash"], offer["rewards"]["items"]["c_Cash"]);
  EXPECT_EQ(owner.Call("carGetAllDetails")["cars"].Count(), 1u);

  EXPECT_EQ(device.Buy(SkuOf(offer), "a")["carsAdd"]["success"][0]["name"].AsText(), "escort");
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 1u);
  EXPECT_TRUE(Offer("heroEscort").IsNone());
}

TEST_F(StoreServerTest, ScheduledOffersAreSoldOncePerPeriod) {
  for (const char* payment : {"a", "b"}) {
    AwaitOffer("chainDresk");
    ASSERT_TRUE(Offer("chainDresk").IsMap()) << payment;
    device.Buy(SkuOf(Offer("chainDresk")), payment);
    EXPECT_TRUE(Offer("chainDresk").IsNone());
  }
}

TEST_F(StoreServerTest, TheGameCantStartOffersOfLeagues) {
  EXPECT_EQ(Trigger("versusPromotion01")["offerStart"].AsLong(), 0) << "the offer has started";
}

TEST_F(StoreServerTest, OffersExpire) {
  EXPECT_TRUE(Trigger("promoOffer1").IsMap());
  server.PassTime(day + 1);
  EXPECT_TRUE(Trigger("promoOffer1").IsNone());
}

}  // namespace
