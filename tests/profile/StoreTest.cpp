/*
 * Tests how the store turns the server's JSON into items and offers, and what buying, time and the
 * tutorial do to them. The fixtures assemble a session's JSON from snippets, pass it to StartWith,
 * and the tests then read the result through StoreData(). Answers to later calls have to be
 * prepared with Answer before the call is made. The times in the snippets only make sense relative
 * to sessionStart, which is 1800000000.
 */
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Store : Player {
  static UserStoreData& StoreData() { return User().StoreData(); }
  // Puts a comma only before a part that follows other text, since JSON allows none at the end:
  // {"a", "b"} becomes "a, b", and an empty list becomes an empty text.
  static std::string JoinedByCommas(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : ", ") + part;
    return text;
  }
};

// ---- sections with items

struct StoreItems : Store {
  // Each section has to be a JSON member, a quoted name with its value, without braces around it.
  // The 900 cash matter to the purchase test, which spends 500 of them.
  void StartWithSections(const std::vector<std::string>& sections) {
    StartWith(R"({"items": {"c_Cash": 900}, "store": {"sections": {)" + JoinedByCommas(sections) + "}}}");
  }
  // The sale ends a minute after sessionStart. "cost" can be any price, since the game calculates the discount from originalCost.
  const std::string cashOnSale = R"("cashPack": {"items": [{"itemID": 11, "legacySheetReference": "CashPack_001",
      "item": {"category": "currency", "type": "c_Cash", "qty": 1000}, "cost": {"type": "gold", "qty": 60},
      "sale": {"discount": 15, "originalCost": {"qty": 101}, "dateStart": 1, "dateEnd": 1800000060}}]})";
  // The countdown ends 900 s, or 15 minutes, after sessionStart.
  const std::string tenCivicCards = R"("purchaseCards": {"countdown": 1800000900, "items": [{"itemID": 0,
      "item": {"category": "cards", "type": "u_civic", "qty": 10}, "cost": {"type": "cash", "qty": 500}}]})";
};

// Three things are wrong here: the items of "goldPack" are a text instead of a list, the first
// case is a number, and the last has an unknown type. Only the case with ID 1 may remain, so one
// bad entry must not cost its neighbours.
TEST_F(StoreItems, AreOmittedIfInvalidOrUnknown) {
  StartWithSections({R"("goldPack": {"items": "none"})", R"("cases": {"items": [5,
      {"itemID": 1, "legacySheetReference": "StoreCase_001", "cost": {"type": "gold", "qty": 200},
       "item": {"category": "case", "type": "Store_Rare", "qty": 1}},
      {"itemID": 2, "legacySheetReference": "StoreCase_001", "cost": {"type": "gold", "qty": 200},
       "item": {"category": "case", "type": "Store_OfNextYear", "qty": 1}}]})"});
  ASSERT_EQ(StoreData().Cases().size(), 1u);
  EXPECT_EQ(StoreData().Cases()[0]->ID, 1);
  EXPECT_EQ(StoreData().Cases()[0]->Cost.Type, eCurrencyType::Gold);
  EXPECT_TRUE(StoreData().Gold().empty());
}

TEST_F(StoreItems, ShowTheDiscountOfASale) {
  StartWithSections({cashOnSale, tenCivicCards});
  ASSERT_EQ(StoreData().Cash().size(), 1u);
  EXPECT_EQ(StoreData().Cash()[0]->Sale->Discount(), 16) << "15 % of 101 gold, rounded up";
  // The cards have no "sale", so they don't count.
  EXPECT_EQ(StoreData().GetAllStoreItemsOnSale().size(), 1u);
}

// The request and the answer express cash differently: the game sends the change, -500, while the
// server answers with the new total, 900 - 500 = 400.
TEST_F(StoreItems, MoveToTheInventoryWhenBought) {
  StartWithSections({cashOnSale, tenCivicCards});
  Answer("profileUpgradeCardsClaim",
      R"({"items": {"c_Cash": 400, "u_civic": 10}, "store": {"sections": {"purchaseCards": {"items": []}}}})");
  // A copy rather than a reference, because the answer empties the list that this element is in.
  const auto card = StoreData().Cards().at(0);
  AwaitSuccess([&](auto callback) { StoreData().PurchaseUpgrade(card, callback); });
  EXPECT_EQ(Sent("profileUpgradeCardsClaim")["items"]["c_Cash"], -500);
  EXPECT_EQ(User().InventoryData().GetNumberOfCarCards("civic"), 10);
  EXPECT_TRUE(StoreData().Cards().empty());
  EXPECT_EQ(StoreData().Cash().size(), 1u) << "sections that the answer doesn't mention stay";
}

TEST_F(StoreItems, AreRequestedAgainAfterHalfADay) {
  StartWithSections({R"("purchaseCards": {"items": []})"});  // without "countdown", when new cards are due
  // Forgets earlier calls first, so that those of the session's start or of a previous check don't
  // count. The refresh has to report success even if it needs no call.
  const auto requestsCards = [&] {
    server.ForgetCalls();
    AwaitSuccess([](auto callback) { StoreData().RefreshStoreIfRequired(callback); });
    return server.HasReceived("profileUpgradeCardsGet");
  };
  EXPECT_FALSE(requestsCards());
  world::Frames(13, /*elapsed=*/3600);  // 13 hours
  EXPECT_TRUE(requestsCards());
}

// ---- special offers

struct StoreOffers : Store {
  // Unlike the sections, each offer is a complete JSON object, so they are joined into a list.
  void StartWithOffers(const std::vector<std::string>& offers) {
    StartWith(R"({"offersAvailable": [)" + JoinedByCommas(offers) + "]}");
  }
  // The game itself decides when this offer begins. It leaves out the cards of the unknown car "none".
  const std::string offerForBeginners = R"({"offerName": "promoOffer1", "duration": 24, "offerStart": 0, "offerEnd": 0,
      "rewards": {"items": {"c_Cash": 500, "u_civic": 3, "u_none": 2}, "cases": {"Store_Rare": 2}}})";
  // Begins an hour after sessionStart.
  const std::string laterOffer = R"({"offerName": "heroEscort", "offerStart": 1800003600, "offerEnd": 1800090000, "rewards": {}})";
};

TEST_F(StoreOffers, ContainCardsAndCases) {
  StartWithOffers({offerForBeginners});
  const RewardsData& rewards = StoreData().OffersAvailable().at(0)->Rewards;
  EXPECT_EQ(rewards.GetUpgradeCardsAmount(Data_Cars::car().civic()), 3);
  // The server sends one entry with the number 2, which becomes two separate cases.
  EXPECT_EQ(rewards.Cases.size(), 2u);
}

TEST_F(StoreOffers, AreAvailableForTheirDurationOnceTheyBegin) {
  StartWithOffers({offerForBeginners});
  const auto offer = StoreData().GetNewOffer();
  ASSERT_TRUE(offer);
  ASSERT_TRUE(offer->IsTriggable());
  EXPECT_FALSE(offer->IsAvailable());
  StoreData().TriggerOffer(offer);
  EXPECT_TRUE(offer->IsAvailable());
  // The duration is sent in hours but the times are in ticks, hence 24 * 3600 seconds times the
  // ticks of a second.
  EXPECT_EQ(offer->EndTime - offer->StartTime, 24 * 3600 * engine::Clock::TicksPerSecond);
}

TEST_F(StoreOffers, AreNoLongerNewOnceSeen) {
  StartWithOffers({offerForBeginners, laterOffer});
  EXPECT_TRUE(StoreData().HasNewOffers());
  StoreData().GetNewOffer()->SetSeen();
  EXPECT_FALSE(StoreData().HasNewOffers()) << "the second offer hasn't begun";
}

TEST_F(StoreOffers, AreNotShownDuringTheTutorial) {
  StartWithOffers({offerForBeginners});
  // Without this check, the next one would also pass if there were no offer at all.
  ASSERT_TRUE(StoreData().HasNewOffers());
  EXPECT_FALSE(StoreData().CanShowNewOffers());
}
