/*
 * Checks how a challenge turns the server's rounds into a race, a leaderboard, a cash cap and an
 * offer. Most tests pass a round to ParseServerData, usually through SetRound, and then ask the
 * challenge for the result; the cash cap has its own parser. RankedChallenge adds a fixed
 * leaderboard for the tests of ranks. As each answer describes a whole round, tests that vary a
 * detail send the round again and fetch the offer anew.
 */
#include <set>
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/meta/events/EventInfos.h"
#include "game/services/DAchievements.h"
#include "tests/meta/Events.h"

using engine::Value;

struct Challenge : Events {
  ChallengeInfo challenge{Data_Gameplay::Challenges().Daily_Distance()};

  // Parses data of the current round. Each server answer contains all of a round's data.
  void SetRound(const Value::Map& round) { challenge.ParseServerData(Value::Map{{"currentRound", round}}); }
};

// ---- the race

TEST_F(Challenge, ChoosesRaceAndWeatherByItsSeed) {
  SetRound({{"eventRoundID", 9}, {"seed", 11}});
  ASSERT_TRUE(challenge.Race());
  EXPECT_FALSE(challenge.Race()->colorGradeOverride.empty()) << "the race has no weather";

  ChallengeInfo sameSeed(challenge.GameMode());
  // The round number differs from the one above, 10 instead of 9, so an equal race can only come
  // from the seed.
  sameSeed.ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 10}, {"seed", 11}}}});
  EXPECT_EQ(sameSeed.Race(), challenge.Race());
}

TEST_F(Challenge, ShowsThePastRoundUntilItsPrizeIsClaimed) {
  const Value pastRound = Value::Map{{"eventRoundID", 9}, {"seed", 11}, {"prizeID", 3}};
  // The current round is there but empty. The past one must win because it still has a prize to
  // claim.
  challenge.ParseServerData(Value::Map{{"pastRoundWithPrize", pastRound}, {"currentRound", Value::Map()}});
  EXPECT_EQ(challenge.RoundNumber(), 9);
  EXPECT_TRUE(challenge.HasPrize());
}

TEST_F(Challenge, HasItsOwnWeatherEachDay) {
  const auto weatherOn = [](int day) {
    ChallengeInfo siberia(Data_Gameplay::Challenges().Daily_Distance_Siberia());  // each server answer creates a new object
    // Round number and seed both change with the day, as 1 and 101, then 2 and 102. The set below
    // drops repeated weathers, so 14 days must yield exactly three.
    siberia.ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", day}, {"seed", 100 + day}}}});
    return siberia.Race()->colorGradeOverride;
  };
  std::set<std::string> weathers;
  for (int day = 1; day <= 14; ++day) weathers.insert(weatherOn(day));
  EXPECT_EQ(weathers.size(), 3u) << "Siberia has three kinds of weather";
}

// ---- the leaderboard

static Value LeaderboardEntry(int position, int userID, int score) {
  const Value details = Value::Map{{"score", score}, {"checkpointCount", 4}};
  return Value::Map{{"position", position}, {"userID", userID}, {"name", "Ada"}, {"scoreDetails", details}};
}

// A challenge with three leaders, in which the player has the fifth rank.
struct RankedChallenge : Challenge {
  static constexpr int secondLeader = 22;  // user id
  static constexpr int player = 24;        // user id

  RankedChallenge() {
    const Value leaders = Value::List{
        LeaderboardEntry(/*position=*/1, /*userID=*/21, /*score=*/9000),
        LeaderboardEntry(/*position=*/2, secondLeader, /*score=*/8000),
        LeaderboardEntry(/*position=*/3, /*userID=*/23, /*score=*/7000),
    };
    // The player's own entry comes apart from the leaders, so a rank below the top three is known
    // without being in that list.
    SetRound({{"tierID", "Daily_Distance_Tier01"}, {"leaders", leaders},
        {"myBest", LeaderboardEntry(/*position=*/5, player, /*score=*/6000)}});
  }
};

TEST_F(RankedChallenge, KnowsThePlayersResult) {
  EXPECT_TRUE(challenge.HasEnteredEvent());
  EXPECT_EQ(challenge.Rank(), 5);
  EXPECT_EQ(challenge.Score(), 6000);
  // Rank 5 is outside the three leaders and still has a prize, which is looked up with the tier
  // sent in the round.
  EXPECT_EQ(challenge.GetPrize()->caseID, "Challenge_Prize04");
}

TEST_F(RankedChallenge, ListsTheLeaders) {
  EXPECT_TRUE(challenge.TopPlayers()[2]);
  // The place after the last leader can be read, but it is empty.
  EXPECT_FALSE(challenge.TopPlayers()[3]) << "the server has sent only three leaders";
  EXPECT_TRUE(challenge.GetTopPlayerLeaderboardData(secondLeader));
  EXPECT_FALSE(challenge.GetTopPlayerLeaderboardData(player)) << "the player isn't one of them";
}

TEST_F(RankedChallenge, DecidesWhichDetailOfAScoreIsShown) {
  EXPECT_EQ(challenge.GetTopPlayerLeaderboardData(secondLeader)->Meta(), 4) << "in this challenge, it is checkpointCount";
  const Value entry = LeaderboardEntry(/*position=*/1, /*userID=*/21, /*score=*/9000);
  EXPECT_EQ(ChallengeInfo::ParsePlayerLeaderboardData(entry, /*dChallenge=*/nullptr)->Meta(), -1)
      << "without a challenge, no detail is chosen";
}

TEST_F(RankedChallenge, ReachingTheTopThreeIsAnAchievement) {
  EXPECT_FALSE(DAchievements::IsUnlocked("dailyTop3"));
  challenge.UpdateYourPlayerLeaderboardData(LeaderboardEntry(/*position=*/3, player, /*score=*/7500));
  EXPECT_EQ(challenge.Rank(), 3);
  // The update must keep the rank that it replaces: 5 becomes LastRank when 3 becomes Rank.
  EXPECT_EQ(challenge.LastRank(), 5);
  EXPECT_TRUE(DAchievements::IsUnlocked("dailyTop3"));
}

// ---- cash

static Value CashCap(int max, int earned) { return Value::Map{{"cashCap", Value::Map{{"max", max}, {"earned", earned}}}}; }

TEST_F(Challenge, PaysTheRaceThatReachesTheCapInFull) {
  challenge.ParseCashCap(CashCap(/*max=*/500, /*earned=*/300));
  // This refused amount must leave no trace: the total for the race is 250 at the end, not 300.
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(50)) << "no race has started";
  challenge.RegisterRaceForCashCap();
  EXPECT_TRUE(challenge.TryAddToCashCapAwarded(50));
  // The race starts at 300 of 500. After 50 it is at 350, and 200 more make 550. The amount isn't
  // cut to the 150 that were left, because the cap was not yet reached when it was added.
  EXPECT_TRUE(challenge.TryAddToCashCapAwarded(200)) << "50 more than the cap";
  // With 550 of 500 earned, the cap is reached and the same race gets nothing more.
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(0));
  EXPECT_EQ(challenge.CashCapAwardedThisRace(), 250);
}

TEST_F(Challenge, PaysNothingOnceTheCapIsReached) {
  // Earned equals max here, which already counts as reached, even for a race that has just been
  // registered.
  challenge.ParseCashCap(CashCap(/*max=*/500, /*earned=*/500));
  challenge.RegisterRaceForCashCap();
  EXPECT_FALSE(challenge.TryAddToCashCapAwarded(50));
}

// ---- the offer

TEST_F(Challenge, EndsItsOfferFiveMinutesBeforeItself) {
  constexpr int challengeEnd = 3500;  // s, as all times here
  constexpr int margin = 300;
  const struct {
    int offerEnd;
    int expiry;
  } cases[] = {
      {.offerEnd = 1800, .expiry = 1800},
      {.offerEnd = 3600, .expiry = challengeEnd - margin},
  };
  for (auto& [offerEnd, expiry] : cases) {
    Value::Map round = Round(/*number=*/9, /*start=*/0, challengeEnd);
    round["offer"] = Value::Map{{"offerName", "o"}, {"offerStart", openingTime}, {"offerEnd", openingTime + offerEnd}};
    SetRound(round);
    // Checks both sides of the limit: one second earlier the offer is open, and at the limit
    // itself it has expired. The rows are sorted by expiry, so the clock only moves forward.
    GoTo(expiry - 1);
    EXPECT_FALSE(challenge.Offer()->IsExpired()) << offerEnd;
    GoTo(expiry);
    EXPECT_TRUE(challenge.Offer()->IsExpired()) << offerEnd;
  }
}

// Offers are recognised by their title, which contains the required position.
TEST_F(Challenge, OpensEachOfferByItselfOnce) {
  const auto offerFor = [&](int position) {
    const Value details = Value::Map{{"copy", "LeaderboardOffer_Daily_Distance"}, {"positionRequired", position},
        {"description", "LeaderboardOffer_description"}, {"additional", "LeaderboardOffer_cards"}};
    // Each call parses the round again under the same number. An acknowledgement must therefore
    // outlast the parsing, and only the position can tell one offer from another.
    SetRound({{"eventRoundID", 9}, {"offer", Value::Map{{"details", details}}}});
    return challenge.Offer();
  };
  EXPECT_FALSE(offerFor(50)->IsOfferPopupAknowledged());
  // This acknowledges the offer for position 50, which the call above has just set.
  challenge.Offer()->AcknowledgeOfferPopup();
  EXPECT_TRUE(offerFor(50)->IsOfferPopupAknowledged());
  EXPECT_FALSE(offerFor(10)->IsOfferPopupAknowledged()) << "another position makes it a new offer";
  EXPECT_FALSE(challenge.Offer()->Description().empty());
  EXPECT_FALSE(challenge.Offer()->Additional().empty());
}
