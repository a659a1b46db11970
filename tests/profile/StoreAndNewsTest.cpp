/*
 * Feeds the store and the news with hand-written server answers that mix valid, unknown and
 * malformed entries, and checks what the game keeps of them. Both tests are one long sequence in
 * which later steps rely on earlier ones: a purchase empties a section, an offer is triggered and
 * then seen, news is read and then popped. They also compare the requests that reach the server
 * double, to show when the game asks for new data and when it uses what it has.
 */
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Store : Player {
  static UserStoreData& store() { return user().StoreData(); }
};

TEST_F(Store, SellsWhatTheServerOffers) {
  Start(R"({"userID": 7, "time": 1800000000, "items": {"c_Cash": 900}, "store": {"sections": {
    "cases": {"items": [{"itemID": 1, "legacySheetReference": "StoreCase_001", "item": {"category": "case", "type": "Store_Rare", "qty": 1}, "cost": {"type": "gold", "qty": 200}},
                        {"itemID": 2, "legacySheetReference": "StoreCase_001", "item": {"category": "case", "type": "Store_OfNextYear", "qty": 1},
                         "cost": {"type": "gold", "qty": 200}, "sale": {"discount": 15, "originalCost": {"qty": 250}}}]},
    "cashPack": {"items": [{"itemID": 11, "legacySheetReference": "CashPack_001", "item": {"category": "currency", "type": "c_Cash", "qty": 1000},
                 "cost": {"type": "gold", "qty": 60}, "sale": {"discount": 15, "originalCost": {"qty": 101}, "dateStart": 1, "dateEnd": 1800000060}}, 5]},
    "goldPack": {"items": "none"},
    "purchaseCards": {"countdown": 1800000900, "items": [{"itemID": 0, "item": {"category": "cards", "type": "u_civic", "qty": 10}, "cost": {"type": "cash", "qty": 500}}]}}},
    "offersAvailable": [{"offerName": "promoOffer1", "duration": 24, "offerStart": 0, "offerEnd": 0, "rewards": {"items": {"c_Cash": 500, "u_civic": 3, "u_none": 2}, "cases": {"Store_Rare": 2}}},
                        {"offerName": "heroEscort", "offerStart": 1800003600, "offerEnd": 1800090000, "rewards": {}}]})");
  // The 5 in the list of cash packs isn't an object and is skipped, without harm to the pack
  // before it.
  ASSERT_EQ(store().Cash().size(), 1u);
  EXPECT_EQ(store().Cash()[0]->Sale->Discount(), 16);
  // The other sale belongs to the case of unknown type, which was dropped. This one ends 60 s
  // after the session's time, so the check has to come before any step that lets much time pass.
  EXPECT_EQ(store().GetAllStoreItemsOnSale().size(), 1u);
  ASSERT_EQ(store().Cases().size(), 1u) << "the other one isn't known to this version";
  EXPECT_EQ(store().Cases()[0]->Cost.Type, eCurrencyType::Gold);
  // "none" is a text where a list is expected, and leaves the section empty.
  EXPECT_TRUE(store().Gold().empty());

  // The answer holds new totals, 900 - 500 = 400 cash and 10 cards, whereas the request checked
  // below reports the change, -500.
  Answer("profileUpgradeCardsClaim",
      R"({"items": {"c_Cash": 400, "u_civic": 10}, "store": {"sections": {"purchaseCards": {"items": []}}}})");
  // Holds on to the card, because the answer to the purchase empties the section it comes from.
  const auto card = store().Cards().at(0);
  EXPECT_EQ(
      AwaitAnswer([&](auto callback) { store().PurchaseUpgrade(card, card->ID, card->Cost.Type, card->Cost.Value, callback); }),
      ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("profileUpgradeCardsClaim")["items"]["c_Cash"], -500);
  EXPECT_EQ(user().InventoryData().GetNumberOfCarCards("civic"), 10);
  EXPECT_TRUE(store().Cards().empty());
  EXPECT_EQ(store().Cash().size(), 1u) << "other sections stay";

  // This is promoOffer1: its start and end are 0, so it has a duration but no period until
  // TriggerOffer sets one of 24 hours. The offer heroEscort has fixed times and starts an hour
  // after the session's time.
  const auto offer = store().GetNewOffer();
  ASSERT_TRUE(offer);
  ASSERT_TRUE(offer->IsTriggable());
  ASSERT_FALSE(offer->IsAvailable());
  EXPECT_EQ(offer->Rewards.GetUpgradeCardsAmount(Data_Cars::car().civic()), 3);
  // "Store_Rare": 2 becomes two separate entries.
  EXPECT_EQ(offer->Rewards.Cases.size(), 2u);
  EXPECT_FALSE(store().CanShowNewOffers()) << "not in the tutorial";
  store().TriggerOffer(offer);
  EXPECT_TRUE(offer->IsAvailable());
  EXPECT_EQ(offer->EndTime - offer->StartTime, 24 * 3600 * engine::Clock::TicksPerSecond);
  offer->SetSeen();
  EXPECT_FALSE(store().HasNewOffers()) << "the other one comes later";

  // The round without new cards has to come first, since the 13 hours of the other round can't be
  // taken back.
  for (const bool areNewCardsDue : {false, true}) {
    if (areNewCardsDue) world::Frames(13, 3600);  // 13 hours
    // Reading the calls also clears them, so the search below sees only what the refresh has sent.
    server.Calls();
    AwaitAnswer([](auto callback) { store().RefreshStoreIfRequired(callback); });
    EXPECT_EQ(server.Calls().find("profileUpgradeCardsGet") != std::string::npos, areNewCardsDue);
  }
}

TEST_F(Store, NewsIsReadOnceAndCriticalNewsFirst) {
  Start(
      R"({"userID": 7, "time": 1800000000, "news": [3, {"id": 1, "title": "One", "category": 20, "dateUTC": 1799981000, "body": "Look:\n<img src=\"http://a/b.png\">\nfine"},
        {"id": 2, "viewed": 1}, {"id": 3, "alert": 1}, {"id": 4, "alert": 1, "viewed": 1}, {"id": 5, "alert": 1}]})");
  UserNewsData& news = user().NewsData();
  // Only the items 1 and 2 are listed: the 3 isn't an object, and items with "alert" are kept
  // apart as critical news. Item 2 is already viewed, which leaves one unread.
  EXPECT_EQ(news.News().size(), 2u);
  EXPECT_EQ(news.UnreadNewsCount(), 1);
  const auto first = news.News()[0];
  // The body is split at its line breaks, and an image tag is reduced to its address.
  EXPECT_EQ(first->body, (std::vector<std::string>{"Look:", "http://a/b.png", "fine"}));
  // 1800000000 - 1799981000 = 19000 s, which is 5.3 hours and is rounded down.
  EXPECT_EQ(first->GetDateString() + first->GetNewsTypeString(), "5 Hours AgoPatch Notes");
  // Item 2 came without a title, and this text takes its place.
  EXPECT_EQ(news.News()[1]->title, "Error");
  first->MarkAsRead();
  news.News()[1]->MarkAsRead();  // before the server has answered the first
  EXPECT_EQ(news.UnreadNewsCount(), 0);
  const auto isRead = [&](int id) {
    return std::ranges::any_of(
        server.Log(), [id](auto& request) { return request.call == "newsRead" && request.parameters["newsID"].AsInt() == id; });
  };
  // Waits for both reports, as the second was made while the first was still under way and must
  // not get lost.
  EXPECT_TRUE(world::Await([&] { return isRead(1) && isRead(2); }));
  // Critical news comes out last first, 5 before 3. Item 4 is left out because it was already
  // viewed.
  EXPECT_EQ(news.PopCriticalNews()->id, 5);
  EXPECT_EQ(news.PopCriticalNews()->id, 3);
  EXPECT_FALSE(news.HasCriticalNews());

  server.Calls();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { news.RefreshNews(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls().find("newsGet"), std::string::npos) << "the news was requested again although it is up to date";
  Answer("newsGet", R"({"results": [{"id": 9}]})");
  // Unlike RefreshNews, this asks the server even though the news is up to date.
  EXPECT_EQ(AwaitAnswer([&](auto callback) { news.RefreshNewsNow(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(news.News().at(0)->id, 9);
}
