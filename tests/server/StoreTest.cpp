#include "engine/core/Text.h"
#include "tests/server/Device.h"

namespace {

struct StoreServerTest : ServerTest {
  StoreServerTest() { device.Begin(); }
  // Pays with real money.
  Value Buy(const std::string& sku, const std::string& transaction) { return Buy(device, sku, transaction); }
  static Value Buy(Device& who, const std::string& sku, const std::string& transaction) {
    return who.Call("storePurchase",
        Value::Map{{"sku", sku}, {"transactionId", transaction}, {"receipt", "practice " + sku + " " + transaction}});
  }
  void BuyCase(int64_t gold, const std::string& id = "Store_Rare") {
    device.Call("caseSetPending",
        Value::Map{
            {"caseID", id}, {"caseType", "StoreCase"}, {"caseCategory", "instant"}, {"items", Value::Map{{"c_Gold", -gold}}}});
  }
  static const Value* Offer(const Value& answer, std::string_view name) {  // null if it isn't offered
    for (auto& offer : answer["offersAvailable"].AsList())
      if (offer["offerName"].AsText() == name) return &offer;
    return nullptr;
  }
  // Waits until an item of that section is on sale, and returns it.
  Value FirstSale(const char* section) {
    for (int day = 0; day < 60; ++day) {
      const Value profile = device.Call("sessionWhoAmI", Value::Map{{"full", 1}});
      for (auto& item : profile["store"]["sections"][section]["items"].AsList())
        if (item.Has("sale")) return item;
      server.PassTime(24 * 3600);
    }
    return nullptr;
  }
};

TEST_F(StoreServerTest, PricesAreCheckedByTheServer) {
  device.Give("c_Gold", 1000);
  BuyCase(1);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  BuyCase(200);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -1}, {"c_Cash", 10000}}}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -500}, {"c_Cash", 10000}}}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -10}, {"c_Cash", 170}}}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "17 cash for each gold";
  EXPECT_EQ(device.Has("c_Gold"), 100 + 1000 - 200 - 500 - 10);
}

TEST_F(StoreServerTest, SellsNoCardsForACarThatHasAllUpgrades) {
  const std::string car = device.AddCar("civic");
  const auto offered = [&] { return device.Call("profileUpgradeCardsGet")["store"]["sections"]["purchaseCards"]["items"].Count(); };
  EXPECT_EQ(offered(), 1u);
  device.UpgradeFully(car, "civic");
  server.PassTime(24 * 3600);
  EXPECT_EQ(offered(), 0u);
}

TEST_F(StoreServerTest, DailyCardsAreForDifferentCars) {
  for (const char* car : {"civic", "gtx", "challenger1970"}) device.AddCar(car);
  for (int days = 0; days < 5; ++days) {
    std::set<std::string> cars;
    const Value store = device.Call("profileUpgradeCardsGet")["store"];
    for (auto& item : store["sections"]["purchaseCards"]["items"].AsList()) cars.insert(item["item"]["type"].AsText());
    EXPECT_EQ(cars.size(), 3u);
    server.PassTime(24 * 3600);
  }
}

TEST_F(StoreServerTest, DailyCardsAreThoseNeededForUpgrades) {
  for (const char* car : {"civic", "gtx", "challenger1970", "impala", "focus", "buick"}) device.AddCar(car);
  for (const char* cards : {"u_civic", "u_impala", "u_buick"}) device.Give(cards, 100);
  for (int days = 0; days < 5; ++days) {
    std::set<std::string> offered;
    const Value store = device.Call("profileUpgradeCardsGet")["store"];
    for (auto& item : store["sections"]["purchaseCards"]["items"].AsList()) offered.insert(item["item"]["type"].AsText());
    EXPECT_EQ(offered, (std::set<std::string>{"u_challenger1970", "u_focus", "u_gtx"}));
    server.PassTime(24 * 3600);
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
      if (goods["category"].AsText() == "case") return BuyCase(price, goods["type"].AsText());
      device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Gold", -price}, {"c_Cash", goods["qty"]}}}});
    };
    buy();
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    const int64_t now = device.Call("sessionWhoAmI", Value::Map{{"full", 1}})["time"].AsLong();
    server.PassTime(item["sale"]["dateEnd"].AsLong() - now + 300);
    buy();
    EXPECT_EQ(device.error, ErrorCode::SUCCESS) << "the sale price stays valid for some minutes";
    server.PassTime(600);
    buy();
    EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  }
}

TEST_F(StoreServerTest, SeasonalSalesHaveTheirOwnPictures) {
  constexpr int64_t day = 24 * 3600, winter = 1703116800;  // winter: start of one of these sales, which recur every year
  const auto look = [&] { return device.Call("profileUpgradeCardsGet")["store"]["look"]; };
  server.PassTime(365 * day - (device.Call("sessionWhoAmI")["time"].AsLong() - winter) % (365 * day) + 60);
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
  const Value bought = answer["store"]["sections"]["purchaseCards"]["items"][0];
  EXPECT_EQ(bought["purchased"].AsLong(), 1);
  EXPECT_FALSE(bought.Has("sale"));
}

TEST_F(StoreServerTest, SalesBeginWhenTheCardsAreRenewed) {
  int begun = 0;
  for (int renewals = 0, before = 99; renewals < 30; ++renewals) {
    const Value sections = device.Call("profileUpgradeCardsGet")["store"]["sections"];
    const int64_t now = device.Call("sessionWhoAmI")["time"].AsLong();
    int running = 0;
    for (auto& item : sections["cashPack"]["items"].AsList()) {
      if (!item.Has("sale")) continue;
      ++running;
      if (running <= before) continue;
      ++begun;
      EXPECT_LT(now - item["sale"]["dateStart"].AsLong(), 60);
    }
    before = running;
    server.PassTime(sections["purchaseCards"]["countdown"].AsLong() - now + 1);
  }
  EXPECT_GT(begun, 0);
}

TEST_F(StoreServerTest, APaymentCountsOnce) {
  const std::string pack = "1ra32_kovrarun_goldpack_tier05";
  EXPECT_EQ(Buy(pack, "a")["items"]["c_Gold"].AsLong(), 600);
  EXPECT_EQ(Buy(pack, "a")["items"]["c_Gold"].AsLong(), 600);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  Device other(server, "other phone");
  other.Begin();
  Buy(other, pack, "a");
  EXPECT_EQ(other.Has("c_Gold"), 100);
  device.Call("storePurchase", Value::Map{{"sku", pack}, {"transactionId", "b"}, {"receipt", "none"}});
  EXPECT_EQ(device.error, ErrorCode::STORE_UPGRADE_CARD_NOT_KNOWN);

  const Value ads = Buy("1ra32_kovrarun_removeads_tier3", "c");
  EXPECT_EQ(ads["adServe"]["enabled"].AsLong(), 0);
  EXPECT_EQ(ads["store"]["sections"]["misc"]["items"].Count(), 0u);
}

TEST_F(StoreServerTest, PaymentsSurviveADamagedStateAndCountOnce) {
  using engine::Files;
  const std::string pack = "1ra32_kovrarun_goldpack_tier05", state = Files::DataFolder() + "/server.db";
  Restart();  // creates a copy that includes the player
  const auto copy = Files::ReadAllBytes(state + ".last");
  Files::WriteAllText(Files::DataFolder() + "/payments.txt", "[\"earlier\",\"Gol");  // an incomplete line, as on a full disk
  Buy(pack, "a");
  server.Stop();
  Files::WriteAllBytes(state + ".last", copy);
  Files::WriteAllText(state, "damaged");
  for (int starts = 0; starts < 2; ++starts) {
    Restart();
    EXPECT_EQ(device.Call("sessionInit")["items"]["c_Gold"].AsLong(), 600);
    EXPECT_EQ(Buy(pack, "a")["items"]["c_Gold"].AsLong(), 600);
  }
  device.Call("profileDelete");
  device.Begin();
  EXPECT_EQ(Buy(pack, "a")["items"]["c_Gold"].AsLong(), 100);
}

TEST_F(StoreServerTest, OffersGiveTheirCasesAndDisappear) {
  const auto offered = [&](const char* name) {
    const Value answer = device.Call("profileSpecialOffers", Value::Map{{"trigger", name}});
    const Value* offer = Offer(answer, name);
    return offer ? *offer : Value();
  };
  const Value offer = offered("promoOffer1");
  EXPECT_EQ(offer["offerEnd"].AsLong() - offer["offerStart"].AsLong(), 24 * 3600);
  const Value answer = Buy(engine::ToLower(offer["sku"].AsText()), "a");
  EXPECT_EQ(answer["items"]["c_Cash"].AsLong(), 5000);
  EXPECT_EQ(answer["pendingCases"].Count(), 1u);
  EXPECT_FALSE(Offer(answer, "promoOffer1"));
  const Value more = Buy(engine::ToLower(offered("versusPromotion01")["sku"].AsText()), "b");
  EXPECT_EQ(more["pendingCases"].Count(), 1u + 3) << "the offer contains one of its cases twice";
}

TEST_F(StoreServerTest, CarsAreOnlySoldToPlayersWithoutThem) {
  const auto offer = [&] {
    const Value profile = device.Call("sessionWhoAmI", Value::Map{{"full", 1}});
    const Value* found = Offer(profile, "heroEscort");
    return found ? *found : Value();
  };
  for (int day = 0; day < 28 && offer().IsNone(); ++day) server.PassTime(24 * 3600);
  Device owner(server, "other phone");
  owner.Begin();
  owner.AddCar("escort");
  EXPECT_FALSE(Offer(owner.Call("sessionWhoAmI", Value::Map{{"full", 1}}), "heroEscort"));
  const std::string sku = engine::ToLower(offer()["sku"].AsText());
  EXPECT_EQ(Buy(owner, sku, "on its way as the car was won")["items"]["c_Cash"], offer()["rewards"]["items"]["c_Cash"]);
  EXPECT_EQ(owner.Call("carGetAllDetails")["cars"].Count(), 1u);
  EXPECT_EQ(Buy(sku, "a")["carsAdd"]["success"][0]["name"].AsText(), "escort");
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"].Count(), 1u);
  EXPECT_TRUE(offer().IsNone());
}

TEST_F(StoreServerTest, ScheduledOffersAreSoldOncePerPeriod) {
  const auto offer = [&] {
    const Value profile = device.Call("sessionWhoAmI", Value::Map{{"full", 1}});
    const Value* found = Offer(profile, "chainDresk");
    return found ? *found : Value();
  };
  for (const char* payment : {"a", "b"}) {
    for (int day = 0; day < 28 && offer().IsNone(); ++day) server.PassTime(24 * 3600);
    ASSERT_TRUE(offer().IsMap()) << payment;
    Buy(engine::ToLower(offer()["sku"].AsText()), payment);
    EXPECT_TRUE(offer().IsNone());
  }
}

TEST_F(StoreServerTest, OffersExpire) {
  const auto isOffered = [&] {
    return Offer(device.Call("profileSpecialOffers", Value::Map{{"trigger", "promoOffer1"}}), "promoOffer1") != nullptr;
  };
  EXPECT_TRUE(isOffered());
  server.PassTime(24 * 3600 + 1);
  EXPECT_FALSE(isOffered());
}

}  // namespace
