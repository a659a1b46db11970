#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Gifts : Player {
  Gifts() { Start(existingPlayer); }
  static UserGiftsData& GiftsData() { return User().GiftsData(); }
  // Has the server send the state of the gifts. It counts slots from 1; 0 means that all gifts of the set have been claimed.
  void Receive(const char* state) {
    Answer("giftsGet", state);
    EXPECT_EQ(AwaitAnswer([](auto callback) { GiftsData().RefreshFreeGiftsForce(callback); }), ErrorCode::SUCCESS);
  }
};

TEST_F(Gifts, AClaimedGiftPaysMoneyAndCases) {
  Receive(R"({"gifts": {"freeGiftSlot": 3, "giftSet": "g_0001", "timers": {"refresh": 0, "claim": 1799999000}}})");
  EXPECT_EQ(GiftsData().NextGiftSlot(), 2);
  EXPECT_TRUE(GiftsData().IsNextGiftClaimable());

  Answer("giftsClaim", R"({"items": {"c_Cash": 70}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}},
      "gifts": {"freeGiftSlot": 0, "giftSet": "g_0001", "timers": {"refresh": 1800000500, "claim": 0}}})");
  EXPECT_EQ(AwaitAnswer([](auto callback) { GiftsData().ClaimFreeGift(2, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("giftsClaim")["giftIndex"], 3);
  EXPECT_EQ(User().Cash(), 70);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending());
  EXPECT_EQ(GiftsData().NextGiftSlot(), UserGiftsData::NoGiftLeft);
  EXPECT_FALSE(GiftsData().IsNextGiftClaimable());
}

TEST_F(Gifts, TheNextSetIsRequestedOnceItIsDue) {
  Receive(R"({"gifts": {"freeGiftSlot": 0, "giftSet": "g_0001", "timers": {"refresh": 1800000500, "claim": 0}}})");
  for (const bool isDue : {false, true}) {
    if (isDue) world::Frames(600, 1);  // ten minutes
    server.ForgetCalls();
    EXPECT_EQ(AwaitAnswer([](auto callback) { GiftsData().RefreshFreeGiftsIfRequired(callback); }), ErrorCode::SUCCESS);
    EXPECT_EQ(server.HasReceived("giftsGet"), isDue);
  }
}

TEST_F(Gifts, CardsAreForAnOwnedCar) {
  Receive(R"({"gifts": {"freeGiftSlot": 2, "giftSet": "g_0010", "timers": {"refresh": 0, "claim": 1799999000}}})");
  const int slot = GiftsData().NextGiftSlot();
  ASSERT_EQ(GiftsData().CurrentGifts()->GetCardGiftType(slot), eRarity::Rare);
  ASSERT_FALSE(User().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  EXPECT_EQ(AwaitAnswer([&](auto callback) { GiftsData().ClaimFreeGift(slot, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("giftsClaim")["items"].Count(), 1u) << "without a rare car, the gift has cards of a less rare one";
}
