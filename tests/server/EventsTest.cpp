// Daily challenges, and the community event. SponsorsTest.cpp, CardOffersTest.cpp and RecordingsTest.cpp test further parts.
#include <algorithm>
#include <deque>
#include "server/calls/Leaderboard.h"
#include "tests/server/Events.h"

namespace {

// ---- daily challenges

// A daily challenge: the player with the longest distance wins.
struct DailyDistanceTest : EventsTest {
  // An hour after midnight, the day can't end during a test. Passing a whole day from here also
  // leads to an hour after the next midnight, when the prizes are already given.
  DailyDistanceTest() { PassToNext(day, hour); }
  Value Drive(int meters, int cash = 0) {     // returns the server's answer
    // The count is rounded down: 40,000 m make 20 checkpoints, and 10 m make none. The server
    // returns these details with the best run.
    constexpr int checkpointDistance = 2000;  // m
    return Race("Daily_Distance_Race01",
        Value::Map{
            {"score", meters}, {"raceCash", cash}, {"raceMeta", Value::Map{{"checkpointCount", meters / checkpointDistance}}}});
  }
  Value Today() { return Challenge("Daily_Distance")["currentRound"]; }
};

TEST_F(DailyDistanceTest, TheBestRunOfTheDayIsRanked) {
  // The day has leaders before the player has driven, while the player's own best run is missing
  // until there is one.
  EXPECT_EQ(Today()["leaders"].Count(), 4u);
  EXPECT_FALSE(Today().Has("myBest"));
  const Value best = BestRun(Drive(40'000));
  EXPECT_EQ(best["position"].AsLong(), 1);
  EXPECT_EQ(best["scoreDetails"]["checkpointCount"].AsLong(), 20);
  EXPECT_EQ(Today()["myBest"]["position"].AsLong(), 1);
  // The answer to the run of 10 m still contains the best run, not the one just driven.
  EXPECT_EQ(BestRun(Drive(10))["scoreDetails"]["score"].AsLong(), 40'000) << "a worse run changes nothing";
}

TEST_F(DailyDistanceTest, TheCashOfADayIsLimited) {
  const int64_t cash = device.AmountOf("c_Cash");
  EXPECT_EQ(Drive(40'000, 4000)["items"]["c_Cash"].AsLong(), cash + 4000);
  // The first run left room below the limit, and this one uses it up, so the limit lies above 4000
  // but not above 8000. The third run then adds nothing, which leaves 8000 in all. The distance
  // doesn't matter: 10 m are paid like 40,000 m.
  const Value cap = Drive(10, 4000)["challenge"]["cashCap"];
  EXPECT_EQ(cap["earned"], cap["max"]);
  Drive(40'000, 4000);
  EXPECT_EQ(device.AmountOf("c_Cash"), cash + 8000)
      << "the run that exceeds the limit is still paid in full, later ones aren't paid";
}

TEST_F(DailyDistanceTest, PrizesAreGivenOnceLateResultsHaveArrived) {
  Drive(40'000);
  // Read before the day ends, as the value to compare with. The game learns from a later time here
  // that it has to ask for prizes.
  const int64_t previousChange = device.Call("sessionUpdateTimes")["prizes"].AsLong();
  // One second after midnight the day is over, but its ranking isn't final. An hour later it is.
  PassToNext(day, 1);
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 0u) << "other results may still arrive";
  server.PassTime(hour);
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 1u);
  EXPECT_GT(device.Call("sessionUpdateTimes")["prizes"].AsLong(), previousChange) << "the game doesn't ask for the new prize";
}

TEST_F(DailyDistanceTest, TheBestPlayerOfTheDayWinsOneCase) {
  Drive(40'000);
  server.PassTime(day);
  const Value prizes = device.Call("profileGetPrizes")["prizes"];
  ASSERT_EQ(prizes.Count(), 1u);
  EXPECT_EQ(prizes[0]["details"]["position"].AsLong(), 1);
  EXPECT_EQ(prizes[0]["caseID"].AsText(), "Challenge_Prize01");

  EXPECT_EQ(ClaimPrize(prizes[0])["pendingCases"].Count(), 1u);
  // Claims the same prize again. device.error holds the outcome of the latest call, so it must be
  // read before another call is made.
  ClaimPrize(prizes[0]);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "the prize was given twice";
}

TEST_F(DailyDistanceTest, PrizesAreKeptUntilThePlayerReturns) {
  Drive(40'000);
  server.PassTime(day);
  // The days add up, as the clock is never set back: the prize is looked for after 0, 9 and 69
  // more days.
  for (const int moreDays : {0, 9, 60}) {
    server.PassTime(moreDays * day);
    const Value past = Challenge("Daily_Distance")["pastRoundWithPrize"];
    EXPECT_EQ(past["prizeID"], device.Call("profileGetPrizes")["prizes"][0]["id"]);
    EXPECT_EQ(past["myBest"]["position"].AsLong(), 1) << "after " << moreDays << " more days";
  }
}

TEST_F(EventsTest, PrizesAreAnnouncedAtTheNextLogin) {
  PassToNext(day, hour);
  // Two challenges are won on the same day, so that the login has two prizes to tell apart.
  for (const char* race : {"Daily_Distance_Race01", "Daily_Takedown_Race01"})
    Race(race, Value::Map{{"score", 40000}, {"raceCash", 0}});
  server.PassTime(day);
  const Value profile = device.Call("sessionInit");
  ASSERT_EQ(profile["prizes"].Count(), 2u);
  EXPECT_NE(profile["prizes"][0]["id"], profile["prizes"][1]["id"]) << "with equal ids, the game would show only one prize";
  EXPECT_TRUE(profile["challenges"]["Daily_Distance"].Has("pastRoundWithPrize"));
  for (auto& prize : profile["prizes"].AsList()) {
    ClaimPrize(prize);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 0u);
}

// Returns all rows of today's leaderboard, page by page.
static Value::List WholeLeaderboard(Device& player, const Value& round) {
  Value::List rows;
  // Stops at the first empty page, not at a page that isn't full, so it doesn't depend on how many
  // rows the server puts on a page. 65 rows in pages of 30 take four calls: 30, 30, 5 and 0 rows.
  for (int page = 1;; ++page) {
    const Value answer = player.Call("statsChallengeLeaderboard",
        Value::Map{{"challengeID", "Daily_Distance"}, {"challengeRoundID", round}, {"page", page}, {"perPage", 30}});
    if (!answer["items"].Count()) return rows;
    for (auto& row : answer["items"].AsList()) rows.push_back(row);
  }
}

TEST_F(EventsTest, PlayersAndTheGamesDriversAreRankedTogether) {
  PassToNext(day, hour);
  // A deque doesn't move its elements when it grows, so a Device needn't be movable.
  std::deque<Device> players;
  // The scores aren't in order, and 9000 occurs twice: players with equal scores must both be
  // listed, each with a position of their own.
  for (const int score : {9000, 30'000, 9000, 50'000, 20}) {
    Device& player = players.emplace_back(server, "player" + std::to_string(players.size()));
    player.Begin();
    RaceAs(player, "Daily_Distance_Race01", Value::Map{{"score", score}}, player.AddCar("civic"));
  }
  const Value round = Challenge("Daily_Distance")["currentRound"]["eventRoundID"];
  for (Device& player : players) {
    const Value::List rows = WholeLeaderboard(player, round);
    // Every player asks for the whole list, as the server must give the same complete ranking to
    // each of them.
    ASSERT_EQ(rows.size(), players.size() + server::Leaderboard::driverCount) << "rows are missing or repeated";
    for (size_t i = 0; i < rows.size(); ++i) EXPECT_EQ(rows[i]["position"].AsLong(), int64_t(i) + 1);
    const auto scoreOf = [](const Value& row) { return row["scoreDetails"]["score"].AsLong(); };
    // Equal neighbours are allowed, so the two scores of 9000 pass.
    EXPECT_TRUE(std::ranges::is_sorted(rows, std::greater(), scoreOf));
    // A page of one row shows only the leader, but userStats contains the asking player's row
    // wherever it is.
    const Value ownRow = player.Call("statsChallengeLeaderboard",
        Value::Map{{"challengeID", "Daily_Distance"}, {"challengeRoundID", round}, {"page", 1}, {"perPage", 1}})["userStats"];
    // Positions start at 1 and indices at 0, so position 3 is rows[2]. The whole rows are
    // compared, so players with equal scores must have the same order in both answers.
    EXPECT_EQ(rows.at(size_t(ownRow["position"].AsLong()) - 1), ownRow);
  }
}

// ---- results that could be forged

// A player on another machine.
struct RemotePlayerTest : EventsTest {
  RemotePlayerTest() {
    PassToNext(day, hour);
    // Set after the base class has logged in and added the car. Races from this machine aren't
    // held to a duration: other tests end a race of 40,000 m without passing any time.
    device.from = "203.0.113.5";
  }
  // Starts a race, and ends it after these seconds.
  Value DriveFor(int64_t seconds, const Value& start, const Value& result) {
    const Value race = device.Call("raceStart", With(start, {{"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}}))["raceID"];
    // The duration is measured by the server's clock, so the test needn't wait.
    server.PassTime(seconds);
    return device.Call("raceEnd", With(result, {{"raceID", race}, {"won", 1}, {"carDamage", 0}}));
  }
};

TEST_F(RemotePlayerTest, ChallengesNeedAPlausibleDuration) {
  const struct {
    const char* race;
    int64_t score;
    // Both times are well away from the limit. 42,000 m in 200 s would be 210 m/s, and in 350 s
    // they are 120 m/s; 20,000 points in 20 s would be 1000 per second, and in 60 s they are 333.
    int64_t tooShort;                                         // s
    int64_t longEnough;                                       // s
  } drives[] = {{"Daily_Distance_Race01", 42'000, 200, 350},  // at most 160 m/s, so at least 263 s
      {"Daily_Takedown_Race01", 20'000, 20, 60}};             // at most 500 points/s, so at least 40 s
  for (auto& [race, score, tooShort, longEnough] : drives) {
    SCOPED_TRACE(race);
    const Value start = Value::Map{{"raceType", race}}, result = Value::Map{{"score", score}};
    // A refused result has no challenge in its answer. The next call of DriveFor starts a new
    // race, so the refusal doesn't affect it.
    EXPECT_FALSE(DriveFor(tooShort, start, result).Has("challenge"));
    EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
    EXPECT_TRUE(DriveFor(longEnough, start, result).Has("challenge"));
  }
}

TEST_F(RemotePlayerTest, VersusRacesNeedAPlausibleDuration) {
  const auto finishesIn = [this](int64_t seconds) {
    Value start = Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}};
    // A versus race gets its id when the opponents are chosen, before it starts, so raceStart has
    // to be given this id.
    start.Set("raceID", device.Call("raceGetOpponents", start)["raceID"]);
    return DriveFor(seconds, start, Value::Map{{"finishPosn", 1}}).Has("versus");
  };
  EXPECT_FALSE(finishesIn(5));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(finishesIn(28)) << "the time of the best cars";
}

// Each login sends the data of the day's best players to everyone, so these data must stay small.
TEST_F(EventsTest, PlayerDataCantSlowDownOtherPlayers) {
  PassToNext(day, hour);
  const std::string endless(50'000, 'x');
  device.Call("profileSetCountry", Value::Map{{"countryCode", endless}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("carAdd", Value::Map{{"carName", "gtx"}, {"carDisplay", endless}});
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);
  // The text is hidden in the details of a run that otherwise counts: the run must still lead the
  // day's ranking.
  const Value details = Value::Map{{"checkpointCount", 9}, {"thoughts", endless}};
  EXPECT_EQ(Race("Daily_Distance_Race01", Value::Map{{"score", 90'000}, {"raceMeta", details}})["leaderboard"][0]["userID"],
      device.Call("sessionWhoAmI")["userID"]);
  // Measures the whole answer to another device's login, since that contains the data of the best
  // players.
  EXPECT_LT(engine::WriteJson(Device(server, "other phone").Begin()).size(), 200'000u);
}

// ---- other events and rules

TEST_F(EventsTest, LeaderboardsShowTheUpgradedCar) {
  // Returns the car of the best run, not of the latest. The run after the upgrade must therefore
  // beat the first one, 9000 m against 10 m, or the old car would still be shown.
  const auto rankedCar = [&](int score) {
    return BestRun(Race("Daily_Distance_Race01", Value::Map{{"score", score}}))["carDetails"];
  };
  constexpr int upgradedStrength = 350;
  EXPECT_EQ(rankedCar(10)["pi"].AsLong(), Device::civicStrength);
  // The player gets exactly what the upgrade costs; the call below states the same amounts as
  // negative changes.
  device.Give("c_Cash", 100'000);
  device.Give("u_civic", 100);
  device.Call("carUpgrade",
      Value::Map{{"carID", car}, {"carUpgrade", Device::UpgradeShare(1)}, {"carUpgradeLevel", 1}, {"pi", upgradedStrength},
          {"items", Value::Map{{"c_Cash", -100'000}, {"u_civic", -100}}}});
  const Value upgraded = rankedCar(9000);
  EXPECT_EQ(upgraded["pi"].AsLong(), upgradedStrength);
  EXPECT_EQ(upgraded["display"].AsText(), "Car=civic");
}

// All players together collect takedowns. The player has contributed some.
struct CommunityEventTest : EventsTest {
  static constexpr int takedowns = 987;

  CommunityEventTest() {
    constexpr int64_t period = 14 * day, eventStart = 7 * day;  // the event runs in every second week
    // Leads to 8 days after a multiple of 14 days, which is one day into the event's week.
    PassToNext(period, eventStart + day);
    Race("Race", Value::Map{{"takedowns", takedowns}});
  }
  // Returns the event's progress and its latest contributions.
  Value Total() { return device.Call("eventGetCommunity")["communityTotal"]["1"]; }
};

TEST_F(CommunityEventTest, ListsEachContributionOnce) {
  EXPECT_EQ(Total()["results"][0]["contribution"].AsLong(), takedowns);
  // The same request again: a contribution that this player has already been shown must not be
  // listed first once more.
  EXPECT_NE(Total()["results"][0]["contribution"].AsLong(), takedowns);
}

TEST_F(CommunityEventTest, GrowsByTheListedContributions) {
  // Kept in a variable, as a second call would list other contributions, and the sum wouldn't fit
  // the totals.
  const Value next = Total();
  int64_t listed = 0;
  for (auto& result : next["results"].AsList()) listed += result["contribution"].AsLong();
  EXPECT_EQ(next["currentTotal"].AsLong() - next["startTotal"].AsLong(), listed);
}

TEST_F(EventsTest, LateResultsAreAcceptedForAShortTime) {
  const struct {
    int64_t late;  // seconds after the time at which the game has to end the race
    bool isAccepted;
  } results[] = {{-60, true}, {10, true}, {hour, false}};
  for (auto& [late, isAccepted] : results) {
    SCOPED_TRACE(late);
    // The race starts a minute before midnight and ends on the next day, so an accepted result
    // must count for the day before. Each case starts a race of its own.
    PassToNext(day, -60);
    const Value race = device.Call(
        "raceStart", Value::Map{{"raceType", "Daily_Takedown_Race01"}, {"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}});
    // raceEnds is a point in time, not a duration, so the lateness can be added to it.
    PassTo(race["raceEnds"].AsLong() + late);
    const Value end = Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", 0}, {"score", 100}};
    const bool countsForPreviousDay = device.Call("raceEnd", end)["gracePeriodSubmission"].AsLong() == 1;
    EXPECT_EQ(countsForPreviousDay, isAccepted);
    EXPECT_EQ(device.error, isAccepted ? ErrorCode::SUCCESS : ErrorCode::RACE_PAST_GRACE_PERIOD);
  }
}

}  // namespace
