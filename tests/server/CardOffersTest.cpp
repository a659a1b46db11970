#include "server/Tables.h"
#include "server/calls/ChallengeOffers.h"
#include "tests/server/EventsTest.h"

namespace {

// After a good rank in a daily challenge, the game sells upgrade cards for the car that achieved it.
struct CardOfferTest : EventsTest {
  static constexpr int goodScore = 5000;    // leads to a place among the best 100 players
  static constexpr int bestScore = 50'000;  // more than anyone else has

  CardOfferTest() { AdvanceToNextDay(); }
  // Drives a race with this car, and returns the offer that the player has afterwards; none if there is no offer.
  Value OfferAfterRace(int score, const std::string& carID) {
    device.Race(carID, "Daily_Takedown_Race01", {{"score", score}});
    return Challenge("Daily_Takedown")["currentRound"]["offer"];
  }
  Value OfferAfterRace(int score) { return OfferAfterRace(score, car); }
  Value Buy(const Value& offer) { return device.Call("profileClaimSpecialOffer", {{"offerName", offer["offerName"]}}); }
};

TEST_F(CardOfferTest, NeedsAGoodResult) { EXPECT_TRUE(OfferAfterRace(/*score=*/0).IsNone()); }

TEST_F(CardOfferTest, IsntMadeForAFullyUpgradedCar) {
  const std::string upgraded = device.AddCar("focus");
  device.UpgradeFully(upgraded, "focus");
  EXPECT_TRUE(OfferAfterRace(goodScore, upgraded).IsNone());
}

TEST_F(CardOfferTest, IsBetterForABetterResult) {
  const Value good = OfferAfterRace(goodScore);
  const Value best = OfferAfterRace(bestScore);
  EXPECT_GT(good["details"]["positionRequired"].AsLong(), best["details"]["positionRequired"].AsLong());
  EXPECT_LT(good["rewards"]["items"]["u_civic"].AsLong(), best["rewards"]["items"]["u_civic"].AsLong());
}

TEST_F(CardOfferTest, BringsACaseWithTheCards) {
  const Value offer = OfferAfterRace(bestScore);
  device.Give("c_Gold", offer["gold"].AsLong());
  const Value answer = Buy(offer);
  const Value& newCase = answer["pendingCases"][answer["newCase"].AsText()];
  EXPECT_EQ(newCase["contents"]["items"], offer["rewards"]["items"]);
  EXPECT_EQ(device.AmountOf("c_Gold"), startingGold);
}

TEST_F(CardOfferTest, CanBeBoughtOnce) {
  const Value offer = OfferAfterRace(bestScore);
  device.Give("c_Gold", 2 * offer["gold"].AsLong());
  Buy(offer);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  Buy(offer);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(OfferAfterRace(bestScore).IsNone()) << "the offer has returned with the next race";
}

// The rank falls when other players overtake the player.
TEST(CardOffer, StaysWhenThePlayersRankFalls) {
  server::ChallengeRank achieved{
      .challenge = server::Table::Of("gameplay/Challenges").Find("Daily_Distance"), .round = 1, .rank = 9, .car = "civic"};
  engine::Value result;
  server::StartChallengeOffer(achieved, /*now=*/0, result);
  const engine::Value offer = result["offer"];
  EXPECT_TRUE(offer.IsMap());

  achieved.rank = 12;  // the best offer is for ranks up to 10
  server::StartChallengeOffer(achieved, /*now=*/0, result);
  EXPECT_EQ(result["offer"], offer);
}

}  // namespace
