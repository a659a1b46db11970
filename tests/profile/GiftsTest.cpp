#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Gifts : Player {
  Gifts() { Start(existingPlayer); }
  static UserGiftsData& GiftsData() { return User().GiftsData(); }
  struct State {
    int nextSlot;  // from 1; 0: all gifts of the set have been claimed
    const char* set = "g_0001";
    int64_t nextSetTime = 0;    // Unix time; 0: not before the gifts are claimed
    int64_t claimableTime = 0;  // Unix time, from which on the next gift can be claimed
  };
  static Value StateForGame(const State& state) {  // as the server sends it
    return Value::Map{{"freeGiftSlot", state.nextSlot}, {"giftSet", state.set},
        {"timers", Value::Map{{"refresh", state.nextSetTime}, {"claim", state.claimableTime}}}};
  }
  // Has the server send the state of the gifts.
  void Receive(const State& state) {
    Answer("giftsGet", Value::Map{{"gifts", StateForGame(state)}});
    AwaitSuccess([](auto callback) { GiftsData().RefreshFreeGiftsForce(callback); });
  }
};

TEST_F(Gifts, AClaimedGiftPaysMoneyAndCases) {
  Receive({.nextSlot = 3, .claimableTime = sessionStart - 1000});
  EXPECT_EQ(GiftsData().NextGiftSlot(), 2);
  EXPECT_TRUE(GiftsData().IsNextGiftClaimable());

  Value answer =
      engine::ReadJson(R"({"items": {"c_Cash": 70}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  answer.Set("gifts", StateForGame({.nextSlot = 0, .nextSetTime = sessionStart + 500}));
  Answer("giftsClaim", answer);
  AwaitSuccess([](auto callback) { GiftsData().ClaimFreeGift(2, callback); });
  EXPECT_EQ(Sent("giftsClaim")["giftIndex"], 3);
  EXPECT_EQ(User().Cash(), 70);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending());
  EXPECT_EQ(GiftsData().NextGiftSlot(), UserGiftsData::NoGiftLeft);
  EXPECT_FALSE(GiftsData().IsNextGiftClaimable());
}

TEST_F(Gifts, TheNextSetIsRequestedOnceItIsDue) {
  Receive({.nextSlot = 0, .nextSetTime = sessionStart + 500});
  for (const bool isDue : {false, true}) {
    if (isDue) world::Frames(600, 1);  // ten minutes
    server.ForgetCalls();
    AwaitSuccess([](auto callback) { GiftsData().RefreshFreeGiftsIfRequired(callback); });
    EXPECT_EQ(server.HasReceived("giftsGet"), isDue);
  }
}

TEST_F(Gifts, CardsAreForAnOwnedCar) {
  // The next gift of this set is cards for a rare car.
  Receive({.nextSlot = 2, .set = "g_0010", .claimableTime = sessionStart - 1000});
  const int slot = GiftsData().NextGiftSlot();
  ASSERT_EQ(GiftsData().CurrentGifts()->GetCardGiftType(slot), eRarity::Rare);
  ASSERT_FALSE(User().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  AwaitSuccess([&](auto callback) { GiftsData().ClaimFreeGift(slot, callback); });
  const Value cards = Sent("giftsClaim")["items"];
  ASSERT_EQ(cards.Count(), 1u);
  const std::string item = cards.AsMap().begin()->first;
  EXPECT_TRUE(item == "u_civic" || item == "u_escort") << item << " is for a car that the player doesn't own";
}
