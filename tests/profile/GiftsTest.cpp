// The free gifts, which come in sets of three.
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "tests/profile/Player.h"

struct Gifts : Player {
  // The player's gifts, as the server knows them. Times are Unix times; 0 is long past.
  struct State {
    int nextGift;  // number in the set, from 1; 0: the player has claimed all
    const char* set = "g_0001";
    int64_t nextSetTime = 0;    // only known once the player has claimed all gifts of this set
    int64_t claimableTime = 0;  // when the next gift can be claimed
  };

  Gifts() { Start(existingPlayer); }
  static UserGiftsData& GiftsData() { return User().GiftsData(); }
  static Value InServerFormat(const State& state) {
    return Value::Map{{"freeGiftSlot", state.nextGift}, {"giftSet", state.set},
        {"timers", Value::Map{{"refresh", state.nextSetTime}, {"claim", state.claimableTime}}}};
  }
  // Makes the game request the gifts, and the server send this state.
  void Receive(const State& state) {
    Answer("giftsGet", Value::Map{{"gifts", InServerFormat(state)}});
    AwaitSuccess([](auto callback) { GiftsData().RefreshFreeGiftsForce(callback); });
  }
};

TEST_F(Gifts, TheNextOneCanBeClaimedFromItsTimeOn) {
  Receive({.nextGift = 3, .claimableTime = sessionStart + 500});
  EXPECT_EQ(GiftsData().NextGiftSlot(), 2) << "the game counts gifts from 0";
  EXPECT_FALSE(GiftsData().IsNextGiftClaimable());
  world::Frames(600, /*elapsed=*/1);
  EXPECT_TRUE(GiftsData().IsNextGiftClaimable());
}

TEST_F(Gifts, AClaimedOnePaysMoneyAndCases) {
  Receive({.nextGift = 3});
  Answer("giftsClaim", R"({"items": {"c_Cash": 70}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  AwaitSuccess([](auto callback) { GiftsData().ClaimFreeGift(2, callback); });
  EXPECT_EQ(Sent("giftsClaim")["giftIndex"].AsInt(), 3);
  EXPECT_EQ(User().Cash(), 70);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending());
}

TEST_F(Gifts, NoneIsLeftAfterTheLastOneOfASet) {
  Receive({.nextGift = 3});
  Answer("giftsClaim", Value::Map{{"gifts", InServerFormat({.nextGift = 0, .nextSetTime = sessionStart + 500})}});
  AwaitSuccess([](auto callback) { GiftsData().ClaimFreeGift(2, callback); });
  EXPECT_EQ(GiftsData().NextGiftSlot(), UserGiftsData::NoGiftLeft);
  EXPECT_FALSE(GiftsData().IsNextGiftClaimable());
}

TEST_F(Gifts, TheNextSetIsRequestedOnceItIsDue) {
  Receive({.nextGift = 0, .nextSetTime = sessionStart + 500});
  const auto isRequested = [this] {
    server.ForgetCalls();
    AwaitSuccess([](auto callback) { GiftsData().RefreshFreeGiftsIfRequired(callback); });
    return server.HasReceived("giftsGet");
  };
  EXPECT_FALSE(isRequested());
  world::Frames(600, /*elapsed=*/1);
  EXPECT_TRUE(isRequested());
}

TEST_F(Gifts, CardsAreForAnOwnedCar) {
  Receive({.nextGift = 2, .set = "g_0010"});  // cards for a rare car
  const int slot = GiftsData().NextGiftSlot();
  ASSERT_EQ(GiftsData().CurrentGifts()->GetCardGiftType(slot), eRarity::Rare);
  ASSERT_FALSE(User().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  AwaitSuccess([&](auto callback) { GiftsData().ClaimFreeGift(slot, callback); });
  const Value cards = Sent("giftsClaim")["items"];
  ASSERT_EQ(cards.Count(), 1u);
  EXPECT_THAT(cards.AsMap().begin()->first, testing::AnyOf("u_civic", "u_escort")) << "the player doesn't own this car";
}
