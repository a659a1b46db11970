#include "server/Tables.h"
#include "server/calls/ChallengeOffers.h"
#include "tests/server/Events.h"

namespace {

// After a good rank in a challenge, the game sells upgrade cards for the car that achieved it.
struct CardOfferTest : EventsTest {
  CardOfferTest() { PassToNext(day, hour); }
  // Drives a race, and returns the offer that the player can buy then; none if there is none.
  Value OfferAfterRace(int64_t score, const std::string& carID = "") {
    Race("Daily_Takedown_Race01", Value::Map{{"score", score}}, carID);
    return Challenge("Daily_Takedown")["currentRound"]["offer"];
  }
};

TEST_F(CardOfferTest, NeedsAGoodResult) { EXPECT_TRUE(OfferAfterRace(0).IsNone()); }

TEST_F(CardOfferTest, IsntMadeForAFullyUpgradedCar) {
  const std::string upgraded = device.AddCar("focus");
  device.UpgradeFully(upgraded, "focus");
  EXPECT_TRUE(OfferAfterRace(3'000, upgraded).IsNone());
}

TEST_F(CardOfferTest, IsBetterForABetterResult) {
  // There are offers for the best 10, 25, 50 and 100 players.
  const Value good = OfferAfterRace(5'000), best = OfferAfterRace(50'000);
  EXPECT_GT(good["details"]["positionRequired"].AsLong(), 10);
  EXPECT_EQ(best["details"]["positionRequired"].AsLong(), 10);
  EXPECT_GT(best["rewards"]["items"]["u_civic"].AsLong(), good["rewards"]["items"]["u_civic"].AsLong());
}

// An offer for a good rank stays when other players overtake the player.
TEST(CardOffer, StaysWhenThePlayersRankFalls) {
  const auto challenge = server::Table::Of("gameplay/Challenges").Find("Daily_Distance");
  engine::Value result = engine::Value::Map{};
  server::StartChallengeOffer({.challenge = challenge, .round = 1, .rank = 9, .car = "civic"}, /*now=*/0, result);
  const engine::Value first = result["offer"];
  server::StartChallengeOffer({.challenge = challenge, .round = 1, .rank = 12, .car = "civic"}, /*now=*/0, result);
  EXPECT_TRUE(first.IsMap());
  EXPECT_EQ(result["offer"], first);
}

TEST_F(CardOfferTest, CanBeBoughtOnce) {
  const Value best = OfferAfterRace(50'000);
  const int64_t price = best["gold"].AsLong();
  device.Give("c_Gold", 2 * price);
  const int64_t gold = device.AmountOf("c_Gold");
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::UNKNOWN_ERROR}) {  // the second purchase of the same offer fails
    const Value bought = device.Call("profileClaimSpecialOffer", Value::Map{{"offerName", best["offerName"]}});
    EXPECT_EQ(device.error, error);
    const Value& opened = bought["pendingCases"][bought["newCase"].AsText()];
    EXPECT_EQ(opened["contents"]["items"], error == ErrorCode::SUCCESS ? best["rewards"]["items"] : Value());
    EXPECT_EQ(device.AmountOf("c_Gold"), gold - price);
  }
  EXPECT_TRUE(OfferAfterRace(50'000).IsNone()) << "a bought offer has returned with the next run";
}

}  // namespace
