// The cases of chain events: cash for each race, and upgrade cards for the sum of the results.
#include "tests/server/ChainEvents.h"

namespace {

int64_t SumOf(const std::map<std::string, int64_t>& cards) {
  int64_t sum = 0;
  for (auto& [item, amount] : cards) sum += amount;
  return sum;
}

// ---- cash

TEST_F(ChainEventsTest, TheCashOfAllRacesIsInTheCase) {
  // Results only count for a run that the player has joined, so joining comes first in these
  // tests.
  Join();
  DriveAllRaces({{"raceCash", 100}, {"bonusCash", 20}});
  EXPECT_EQ(State(), "completed");
  // Five races with 120 each make 600. Claiming leaves the case pending with its contents fixed,
  // and opening it below must pay the same sum.
  EXPECT_EQ(ClaimCase()["c_Cash"].AsLong(), 5 * (100 + 20));
  const Value pendingCases = device.Call("caseGetAll")["pendingCases"];
  // The ID refers to a key inside pendingCases, which therefore has to outlive the next call.
  const std::string& id = pendingCases.AsMap().begin()->first;
  EXPECT_EQ(device.Call("caseOpenPending", {{"pendingCaseID", id}})["items"]["c_Cash"].AsLong(), 5 * (100 + 20));
}

TEST_F(ChainEventsTest, AnAdvertTriplesTheCashOfARaceOnce) {
  Join();
  // Started and ended by hand, because the advert's request needs the ID of the race.
  const Value race = device.StartRace(Device::partnersCar, "VorlanEasy_Race01");
  device.EndRace(race, {{"raceCash", 100}});
  // The first request triples the cash to 300. The second is refused and must leave it there, not
  // raise it to 900.
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::RACE_NOT_ACTIVE}) {
    device.Call("raceReward", {{"raceID", race["raceID"]}});
    EXPECT_EQ(device.error, error);
    EXPECT_EQ(Event()["cash"].AsLong(), 3 * 100);
  }
}

TEST_F(ChainEventsTest, NobodyGetsAnEmptyCase) {
  Join();
  // Neither cash nor distance, so there is nothing to put into a case. Claiming still succeeds and
  // ends the run without one.
  DriveAllRaces({{"distance", 0}});
  EXPECT_TRUE(ClaimCase().IsNone());
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(ChainEventsTest, PlayersWhoHaventJoinedGetNoCase) {
  ClaimCase();
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

// ---- upgrade cards

TEST_F(ChainEventsTest, TheResultsOfAllRacesAreAdded) {
  Join();
  DriveAllRaces({{"distance", 1000}});
  EXPECT_EQ(Event()["overallScoreCurrent"].AsLong(), 5 * 1000);
}

TEST_F(ChainEventsTest, ReachingAllPrizesAtOnceGivesAllCards) {
  // The order matters: mastering the first chapter unlocks the second.
  for (const char* chapter : {firstChapter, secondChapter}) {
    int64_t promisedCards = 0;
    const Value event = Event(chapter);
    // Read before the races. Each prize promises its own total, and a player who passes all
    // thresholds at once must get the sum of them.
    for (auto& prize : event["prizes"].AsList()) promisedCards += prize["total"].AsLong();
    EXPECT_EQ(SumOf(CardsIn(Master(chapter))), promisedCards) << chapter;
  }
}

// So the cards of all prizes together are for more cars than those of the highest prize alone.
TEST_F(ChainEventsTest, EachPrizeDrawsItsOwnCars) {
  size_t cars = 0, carsOfHighestPrize = 0;
  for (const char* chapter : {firstChapter, secondChapter}) {
    const Value event = Event(chapter);
    const Value& highestPrize = event["prizes"].AsList().back();
    // "unique" is the number of different cars that a prize draws from one rarity.
    for (auto& [rarity, share] : highestPrize["cards"].AsMap()) carsOfHighestPrize += size_t(share["unique"].AsLong());
    // CardsIn has one entry per car, so a car drawn for several prizes counts once. Adding up both
    // chapters makes up for such repeats.
    cars += CardsIn(Master(chapter)).size();
  }
  EXPECT_GT(cars, carsOfHighestPrize);
}

// ---- another run, after the player has claimed the case with the first two prizes

struct RepeatedChainEventTest : ChainEventsTest {
  // The sum is 5 * 6400 = 32,000 m, which leaves the third prize for a later run.
  static constexpr int distance = 6400;  // m; five such races lead to the second prize

  RepeatedChainEventTest() {
    Join();
    DriveAllRaces({{"distance", distance}, {"raceCash", 100}});
    ClaimCase();
  }
};

TEST_F(RepeatedChainEventTest, StartsWithoutAScore) {
  const Value event = Event();
  EXPECT_EQ(event["entered"].AsLong(), 0);
  EXPECT_EQ(event["overallScoreCurrent"].AsLong(), 0);
  // A current result of -1 means that the race hasn't been driven in this run, unlike a result of
  // 0. The earlier distance stays as both previous and best.
  EXPECT_EQ(event["progress"]["VorlanEasy_Race01"], Value(Value::Map{{"previous", distance}, {"current", -1}, {"best", distance}}));
}

TEST_F(RepeatedChainEventTest, KeepsTheBestScore) {
  Join();
  DriveFirstRace({{"distance", 500}});
  // The 500 m of the new run are far below the 32,000 m of the first, which remain the best.
  EXPECT_EQ(Event()["overallScoreBest"].AsLong(), 5 * distance);
}

TEST_F(RepeatedChainEventTest, OnlyGivesHigherPrizes) {
  // Drives far enough for all three prizes, although two were already claimed.
  const Value contents = Master(firstChapter);
  // These races bring no cash of their own, so any amount here would come from the first run.
  EXPECT_EQ(contents["c_Cash"].AsLong(), 0) << "the cash of the first run is given again";
  EXPECT_TRUE(contents.Has("u_civic")) << "the cards aren't for the player's own car";
  EXPECT_EQ(SumOf(CardsIn(contents)), 40) << "these aren't exactly the cards of the third prize";
}

}  // namespace
