#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Gifts : Player {};

TEST_F(Gifts, ComeOneAfterAnother) {
  Start(existingPlayer);
  UserGiftsData& gifts = user().GiftsData();
  Answer("giftsGet", R"({"gifts": {"freeGiftSlot": 3, "giftSet": "g_0001", "timers": {"refresh": 0, "claim": 1799999000}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.RefreshFreeGiftsForce(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(gifts.NextGiftSlot(), 2);
  EXPECT_TRUE(gifts.IsNextGiftClaimable());
  Answer("giftsClaim",
      R"({"gifts": {"freeGiftSlot": 0, "giftSet": "g_0001", "timers": {"refresh": 1800000500, "claim": 0}}, "items": {"c_Cash": 70},
           "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.ClaimFreeGift(2, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("giftsClaim")["giftIndex"], 3);
  EXPECT_EQ(gifts.NextGiftSlot(), UserGiftsData::NoGiftLeft);
  EXPECT_FALSE(gifts.IsNextGiftClaimable());
  EXPECT_EQ(user().Cash(), 70);
  EXPECT_TRUE(user().CaseData().AreAnyInstantCasesPending()) << "some gifts are cases";
  server.Calls();
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.RefreshFreeGiftsIfRequired(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls(), "") << "the next set comes later";
  world::Frames(600, 1);  // ten minutes
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.RefreshFreeGiftsIfRequired(callback); }), ErrorCode::SUCCESS);
  EXPECT_THAT(server.Calls(), testing::HasSubstr("giftsGet"));
}

TEST_F(Gifts, CardGiftsAreForAnOwnedCar) {
  Start(existingPlayer);
  UserGiftsData& gifts = user().GiftsData();
  Answer("giftsGet", R"({"gifts": {"freeGiftSlot": 2, "giftSet": "g_0010", "timers": {"refresh": 0, "claim": 1799999000}}})");
  AwaitAnswer([&](auto callback) { gifts.RefreshFreeGiftsForce(callback); });
  const int slot = gifts.NextGiftSlot();
  ASSERT_EQ(gifts.CurrentGifts()->GetCardGiftType(slot), eRarity::Rare);
  ASSERT_FALSE(user().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  Answer("giftsClaim", "{}");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { gifts.ClaimFreeGift(slot, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("giftsClaim")["items"].Count(), 1u) << "a lesser one";
}
