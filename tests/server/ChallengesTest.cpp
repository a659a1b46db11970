#include <deque>
#include <functional>
#include "server/calls/Leaderboard.h"
#include "tests/server/EventsTest.h"

namespace {

// Daily challenges: all players drive on the same road, and are ranked by their best run of the day. ChallengePrizesTest.cpp,
// CardOffersTest.cpp, RecordingsTest.cpp and SponsorsTest.cpp test further parts.
struct ChallengesTest : EventsTest {
  ChallengesTest() { AdvanceToNextDay(); }
  // Drives this distance, and returns the server's answer. cash: for the run's checkpoints
  Value Drive(int meters, int cash = 0) { return Race("Daily_Distance_Race01", {{"score", meters}, {"raceCash", cash}}); }
  Value Today() { return Challenge("Daily_Distance")["currentRound"]; }
};

// ---- the player's result

TEST_F(ChallengesTest, TheBestRunOfTheDayCounts) {
  EXPECT_FALSE(Today().Has("myBest"));
  EXPECT_EQ(BestRun(Drive(40'000))["position"].AsLong(), 1);
  EXPECT_EQ(BestRun(Drive(10))["scoreDetails"]["score"].AsLong(), 40'000) << "a worse run has replaced the best one";
  EXPECT_EQ(Today()["myBest"]["position"].AsLong(), 1);
}

TEST_F(ChallengesTest, ResultsIncludeTheCheckpoints) {
  const Value answer = Race("Daily_Distance_Race01", {{"score", 40'000}, {"raceMeta", Value::Map{{"checkpointCount", 20}}}});
  EXPECT_EQ(BestRun(answer)["scoreDetails"]["checkpointCount"].AsLong(), 20);
}

TEST_F(ChallengesTest, ResultsShowTheCarAsItWasInTheRace) {
  constexpr int upgradedStrength = 350;
  EXPECT_EQ(BestRun(Drive(10))["carDetails"]["pi"].AsLong(), Device::civicStrength);
  device.Give("c_Cash", 1500);
  device.Give("u_civic", 5);
  device.Upgrade(car, /*level=*/1, {{"c_Cash", -1500}, {"u_civic", -5}}, upgradedStrength);
  const Value upgradedCar = BestRun(Drive(9000))["carDetails"];
  EXPECT_EQ(upgradedCar["pi"].AsLong(), upgradedStrength);
  EXPECT_EQ(upgradedCar["display"].AsText(), "Car=civic");
}

// Players can earn 6000 cash per day in a challenge. The run that exceeds this limit is still paid in full.
TEST_F(ChallengesTest, TheCashOfADayIsLimited) {
  EXPECT_EQ(Drive(10, 4000)["items"]["c_Cash"].AsLong(), 4000);
  const Value limit = Drive(10, 4000)["challenge"]["cashCap"];
  EXPECT_EQ(limit["earned"], limit["max"]);
  EXPECT_EQ(device.AmountOf("c_Cash"), 8000);
  Drive(10, 4000);
  EXPECT_EQ(device.AmountOf("c_Cash"), 8000) << "a run above the limit is paid";
}

// A race that is still running at midnight has to end at the time "raceEnds". Its result may arrive a little later.
TEST_F(ChallengesTest, LateResultsAreAcceptedForAShortTime) {
  const auto driveAtMidnight = [this](int64_t delay) {  // seconds from "raceEnds" until the result arrives
    AdvanceToNext(day, /*delay=*/-60);                  // a minute before midnight
    const Value race = device.StartRace(car, "Daily_Takedown_Race01");
    AdvanceTo(race["raceEnds"].AsLong() + delay);
    return device.EndRace(race, {{"score", 100}});
  };
  EXPECT_EQ(driveAtMidnight(-60)["gracePeriodSubmission"].AsLong(), 1) << "the run doesn't count for the previous day";
  EXPECT_EQ(driveAtMidnight(10)["gracePeriodSubmission"].AsLong(), 1);
  driveAtMidnight(hour);
  EXPECT_EQ(device.error, ErrorCode::RACE_PAST_GRACE_PERIOD);
}

// ---- the leaderboard

TEST_F(ChallengesTest, TheGameShowsTheFourBestPlayers) { EXPECT_EQ(Today()["leaders"].Count(), 4u); }

// Each login sends the data of the day's best players, so these data must stay small.
TEST_F(ChallengesTest, ABestPlayerCantSlowDownOthers) {
  const std::string longText(50'000, 'x');
  device.Call("profileSetCountry", {{"countryCode", longText}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("carAdd", {{"carName", "gtx"}, {"carDisplay", longText}});
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);
  const Value details = Value::Map{{"checkpointCount", 9}, {"thoughts", longText}};
  EXPECT_EQ(BestRun(Race("Daily_Distance_Race01", {{"score", 90'000}, {"raceMeta", details}}))["position"].AsLong(), 1);
  EXPECT_LT(engine::WriteJson(Device(server, "other phone").Begin()).size(), 200'000u);
}

// Players and the game's own drivers are ranked together. Some players have driven today, two of them with the same score.
struct ChallengeLeaderboardTest : ChallengesTest {
  std::deque<Device> players;

  ChallengeLeaderboardTest() {
    for (const int score : {9000, 30'000, 9000, 50'000, 20}) {
      Device& player = players.emplace_back(server, "player " + std::to_string(players.size()));
      player.Begin();
      player.Race(player.AddCar("civic"), "Daily_Distance_Race01", {{"score", score}});
    }
  }
  Value Page(Device& player, int page) {
    return player.Call("statsChallengeLeaderboard",
        {{"challengeID", "Daily_Distance"}, {"challengeRoundID", Today()["eventRoundID"]}, {"page", page}, {"perPage", 30}});
  }
  Value::List AllRows(Device& player) {
    Value::List rows;
    for (int number = 1;; ++number) {
      const Value page = Page(player, number);
      if (!page["items"].Count()) return rows;
      for (auto& row : page["items"].AsList()) rows.push_back(row);
    }
  }
};

TEST_F(ChallengeLeaderboardTest, ListsEveryoneByScore) {
  for (Device& player : players) {
    const Value::List rows = AllRows(player);
    EXPECT_EQ(rows.size(), players.size() + server::Leaderboard::driverCount);
    for (size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(rows[i]["position"].AsLong(), int64_t(i + 1));
    const auto scoreOf = [](const Value& row) { return row["scoreDetails"]["score"].AsLong(); };
    EXPECT_TRUE(std::ranges::is_sorted(rows, std::greater(), scoreOf));
  }
}

TEST_F(ChallengeLeaderboardTest, EachPageHasThePlayersOwnRow) {
  for (Device& player : players) {
    const Value ownRow = Page(player, 1)["userStats"];
    EXPECT_EQ(AllRows(player).at(size_t(ownRow["position"].AsLong() - 1)), ownRow);
  }
}

}  // namespace
