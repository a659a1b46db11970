#include <deque>
#include <map>
#include <set>
#include "server/Database.h"
#include "tests/server/Events.h"

namespace {

// A daily challenge: the player with the longest distance wins.
struct DailyDistanceTest : EventsTest {
  DailyDistanceTest() { PassToNext(day, hour); }
  Value Drive(int metres, int cash = 0) {  // returns the server's answer
    return Race("Daily_Distance_Race01",
        Value::Map{{"score", metres}, {"raceCash", cash}, {"raceMeta", Value::Map{{"checkpointCount", metres / 2000}}}});
  }
  Value Challenge() { return device.Call("challengeGetAllData")["challenges"]["Daily_Distance"]; }
};

TEST_F(DailyDistanceTest, TheBestRunOfTheDayIsRanked) {
  EXPECT_EQ(Challenge()["currentRound"]["leaders"].Count(), 4u);
  EXPECT_FALSE(Challenge()["currentRound"].Has("myBest"));
  const Value best = Drive(40'000)["challenge"]["myBest"];
  EXPECT_EQ(best["position"].AsLong(), 1);
  EXPECT_EQ(best["scoreDetails"]["checkpointCount"].AsLong(), 20);
  EXPECT_EQ(Challenge()["currentRound"]["myBest"]["position"].AsLong(), 1);
  EXPECT_EQ(Drive(10)["challenge"]["myBest"]["scoreDetails"]["score"].AsLong(), 40'000) << "a worse run changes nothing";
}

TEST_F(DailyDistanceTest, TheCashOfADayIsLimited) {
  const int64_t cash = device.Has("c_Cash");
  EXPECT_EQ(Drive(40'000, 4000)["items"]["c_Cash"].AsLong(), cash + 4000);
  const Value cap = Drive(10, 4000)["challenge"]["cashCap"];
  EXPECT_EQ(cap["earned"], cap["max"]);
  Drive(40'000, 4000);
  EXPECT_EQ(device.Has("c_Cash"), cash + 8000) << "the run that exceeds the limit is paid in full, the next one isn't paid";
}

TEST_F(DailyDistanceTest, TheBestPlayersOfTheDayWinACase) {
  Drive(40'000);
  const int64_t previousChange = device.Call("sessionUpdateTimes")["prizes"].AsLong();
  PassToNext(day, 1);
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 0u) << "other results may still arrive";
  server.PassTime(hour);
  EXPECT_GT(device.Call("sessionUpdateTimes")["prizes"].AsLong(), previousChange);
  const Value prizes = device.Call("profileGetPrizes")["prizes"];
  ASSERT_EQ(prizes.Count(), 1u);
  EXPECT_EQ(prizes[0]["details"]["position"].AsLong(), 1);

  const Value claim = Value::Map{
      {"caseID", "Challenge_Prize01"}, {"caseType", "ChallengeReward"}, {"caseCategory", "instant"}, {"prizeID", prizes[0]["id"]}};
  EXPECT_EQ(device.Call("caseSetPending", claim)["pendingCases"].Count(), 1u);
  device.Call("caseSetPending", claim);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "each prize is given once";
}

TEST_F(DailyDistanceTest, PrizesAreKeptUntilThePlayerReturns) {
  Drive(40'000);
  server.PassTime(day);
  for (const int days : {0, 9, 60}) {
    server.PassTime(days * day);
    const Value past = Challenge()["pastRoundWithPrize"];
    EXPECT_EQ(past["prizeID"], device.Call("profileGetPrizes")["prizes"][0]["id"]);
    EXPECT_EQ(past["myBest"]["position"].AsLong(), 1) << days << " days later";
  }
}

TEST_F(EventsTest, PrizesAreAnnouncedAtTheNextLogin) {
  PassToNext(day, hour);
  for (const char* race : {"Daily_Distance_Race01", "Daily_Takedown_Race01"})
    Race(race, Value::Map{{"score", 40000}, {"raceCash", 0}});
  server.PassTime(day);
  const Value profile = device.Call("sessionInit");
  ASSERT_EQ(profile["prizes"].Count(), 2u);
  EXPECT_NE(profile["prizes"][0]["id"], profile["prizes"][1]["id"]) << "with equal ids, the game would show only one prize";
  EXPECT_TRUE(profile["challenges"]["Daily_Distance"].Has("pastRoundWithPrize"));
  for (auto& prize : profile["prizes"].AsList()) {
    device.Call("caseSetPending",
        Value::Map{
            {"caseID", prize["caseID"]}, {"caseType", "ChallengeReward"}, {"caseCategory", "instant"}, {"prizeID", prize["id"]}});
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 0u);
}

TEST_F(EventsTest, ASponsorsLastDayAlsoGivesPrizes) {
  constexpr int64_t turn = 7 * day;
  PassToNext(turn, hour - day);
  std::string sponsored;
  const Value today = device.Call("challengeGetAllData");
  for (auto& [id, challenge] : today["challenges"].AsMap()) sponsored = id;  // the last one is a sponsor's
  Race(sponsored + "_Race01", Value::Map{{"score", 15000}});
  PassToNext(day, 60);  // midnight passed while the player was choosing a car
  const Value late = Race(sponsored + "_Race01", Value::Map{{"score", 16000}})["challenge"]["myBest"];
  EXPECT_EQ(late["scoreDetails"]["score"].AsLong(), 16000);
  server.PassTime(hour);
  Race(sponsored + "_Race01", Value::Map{{"score", 17000}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a run that no longer counts must not start";
  const Value left = device.Call("challengeGetAllData")["challenges"][sponsored];
  EXPECT_FALSE(left.Has("currentRound"));
  EXPECT_EQ(left["pastRoundWithPrize"]["prizeID"].AsLong(), 1);
}

// On the road there, players don't get as far, and neither do the game's own drivers.
TEST_F(EventsTest, LowerScoresLeadInSiberia) {
  constexpr int weeks = 8;  // until each sponsor has had a turn, one of them in Siberia
  std::map<std::string, int64_t> worstPosition;
  for (int week = 0; week < weeks; ++week) {
    PassToNext(7 * day, hour);
    for (const std::string id : {"Daily_Distance", "Daily_Distance_Siberia"}) {
      if (!device.Call("challengeGetAllData")["challenges"][id].Has("currentRound")) continue;
      const Value result = Race(id + "_Race01", Value::Map{{"score", 19'000}})["challenge"]["myBest"];
      worstPosition[id] = std::max(worstPosition[id], result["position"].AsLong());
    }
  }
  EXPECT_EQ(worstPosition["Daily_Distance_Siberia"], 1);
  EXPECT_GT(worstPosition["Daily_Distance"], 1);
}

TEST_F(EventsTest, PlayersAndTheGamesDriversAreRankedTogether) {
  PassToNext(day, hour);
  std::deque<Device> players;
  for (const int score : {9000, 30'000, 9000, 50'000, 20}) {
    Device& player = players.emplace_back(server, "player" + std::to_string(players.size()));
    player.Begin();
    const Value race = player.Call("raceStart",
        Value::Map{{"raceType", "Daily_Distance_Race01"}, {"carID", player.AddCar("civic")}, {"raceLevel", "L"}, {"gridSize", 1}});
    player.Call("raceEnd", Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", 0}, {"score", score}});
  }
  const Value round = device.Call("challengeGetAllData")["challenges"]["Daily_Distance"]["currentRound"]["eventRoundID"];
  for (Device& player : players) {
    Value::List all;
    Value own;
    for (int page = 1; page <= 9; ++page) {
      const Value seen = player.Call("statsChallengeLeaderboard",
          Value::Map{{"challengeID", "Daily_Distance"}, {"challengeRoundID", round}, {"page", page}, {"perPage", 30}});
      own = seen["userStats"];
      for (auto& row : seen["items"].AsList()) all.push_back(row);
    }
    ASSERT_EQ(all.size(), 225u);  // each row appears once
    for (size_t i = 0; i < all.size(); ++i) {
      EXPECT_EQ(all[i]["position"].AsLong(), int64_t(i) + 1);
      EXPECT_GE(all[i ? i - 1 : 0]["scoreDetails"]["score"].AsLong(), all[i]["scoreDetails"]["score"].AsLong());
    }
    EXPECT_EQ(all.at(size_t(own["position"].AsLong()) - 1), own);
  }
}

// Results from other machines could be forged.
TEST_F(EventsTest, ResultsFromOtherMachinesNeedAPlausibleDuration) {
  PassToNext(day, hour);
  device.from = "203.0.113.5";
  const struct {
    const char* race;
    const char* versus;  // mode; "" for other races
    Value result;
    int64_t tooShort;    // s
    int64_t longEnough;  // s
  } drives[] = {{"Daily_Distance_Race01", "", Value::Map{{"score", 42'000}}, 200, 350},
      {"Daily_Takedown_Race01", "", Value::Map{{"score", 20'000}}, 20, 60},
      {"Versus_Race", "Versus_4p", Value::Map{{"finishPosn", 1}}, 5, 28}};
  for (auto& drive : drives) {
    for (const int64_t seconds : {drive.tooShort, drive.longEnough}) {
      SCOPED_TRACE(std::string(drive.race) + " in " + std::to_string(seconds) + " s");
      Value start = Value::Map{{"raceType", drive.race}, {"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}};
      if (*drive.versus) {
        start.Set("versusID", drive.versus);
        start.Set("raceID", device.Call("raceGetOpponents", start)["raceID"]);
      }
      Value end = drive.result;
      end.Set("raceID", device.Call("raceStart", start)["raceID"]);
      end.Set("won", 1);
      end.Set("carDamage", 0);
      server.PassTime(seconds);
      const Value answer = device.Call("raceEnd", end);
      const bool isAccepted = seconds == drive.longEnough;
      EXPECT_EQ(device.error, isAccepted ? ErrorCode::SUCCESS : ErrorCode::UNKNOWN_ERROR);
      EXPECT_EQ(answer.Has("challenge") || answer.Has("versus"), isAccepted);
    }
  }
}

// Players on the same server race against each other's recordings. Here, another player has recorded a versus race and a challenge.
struct RecordedRivalTest : EventsTest {
  static constexpr const char* recording = "UmVjb3JkaW5n";
  Device tablet{server, "tablet"};
  Value rivalID;

  RecordedRivalTest() {
    PassToNext(day, hour);
    rivalID = tablet.Begin()["userID"];
    tablet.AddCar("integra");
    Record(tablet, "Versus_Race", Value::Map{{"finishTime", 61'000}});
    Record(tablet, "Daily_Distance_Race01", Value::Map{{"score", 50'000}});
    // Three wins give 300 points, from which on players meet recordings in versus races.
    for (int i = 0; i < 3; ++i) Record(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});
  }
  // Wins a race, and sends its recording.
  static void Record(Device& by, const std::string& type, Value result) {
    const std::string with = by.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    Value start = Value::Map{{"raceType", type}, {"versusID", "Versus_4p"}, {"carID", with}, {"raceLevel", "Level"}};
    if (type.starts_with("Versus")) start.Set("raceID", by.Call("raceGetOpponents", start)["raceID"]);
    const Value race = by.Call("raceStart", start)["raceID"];
    result.Set("raceID", race);
    for (auto key : {"won", "finishPosn"}) result.Set(key, 1);
    by.Call("raceEnd", result);
    by.Call("raceSaveGhost", Value::Map{{"raceID", race}, {"ghostData", recording}});
    EXPECT_EQ(by.error, ErrorCode::SUCCESS);
  }
  Value VersusOpponents() {
    return device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  }
  Value ChallengeGhosts() {
    return device.Call("raceGetChallengeGhosts", Value::Map{{"challengeID", "Daily_Distance"}, {"tierName", ""}})["ghostData"];
  }
  static httplib::Result Download(const Value& address) {
    const std::string& url = address.AsText();
    const std::string host = url.substr(0, url.find("/recordings"));
    return httplib::Client(host).Get(url.substr(host.size()));
  }
};

TEST_F(RecordedRivalTest, RecordingsCarryTheDriversCurrentNameAndPicture) {
  const Value name = tablet.Call("profileSetName", Value::Map{{"firstID", 2}, {"lastID", 3}})["displayName"];
  tablet.Call("profileSetAvatar", Value::Map{{"avatar", 5}});
  const Value opponents = VersusOpponents()["opponentOptions"], ghosts = ChallengeGhosts();
  ASSERT_EQ(opponents.Count(), 1u);
  ASSERT_EQ(ghosts.Count(), 1u);
  EXPECT_EQ(ghosts[0]["userDisplayName"], name);
  for (auto& [run, address] : {std::pair(opponents[0], "url"), {ghosts[0], "ghostURL"}}) {
    EXPECT_EQ(run["userID"], rivalID);
    const auto answer = Download(run[address]);
    ASSERT_TRUE(answer) << run[address].AsText();
    ASSERT_EQ(answer->status, 200) << run[address].AsText();
    const size_t headerEnd = answer->body.find("\n\n");
    const Value header = engine::ReadJson(answer->body.substr(0, headerEnd));
    EXPECT_EQ(header["userName"], name);
    EXPECT_EQ(header["userID"], rivalID);
    EXPECT_EQ(header["avatarID"].AsLong(), 5);
    EXPECT_EQ(header["carName"].AsText(), "integra");
    EXPECT_EQ(answer->body.substr(headerEnd + 2), recording);
  }
}

TEST_F(RecordedRivalTest, RecordingsOfAPastDayAreDeleted) {
  const Value opponent = VersusOpponents()["opponentOptions"][0], ghost = ChallengeGhosts()[0];
  server.PassTime(day);
  tablet.Call("sessionWhoAmI");
  EXPECT_EQ(Download(ghost["ghostURL"])->status, 404);
  EXPECT_EQ(Download(opponent["url"])->status, 200) << "versus races are always held";
}

TEST_F(RecordedRivalTest, TheOldestOfVeryManyRecordingsMakesRoom) {
  const Value opponent = VersusOpponents()["opponentOptions"][0];
  server::Database(engine::Files::DataFolder() + "/server.db", /*isExclusive=*/false)
      .Execute(
          "WITH others(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM others WHERE n < 20000) "
          "INSERT INTO recordings SELECT 'run ' || n, ?, '' FROM others",
          rivalID.AsLong());
  // Each new recording displaces one. The rival's versus race is the oldest.
  Record(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});
  EXPECT_EQ(Download(opponent["url"])->status, 404);
}

TEST_F(RecordedRivalTest, RecordingsAreDeletedWithTheirPlayer) {
  EXPECT_FALSE(VersusOpponents().Has("airace"));
  tablet.Call("profileDelete");
  EXPECT_TRUE(VersusOpponents().Has("airace")) << "only the game's own drivers remain";
}

// A best run that the server doesn't request is kept by the game, and drives along as the player's own ghost.
TEST_F(EventsTest, ABestRunIsOnlyRequestedIfOthersNeedIt) {
  PassToNext(day, hour);
  // The first run, which the leaders' ghosts need; a better one, which the game keeps as the player's own ghost; a worse one; and one
  // with which the player leads.
  const struct {
    int score;
    bool isAskedFor;
  } runs[] = {{900, true}, {2000, false}, {1500, true}, {90'000, true}};
  for (const auto& [score, isAskedFor] : runs) {
    EXPECT_EQ(Race("Daily_Distance_Race01", Value::Map{{"score", score}})["keepGhostData"].AsLong(), isAskedFor) << score;
    if (isAskedFor) device.Call("raceSaveGhost", Value::Map{{"raceID", lastRace}, {"ghostData", "UmVjb3JkaW5n"}});
  }
}

// Each login includes the data of the day's best players, so it must stay small.
TEST_F(EventsTest, PlayerDataCantSlowDownOtherPlayers) {
  PassToNext(day, hour);
  const std::string endless(50'000, 'x');
  device.Call("profileSetCountry", Value::Map{{"countryCode", endless}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("carAdd", Value::Map{{"carName", "gtx"}, {"carDisplay", endless}});
  EXPECT_EQ(device.error, ErrorCode::GARAGE_CAR_INVALID);
  const Value details = Value::Map{{"checkpointCount", 9}, {"thoughts", endless}};
  EXPECT_EQ(Race("Daily_Distance_Race01", Value::Map{{"score", 90'000}, {"raceMeta", details}})["leaderboard"][0]["userID"],
      device.Call("sessionWhoAmI")["userID"]);
  EXPECT_LT(engine::WriteJson(Device(server, "other phone").Begin()).size(), 200'000u);
}

TEST_F(EventsTest, CardsAreOnlyOfferedForGoodResults) {
  PassToNext(day, hour);
  const auto offer = [this](int64_t score, const std::string& with = "") {
    Race("Daily_Takedown_Race01", Value::Map{{"score", score}}, with);
    return device.Call("challengeGetAllData")["challenges"]["Daily_Takedown"]["currentRound"]["offer"];
  };
  EXPECT_TRUE(offer(0).IsNone());
  const std::string finished = device.AddCar("focus");
  device.UpgradeFully(finished, "focus");
  EXPECT_TRUE(offer(3'000, finished).IsNone()) << "a fully upgraded car needs no cards";
  EXPECT_GT(offer(5'000)["details"]["positionRequired"].AsLong(), 10) << "better results bring more cards";
  const Value best = offer(50'000);
  EXPECT_EQ(best["details"]["positionRequired"].AsLong(), 10);
  const int64_t price = best["gold"].AsLong();
  device.Give("c_Gold", 2 * price);
  const int64_t gold = device.Has("c_Gold");
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::UNKNOWN_ERROR}) {  // each offer is sold once
    const Value bought = device.Call("profileClaimSpecialOffer", Value::Map{{"offerName", best["offerName"]}});
    EXPECT_EQ(device.error, error);
    const Value& opened = bought["pendingCases"][bought["newCase"].AsText()];
    EXPECT_EQ(opened["contents"]["items"], error == ErrorCode::SUCCESS ? best["rewards"]["items"] : Value());
    EXPECT_EQ(device.Has("c_Gold"), gold - price);
  }
  EXPECT_TRUE(offer(50'000).IsNone()) << "a bought offer doesn't return with the next run";
}

TEST_F(EventsTest, LeaderboardsShowTheUpgradedCar) {
  EXPECT_EQ(Race("Daily_Distance_Race01", Value::Map{{"score", 10}})["challenge"]["myBest"]["carDetails"]["pi"].AsLong(), 325);
  device.Give("c_Cash", 100'000);
  device.Give("u_civic", 100);
  device.Call("carUpgrade",
      Value::Map{{"carID", car}, {"carUpgrade", 526}, {"carUpgradeLevel", 1}, {"pi", 350},
          {"items", Value::Map{{"c_Cash", -100'000}, {"u_civic", -100}}}});
  const Value own = Race("Daily_Distance_Race01", Value::Map{{"score", 9000}})["challenge"]["myBest"]["carDetails"];
  EXPECT_EQ(own["pi"].AsLong(), 350);
  EXPECT_EQ(own["display"].AsText(), "Car=civic");
}

TEST_F(EventsTest, SponsorsAnnounceTheCarTypesOfTheComingDays) {
  constexpr int64_t turn = 7 * day;
  PassToNext(turn, hour);
  Value expected;
  std::set<std::string> sponsored;
  for (int days = 0; days < 7; ++days) {
    const Value today = device.Call("challengeGetAllData")["challenges"];
    const auto& [id, challenge] = *std::prev(today.AsMap().end());  // the last one is a sponsor's
    const Value kinds = challenge["currentRound"]["restrictions"];
    sponsored.insert(id);
    ASSERT_EQ(int(kinds.Count()), 7 - days);
    EXPECT_TRUE(days == 0 || kinds == expected) << days;
    expected = Value::List(kinds.AsList().begin() + 1, kinds.AsList().end());
    server.PassTime(day);
  }
  EXPECT_EQ(sponsored.size(), 1u) << "a sponsor's turn lasts a week";
}

TEST_F(EventsTest, SponsorsOnlyRequireAvailableCarTypes) {
  const auto asksForSuperCars = [&] {
    bool asks = false;
    for (int days = 0; days < 7; ++days) {
      asks |= WriteJson(device.Call("challengeGetAllData")).find(R"("carTypes":["Super"])") != std::string::npos;
      server.PassTime(day);
    }
    return asks;
  };
  EXPECT_FALSE(asksForSuperCars());
  device.Give("c_Level", 16);  // 17, including the first level
  EXPECT_TRUE(asksForSuperCars());
}

TEST_F(EventsTest, TakedownsCountForTheCommunityEvent) {
  PassToNext(14 * day, 8 * day);
  const auto shared = [&] { return device.Call("eventGetCommunity")["communityTotal"]["1"]; };
  const auto latest = [&] { return shared()["results"][0]["contribution"]; };
  latest();
  Race("Race", Value::Map{{"takedowns", 987}});
  EXPECT_EQ(latest().AsLong(), 987);
  const Value next = shared();
  EXPECT_NE(next["results"][0]["contribution"].AsLong(), 987) << "each contribution is listed once";
  int64_t listed = 0;
  for (auto& one : next["results"].AsList()) listed += one["contribution"].AsLong();
  EXPECT_EQ(next["currentTotal"].AsLong() - next["startTotal"].AsLong(), listed) << "the total grows by the listed contributions";
}

TEST_F(EventsTest, LateResultsAreAcceptedForAShortTime) {
  // late: seconds after the time at which the game has to end the race
  for (auto [late, counts] : {std::pair{-60, true}, {10, true}, {3600, false}}) {
    PassToNext(day, -60);
    const Value race = device.Call(
        "raceStart", Value::Map{{"raceType", "Daily_Takedown_Race01"}, {"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}});
    PassTo(race["raceEnds"].AsLong() + late);
    const Value end = Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", 0}, {"score", 100}};
    EXPECT_EQ(device.Call("raceEnd", end)["gracePeriodSubmission"].AsLong(), counts) << late;
    EXPECT_EQ(device.error, counts ? ErrorCode::SUCCESS : ErrorCode::RACE_PAST_GRACE_PERIOD) << late;
  }
}

}  // namespace
