#include "game/data/sheets/cars/car.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Store : Player {
  static UserStoreData& StoreData() { return User().StoreData(); }
  void StartWithSections(const std::string& sections) {
    StartWith(R"({"items": {"c_Cash": 900}, "store": {"sections": {)" + sections + "}}}");
  }
  void StartWithOffers(const std::string& offers) { StartWith(R"({"offersAvailable": [)" + offers + "]}"); }

  // Sections of the store. The sale in the first one ends a minute after sessionStart. The discount is calculated from
  // originalCost; "cost" can be any price.
  const std::string cashOnSale = R"("cashPack": {"items": [{"itemID": 11, "legacySheetReference": "CashPack_001",
      "item": {"category": "currency", "type": "c_Cash", "qty": 1000}, "cost": {"type": "gold", "qty": 60},
      "sale": {"discount": 15, "originalCost": {"qty": 101}, "dateStart": 1, "dateEnd": 1800000060}}]})";
  const std::string tenCivicCards = R"("purchaseCards": {"countdown": 1800000900, "items": [{"itemID": 0,
      "item": {"category": "cards", "type": "u_civic", "qty": 10}, "cost": {"type": "cash", "qty": 500}}]})";

  // Two offers. The game itself triggers the first offer. Its cards for the car "none", which this version doesn't know, are left
  // out. The second offer begins an hour after sessionStart.
  const std::string offerForBeginners = R"({"offerName": "promoOffer1", "duration": 24, "offerStart": 0, "offerEnd": 0,
      "rewards": {"items": {"c_Cash": 500, "u_civic": 3, "u_none": 2}, "cases": {"Store_Rare": 2}}})";
  const std::string laterOffer = R"({"offerName": "heroEscort", "offerStart": 1800003600, "offerEnd": 1800090000, "rewards": {}})";
};

// ---- items

TEST_F(Store, OmitsItemsThatThisVersionDoesNotKnow) {
  StartWithSections(R"("goldPack": {"items": "none"}, "cases": {"items": [5,
      {"itemID": 1, "legacySheetReference": "StoreCase_001", "cost": {"type": "gold", "qty": 200},
       "item": {"category": "case", "type": "Store_Rare", "qty": 1}},
      {"itemID": 2, "legacySheetReference": "StoreCase_001", "cost": {"type": "gold", "qty": 200},
       "item": {"category": "case", "type": "Store_OfNextYear", "qty": 1}}]})");
  ASSERT_EQ(StoreData().Cases().size(), 1u);
  EXPECT_EQ(StoreData().Cases()[0]->ID, 1);
  EXPECT_EQ(StoreData().Cases()[0]->Cost.Type, eCurrencyType::Gold);
  EXPECT_TRUE(StoreData().Gold().empty());
}

TEST_F(Store, ShowsTheDiscountOfASale) {
  StartWithSections(cashOnSale + "," + tenCivicCards);
  ASSERT_EQ(StoreData().Cash().size(), 1u);
  EXPECT_EQ(StoreData().Cash()[0]->Sale->Discount(), 16) << "15 % of 101 gold, rounded up";
  EXPECT_EQ(StoreData().GetAllStoreItemsOnSale().size(), 1u);
}

TEST_F(Store, BoughtCardsMoveToTheInventory) {
  StartWithSections(cashOnSale + "," + tenCivicCards);
  Answer("profileUpgradeCardsClaim",
      R"({"items": {"c_Cash": 400, "u_civic": 10}, "store": {"sections": {"purchaseCards": {"items": []}}}})");
  const auto card = StoreData().Cards().at(0);
  AwaitSuccess([&](auto callback) { StoreData().PurchaseUpgrade(card, callback); });
  EXPECT_EQ(Sent("profileUpgradeCardsClaim")["items"]["c_Cash"], -500);
  EXPECT_EQ(User().InventoryData().GetNumberOfCarCards("civic"), 10);
  EXPECT_TRUE(StoreData().Cards().empty());
  EXPECT_EQ(StoreData().Cash().size(), 1u) << "sections that the answer doesn't mention stay";
}

// Without a countdown, the game waits for twelve hours.
TEST_F(Store, RequestsNewCardsAfterHalfADay) {
  StartWithSections(R"("purchaseCards": {"items": []})");  // without a time for the next cards
  for (const bool areNewCardsDue : {false, true}) {
    if (areNewCardsDue) world::Frames(13, 3600);  // 13 hours
    server.ForgetCalls();
    AwaitSuccess([](auto callback) { StoreData().RefreshStoreIfRequired(callback); });
    EXPECT_EQ(server.HasReceived("profileUpgradeCardsGet"), areNewCardsDue);
  }
}

// ---- special offers

TEST_F(Store, OffersContainCardsAndCases) {
  StartWithOffers(offerForBeginners);
  const RewardsData& rewards = StoreData().OffersAvailable().at(0)->Rewards;
  EXPECT_EQ(rewards.GetUpgradeCardsAmount(Data_Cars::car().civic()), 3);
  EXPECT_EQ(rewards.Cases.size(), 2u);
}

TEST_F(Store, ATriggeredOfferIsAvailableForItsDuration) {
  StartWithOffers(offerForBeginners);
  const auto offer = StoreData().GetNewOffer();
  ASSERT_TRUE(offer);
  ASSERT_TRUE(offer->IsTriggable());
  EXPECT_FALSE(offer->IsAvailable());
  StoreData().TriggerOffer(offer);
  EXPECT_TRUE(offer->IsAvailable());
  EXPECT_EQ(offer->EndTime - offer->StartTime, 24 * 3600 * engine::Clock::TicksPerSecond);
}

TEST_F(Store, SeenOffersAreNoLongerNew) {
  StartWithOffers(offerForBeginners + "," + laterOffer);
  EXPECT_TRUE(StoreData().HasNewOffers());
  StoreData().GetNewOffer()->SetSeen();
  EXPECT_FALSE(StoreData().HasNewOffers()) << "the second offer hasn't begun";
}

TEST_F(Store, OffersAreNotShownDuringTheTutorial) {
  StartWithOffers(offerForBeginners);
  ASSERT_TRUE(StoreData().HasNewOffers());
  EXPECT_FALSE(StoreData().CanShowNewOffers());
}
