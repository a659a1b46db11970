#include <gmock/gmock.h>
#include "server/Database.h"
#include "server/Tables.h"
#include "server/Transaction.h"
#include "server/calls/Garage.h"
#include "tests/server/Device.h"

namespace {

struct EventsTest : ServerTest {
  static constexpr int64_t day = 86400;
  std::string car;
  EventsTest() {
    device.Begin();
    car = device.AddCar("civic");
  }

  std::string lastRace;  // its id on the server
  // Drives a race, and returns the server's answer to the result. with: id of the car, if it isn't the civic
  Value Race(const std::string& type, Value result, const std::string& with = "") {
    lastRace =
        device
            .Call("raceStart",
                Value::Map{{"raceType", type}, {"carID", with.empty() ? car : with}, {"raceLevel", "L"}, {"gridSize", 1}})["raceID"]
            .AsText();
    result.Set("raceID", lastRace);
    if (!result.Has("won")) result.Set("won", 1);
    result.Set("carDamage", 0);
    return device.Call("raceEnd", result);
  }
  static std::vector<std::string> WaitingCases(const Value& answer) {
    std::vector<std::string> cases;
    for (auto& [id, waiting] : answer["pendingCases"].AsMap()) cases.push_back(waiting["caseID"].AsText());
    return cases;
  }
  // Days, sponsors' weeks and all kinds of events begin at multiples of their length since 1970.
  // So the next day begins at (Now() / day + 1) * day.
  int64_t Now() { return device.Call("sessionLatencyTest")["time"].AsLong(); }
  void PassTo(int64_t time) { server.PassTime(time - Now()); }
};

TEST_F(EventsTest, TheBestPlayersOfADayWinACase) {
  PassTo((Now() / day + 1) * day + 3600);
  const Value before = device.Call("challengeGetAllData")["challenges"]["Daily_Distance"]["currentRound"];
  EXPECT_EQ(before["leaders"].Count(), 4u);
  EXPECT_FALSE(before.Has("myBest"));
  const Value run = Value::Map{{"score", 40000}, {"raceCash", 4000}, {"raceMeta", Value::Map{{"checkpointCount", 9}}}};
  const int64_t cash = device.Has("c_Cash");
  const Value first = Race("Daily_Distance_Race01", run);
  EXPECT_EQ(first["items"]["c_Cash"].AsLong(), cash + 4000);
  EXPECT_EQ(first["challenge"]["myBest"]["position"].AsLong(), 1);
  EXPECT_EQ(first["challenge"]["myBest"]["scoreDetails"]["checkpointCount"].AsLong(), 9);
  const Value seen = device.Call("challengeGetAllData")["challenges"]["Daily_Distance"]["currentRound"];
  EXPECT_EQ(seen["myBest"]["position"].AsLong(), 1);
  const Value worse = Race("Daily_Distance_Race01", Value::Map{{"score", 10}, {"raceCash", 4000}})["challenge"];
  EXPECT_EQ(worse["myBest"]["scoreDetails"]["score"].AsLong(), 40000);
  EXPECT_EQ(worse["cashCap"]["earned"], worse["cashCap"]["max"]);
  Race("Daily_Distance_Race01", run);  // the cap is reached, so there is no more cash today
  EXPECT_EQ(device.Has("c_Cash"), cash + 8000);

  const int64_t changed = device.Call("sessionUpdateTimes")["prizes"].AsLong();
  PassTo((Now() / day + 1) * day + 1);  // the round isn't closed yet, since other results may still arrive
  EXPECT_EQ(device.Call("profileGetPrizes")["prizes"].Count(), 0u);
  server.PassTime(3600);
  EXPECT_GT(device.Call("sessionUpdateTimes")["prizes"].AsLong(), changed);
  const Value prizes = device.Call("profileGetPrizes")["prizes"];
  ASSERT_EQ(prizes.Count(), 1u);
  EXPECT_EQ(prizes[0]["details"]["position"].AsLong(), 1);
  for (int later : {0, 9, 60}) {  // the prize is kept until the player returns
    server.PassTime(later * day);
    const Value past = device.Call("challengeGetAllData")["challenges"]["Daily_Distance"]["pastRoundWithPrize"];
    EXPECT_EQ(past["prizeID"], prizes[0]["id"]);
    EXPECT_EQ(past["myBest"]["position"].AsLong(), 1) << later << " days later";
  }
  Value fetch = Value::Map{
      {"caseID", "Challenge_Prize01"}, {"caseType", "ChallengeReward"}, {"caseCategory", "instant"}, {"prizeID", prizes[0]["id"]}};
  EXPECT_EQ(device.Call("caseSetPending", fetch)["pendingCases"].Count(), 1u);
  device.Call("caseSetPending", fetch);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
}

TEST_F(EventsTest, PrizesAreAnnouncedAtTheNextLogin) {
  PassTo((Now() / day + 1) * day + 3600);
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
  PassTo((Now() / turn + 1) * turn - day + 3600);
  std::string sponsored;
  const Value today = device.Call("challengeGetAllData");
  for (auto& [id, challenge] : today["challenges"].AsMap()) sponsored = id;  // the last one is a sponsor's
  Race(sponsored + "_Race01", Value::Map{{"score", 15000}});
  PassTo((Now() / day + 1) * day + 60);  // midnight passed while the player was choosing a car
  const Value late = Race(sponsored + "_Race01", Value::Map{{"score", 16000}})["challenge"]["myBest"];
  EXPECT_EQ(late["scoreDetails"]["score"].AsLong(), 16000);
  server.PassTime(3600);
  Race(sponsored + "_Race01", Value::Map{{"score", 17000}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a run that no longer counts must not start";
  const Value left = device.Call("challengeGetAllData")["challenges"][sponsored];
  EXPECT_FALSE(left.Has("currentRound"));
  EXPECT_EQ(left["pastRoundWithPrize"]["prizeID"].AsLong(), 1);
}

// On the road there, players don't get as far, and neither do the game's own drivers.
TEST_F(EventsTest, LowerScoresLeadInSiberia) {
  constexpr int64_t turn = 7 * day, sponsors = 8;
  std::map<std::string, int64_t> places;
  for (int64_t week = 0; week < sponsors; ++week) {
    PassTo((Now() / turn + 1) * turn + 3600);
    for (const std::string id : {"Daily_Distance", "Daily_Distance_Siberia"})
      if (device.Call("challengeGetAllData")["challenges"][id].Has("currentRound"))
        places[id] = Race(id + "_Race01", Value::Map{{"score", 19'000}})["challenge"]["myBest"]["position"].AsLong();
  }
  EXPECT_EQ(places["Daily_Distance_Siberia"], 1);
  EXPECT_GT(places["Daily_Distance"], 1);
}

TEST_F(EventsTest, PlayersAndTheGamesDriversAreRankedTogether) {
  PassTo((Now() / day + 1) * day + 3600);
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
  PassTo((Now() / day + 1) * day + 3600);
  device.from = "203.0.113.5";
  struct Drive {
    const char *race, *versus;
    Value result;
    int64_t tooShort, enough;  // s
  };
  for (const Drive& drive : {
           Drive{"Daily_Distance_Race01", "", Value::Map{{"score", 42'000}}, 200, 350},
           Drive{"Daily_Takedown_Race01", "", Value::Map{{"score", 20'000}}, 20, 60},
           Drive{"Versus_Race", "Versus_4p", Value::Map{{"finishPosn", 1}}, 5, 28},
       })
    for (const bool isEnough : {false, true}) {
      Value start = Value::Map{{"raceType", drive.race}, {"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}};
      if (*drive.versus) {
        start.Set("versusID", drive.versus);
        start.Set("raceID", device.Call("raceGetOpponents", start)["raceID"]);
      }
      Value end = drive.result;
      end.Set("raceID", device.Call("raceStart", start)["raceID"]);
      for (auto key : {"won", "carDamage"}) end.Set(key, *key == 'w');
      server.PassTime(isEnough ? drive.enough : drive.tooShort);
      const Value answer = device.Call("raceEnd", end);
      EXPECT_EQ(device.error, isEnough ? ErrorCode::SUCCESS : ErrorCode::UNKNOWN_ERROR) << drive.race;
      EXPECT_EQ(answer.Has("challenge") || answer.Has("versus"), isEnough) << drive.race;
    }
}

// Players on the same server race against each other's recordings, which carry the driver's current name.
TEST_F(EventsTest, PlayersRaceAgainstEachOthersRecordings) {
  PassTo((Now() / day + 1) * day + 3600);
  const auto race = [&](Device& by, const std::string& type, const Value& result) {
    const std::string with = by.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    Value start = Value::Map{{"raceType", type}, {"versusID", "Versus_4p"}, {"carID", with}, {"raceLevel", "Level"}};
    if (type.starts_with("Versus")) start.Set("raceID", by.Call("raceGetOpponents", start)["raceID"]);
    Value end = result;
    end.Set("raceID", by.Call("raceStart", start)["raceID"]);
    for (auto key : {"won", "finishPosn"}) end.Set(key, 1);
    by.Call("raceEnd", end);
    by.Call("raceSaveGhost", Value::Map{{"raceID", end["raceID"]}, {"ghostData", "UmVjb3JkaW5n"}});
    EXPECT_EQ(by.error, ErrorCode::SUCCESS);
  };
  Device tablet(server, "tablet");
  const Value me = tablet.Begin()["userID"];
  tablet.AddCar("integra");
  race(tablet, "Versus_Race", Value::Map{{"finishTime", 61'000}});
  race(tablet, "Daily_Distance_Race01", Value::Map{{"score", 50'000}});
  const Value name = tablet.Call("profileSetName", Value::Map{{"firstID", 2}, {"lastID", 3}})["displayName"];
  tablet.Call("profileSetAvatar", Value::Map{{"avatar", 5}});
  for (int i = 0; i < 3; ++i) race(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});  // gives 300 points

  const Value search = Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}};
  const Value met = device.Call("raceGetOpponents", search);
  const Value best = device.Call("raceGetChallengeGhosts", Value::Map{{"challengeID", "Daily_Distance"}, {"tierName", ""}});
  ASSERT_TRUE(met["opponentOptions"].Count() == 1 && best["ghostData"].Count() == 1);
  EXPECT_EQ(best["ghostData"][0]["userDisplayName"], name);
  const auto get = [](const Value& address) {
    const std::string& url = address.AsText();
    const std::string host = url.substr(0, url.find("/recordings"));
    return httplib::Client(host).Get(url.substr(host.size()));
  };
  for (auto& [run, address] : {std::pair(met["opponentOptions"][0], "url"), {best["ghostData"][0], "ghostURL"}}) {
    EXPECT_EQ(run["userID"], me);
    const auto answer = get(run[address]);
    ASSERT_TRUE(answer && answer->status == 200) << run[address].AsText();
    const Value header = engine::ReadJson(answer->body.substr(0, answer->body.find("\n\n")));
    EXPECT_EQ(header["userName"], name) << answer->body;
    EXPECT_EQ(header["userID"], me) << answer->body;
    EXPECT_EQ(header["avatarID"].AsLong(), 5) << answer->body;
    EXPECT_EQ(header["carName"].AsText(), "integra");
    EXPECT_TRUE(answer->body.ends_with("\n\nUmVjb3JkaW5n"));
  }
  server.PassTime(day);
  tablet.Call("sessionWhoAmI");
  EXPECT_EQ(get(best["ghostData"][0]["ghostURL"])->status, 404) << "recordings of a past day are deleted";
  EXPECT_EQ(get(met["opponentOptions"][0]["url"])->status, 200);
  server::Database(engine::Files::DataFolder() + "/server.db", false)
      .Execute(
          "WITH others(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM others WHERE n < 20000) "
          "INSERT INTO recordings SELECT 'run ' || n, ?, '' FROM others",
          me.AsLong());
  race(device, "Versus_Other", Value::Map{{"finishTime", 70'000}});
  EXPECT_EQ(get(met["opponentOptions"][0]["url"])->status, 404) << "the oldest of very many makes room";
  tablet.Call("profileDelete");
  EXPECT_TRUE(device.Call("raceGetOpponents", search).Has("airace"));
}

// A best run that the server doesn't request is kept by the game, and drives along as the player's own ghost.
TEST_F(EventsTest, ABestRunIsOnlyRequestedIfOthersNeedIt) {
  PassTo((Now() / day + 1) * day + 3600);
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
  PassTo((Now() / day + 1) * day + 3600);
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
  PassTo((Now() / day + 1) * day + 3600);
  const auto offer = [this](int64_t score, const std::string& with = "") {
    Race("Daily_Takedown_Race01", Value::Map{{"score", score}}, with);
    return device.Call("challengeGetAllData")["challenges"]["Daily_Takedown"]["currentRound"]["offer"];
  };
  EXPECT_TRUE(offer(0).IsNone());
  const std::string finished = device.AddCar("focus");
  device.UpgradeFully(finished, "focus");
  EXPECT_TRUE(offer(3'000, finished).IsNone()) << "no card is of use any more";
  EXPECT_GT(offer(5'000)["details"]["positionRequired"].AsLong(), 10) << "the better, the more cards";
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
  EXPECT_TRUE(offer(50'000).IsNone()) << "nor does it come again with the next run";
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
  PassTo((Now() / turn + 1) * turn + 3600);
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
  EXPECT_EQ(sponsored.size(), 1u) << "whose turn it is for the whole week";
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
  PassTo((Now() / (14 * day) + 1) * 14 * day + 8 * day);
  const auto shared = [&] { return device.Call("eventGetCommunity")["communityTotal"]["1"]; };
  const auto latest = [&] { return shared()["results"][0]["contribution"]; };
  latest();
  Race("Race", Value::Map{{"takedowns", 987}});
  EXPECT_EQ(latest().AsLong(), 987);
  const Value next = shared();
  EXPECT_NE(next["results"][0]["contribution"].AsLong(), 987) << "told once";
  int64_t told = 0;
  for (auto& one : next["results"].AsList()) told += one["contribution"].AsLong();
  EXPECT_EQ(next["currentTotal"].AsLong() - next["startTotal"].AsLong(), told) << "the total grows with each that is told";
}

TEST_F(EventsTest, LateResultsAreAcceptedForAShortTime) {
  // late: seconds after the time at which the game has to end the race
  for (auto [late, counts] : {std::pair{-60, true}, {10, true}, {3600, false}}) {
    PassTo((Now() / day + 1) * day - 60);
    const Value race = device.Call(
        "raceStart", Value::Map{{"raceType", "Daily_Takedown_Race01"}, {"carID", car}, {"raceLevel", "L"}, {"gridSize", 1}});
    PassTo(race["raceEnds"].AsLong() + late);
    const Value end = Value::Map{{"raceID", race["raceID"]}, {"won", 1}, {"carDamage", 0}, {"score", 100}};
    EXPECT_EQ(device.Call("raceEnd", end)["gracePeriodSubmission"].AsLong(), counts) << late;
    EXPECT_EQ(device.error, counts ? ErrorCode::SUCCESS : ErrorCode::RACE_PAST_GRACE_PERIOD) << late;
  }
}

TEST_F(EventsTest, ASeriesLendsACarThatItsWinnerKeeps) {
  PassTo((Now() / (14 * day) + 1) * 14 * day + 60);
  const auto series = [&] { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; };
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  EXPECT_EQ(series()["carID"].AsText(), lent);
  EXPECT_TRUE(device.Call("carGetAllDetails")["cars"][lent].Has("loanExpires"));
  Race("HeroEscort_Round_01_Race02", Value::Map{}, lent);  // not the next race
  Race("HeroEscort_Round_01_Race01", Value::Map{{"won", 0}}, lent);
  const auto done = [&] { return series()["progress"]["HeroEscort_Round_01"]["userProgress"].AsLong(); };
  EXPECT_EQ(done(), 0);
  device.Call(
      "raceSkip", Value::Map{{"raceType", "HeroEscort_Round_01_Race01"}, {"raceLevel", "L"}, {"items", Value::Map{{"c_Gold", 0}}}});
  EXPECT_EQ(done(), 1) << "a skipped one is done";
  const Value acknowledge = Value::Map{{"seriesInstanceID", series()["instanceID"]}};
  device.Call("raceSpecialEventAcknowledge", acknowledge);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);

  for (int round = 1; round <= 5; ++round) {
    for (int race = 1; race <= 30; ++race) {
      char id[40];
      std::snprintf(id, sizeof id, "HeroEscort_Round_%02d_Race%02d", round, race);
      if (Race(id, Value::Map{}, lent)["specialEvents"]["HeroEscort"].Has("complete")) break;
    }
    if (round != 1) continue;
    EXPECT_EQ(series()["pendingPrize"].AsText(), "SeriesChapterEscort_Round01");
    const Value prize =
        Value::Map{{"caseID", "SeriesChapterEscort_Round01"}, {"caseType", "SeriesChapter"}, {"caseCategory", "instant"}};
    device.Call("caseSetPending", prize);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    device.Call("caseSetPending", prize);
    EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  }
  const auto isOnSale = [](const Value& answer) {
    return std::ranges::any_of(
        answer["offersAvailable"].AsList(), [](auto& offer) { return offer["offerName"].AsText() == "heroEscort"; });
  };
  for (int days = 0; days < 28 && !isOnSale(device.Call("sessionWhoAmI")); ++days) server.PassTime(day);
  const Value end = device.Call("raceSpecialEventAcknowledge", acknowledge);  // the player only returns after the series has ended
  EXPECT_EQ(end["won"].AsLong(), 1);
  EXPECT_TRUE(end.Has("offersAvailable"));
  EXPECT_FALSE(isOnSale(end));
  EXPECT_FALSE(device.Call("carGetAllDetails")["cars"][lent].Has("loanExpires"));
  EXPECT_TRUE(series().IsNone());
  server.PassTime(14 * day);
  EXPECT_TRUE(series().IsNone()) << "its car can't be won twice";
  server.PassTime(7 * day);
  EXPECT_EQ(device.Call("eventGetCommunity")["communityTotal"].Count(), 0u)
      << "the community event would lead to a series that the player has already won";
}

TEST_F(EventsTest, LosersOfASeriesReturnTheCarAndGetAConsolationCase) {
  PassTo((Now() / (14 * day) + 1) * 14 * day + 60);
  const Value lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}});
  device.Call("carSell", Value::Map{{"carID", lent["carID"]}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR) << "it isn't the player's, and the series couldn't end without it";
  server.PassTime(8 * day);
  const Value over = device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"];
  EXPECT_TRUE(over.Has("expired"));
  const Value end = device.Call("raceSpecialEventAcknowledge", Value::Map{{"seriesInstanceID", over["instanceID"]}});
  EXPECT_EQ(end["won"].AsLong(), 0);
  EXPECT_EQ(end["pendingCases"]["p1"]["caseID"].AsText(), "Fail_HeroEscort_Percent00");
  Device late(server, "tablet");
  late.Begin();
  late.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}});
  EXPECT_EQ(late.error, ErrorCode::HERO_EVENT_ENDED);
  EXPECT_FALSE(device.Call("carGetAllDetails")["cars"].Has(lent["carID"].AsText()));
}

TEST_F(EventsTest, TheConsolationIsBetterForEachFifthOfTheSeries) {
  PassTo((Now() / (14 * day) + 1) * 14 * day + 60);
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  std::vector<std::string> races;
  for (auto& round : server::Table::Of("series/Series").Find("HeroEscort").List("rounds"))
    for (auto& race : server::Table::Of("series/SeriesRounds").Find(round).List("races")) races.push_back(race);
  races.resize((races.size() + 4) / 5);
  for (auto& race : races) Race(race, Value::Map{}, lent);
  server.PassTime(8 * day);
  const Value over = device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"];
  const Value end = device.Call("raceSpecialEventAcknowledge", Value::Map{{"seriesInstanceID", over["instanceID"]}});
  EXPECT_THAT(WaitingCases(end), testing::Contains("Fail_HeroEscort_Percent20"));
  server.PassTime(7 * day);
  const Value next = device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"];
  EXPECT_EQ(next["progress"]["HeroEscort_Round_01"]["userProgress"].AsLong(), 0) << "the next one begins anew";
}

TEST_F(EventsTest, PrizesAreKeptWhenASeriesEnds) {
  PassTo((Now() / (14 * day) + 1) * 14 * day + 60);
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  Value series;
  for (int race = 1; series["pendingPrize"].AsText().empty(); ++race) {
    ASSERT_LE(race, 30);
    char id[40];
    std::snprintf(id, sizeof id, "HeroEscort_Round_01_Race%02d", race);
    series = Race(id, Value::Map{}, lent)["specialEvents"]["HeroEscort"];
  }
  PassTo(series["endDate"].AsLong() + 300);
  const Value late = Race("HeroEscort_Round_02_Race01", Value::Map{}, lent);
  EXPECT_EQ(late["specialEvents"]["HeroEscort"]["progress"]["HeroEscort_Round_02"]["userProgress"].AsLong(), 1);
  server.PassTime(600);
  Race("HeroEscort_Round_02_Race02", Value::Map{}, lent);
  EXPECT_EQ(device.error, ErrorCode::HERO_EVENT_ENDED);
  const Value end = device.Call("raceSpecialEventAcknowledge", Value::Map{{"seriesInstanceID", series["instanceID"]}});
  EXPECT_THAT(WaitingCases(end), testing::UnorderedElementsAre("Fail_HeroEscort_Percent00", "SeriesChapterEscort_Round01"));
}

// The hero offer sells the car while the series lends it.
TEST_F(EventsTest, ABoughtCarIsKeptHoweverTheSeriesEnds) {
  PassTo((Now() / (28 * day) + 1) * 28 * day + 60);
  const auto series = [&] { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; };
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  const std::string bought = device.AddCar("escort");
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(series()["carID"].AsText(), lent) << "its races go on";
  device.AddCar("escort");
  EXPECT_EQ(device.error, ErrorCode::CAR_ALREADY_OWNED);
  server.PassTime(8 * day);
  EXPECT_EQ(
      device.Call("raceSpecialEventAcknowledge", Value::Map{{"seriesInstanceID", series()["instanceID"]}})["won"].AsLong(), 0);
  const Value cars = device.Call("carGetAllDetails")["cars"];
  EXPECT_TRUE(cars.Has(bought));
  EXPECT_FALSE(cars.Has(lent));
}

// However the player got the car, only one remains, at the higher upgrade level.
TEST(Series, AWonAndBoughtCarBecomesOneCar) {
  server::State state;
  server::Transaction transaction(state);
  for (const int lent : {0, 2000, 9000}) {
    server::Call call{.transaction = transaction};
    call.account = engine::Value::Map{};
    for (auto [id, upgrade] : {std::pair{"lent", lent}, {"bought", 2000}})
      call.Section("cars").Set(id, engine::Value::Map{{"name", "escort"}, {"upgrade", upgrade}});
    call.Section("cars").EditMap()["lent"].Set("loanExpires", 1);
    server::KeepLentCar(call, "lent");
    ASSERT_EQ(call.account["cars"].Count(), 1u);
    EXPECT_EQ(call.account["cars"]["bought"]["upgrade"].AsLong(), std::max(lent, 2000));
  }
}

struct ChainEventsTest : EventsTest {
  // Each of the four hosts has four days in turn; the first one begins.
  ChainEventsTest() { PassTo((Now() / (32 * day) + 1) * 32 * day + 60); }
  Value Chapter(const std::string& id) {
    const Value all = device.Call("eventGetAllData");
    for (auto& [place, event] : all["chainEvents"].AsMap())
      if (event["stringID"].AsText() == id) return event;
    return nullptr;
  }
  Value Event() { return Chapter("VorlanEasy"); }
};

TEST_F(ChainEventsTest, NobodyGetsAnEmptyCase) {
  const Value named = Value::Map{{"chainEventInstanceID", Event()["instanceID"]}, {"chainEventID", "VorlanEasy"}};
  device.Call("raceChainJoin", named);
  for (int race = 1; race <= 5; ++race)
    Race("VorlanEasy_Race0" + std::to_string(race), Value::Map{{"distance", 0}}, "OVERRIDE CAR");
  EXPECT_FALSE(device.Call("raceChainAcknowledge", named).Has("pendingCases"));
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceChainJoin", named);
  server.PassTime(3 * day);
  EXPECT_TRUE(Event().IsNone()) << "it is over, and nothing waits";
}

TEST_F(ChainEventsTest, PrizesAreKeptWhenTheNextHostBegins) {
  const Value named = Value::Map{{"chainEventInstanceID", Event()["instanceID"]}, {"chainEventID", "VorlanEasy"}};
  device.Call("raceChainJoin", named);
  Race("VorlanEasy_Race01", Value::Map{{"distance", 6400}, {"raceCash", 100}}, "OVERRIDE CAR");
  server.PassTime(5 * day);
  EXPECT_TRUE(Chapter("DreskEasy").IsMap());
  EXPECT_EQ(Event()["state"].AsText(), "expired");
  EXPECT_EQ(WaitingCases(device.Call("raceChainAcknowledge", named)).size(), 1u);
}

TEST_F(ChainEventsTest, AreInTheNewsWheneverTheyRun) {
  const auto latest = [this] { return device.Call("newsGet")["results"][0]; };
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_EQ(latest()["dateUTC"], Event()["dateStart"]);
  device.Call("newsRead", Value::Map{{"newsID", latest()["id"]}});
  EXPECT_TRUE(latest()["viewed"].AsLong());
  server.PassTime(3 * day);
  EXPECT_FALSE(latest().Has("event"));
  server.PassTime(13 * day);
  EXPECT_EQ(latest()["event"].AsText(), "VorlanEasy");
  EXPECT_FALSE(latest()["viewed"].AsLong());
}

TEST_F(ChainEventsTest, AnAdvertMultipliesTheCashOfARaceOnce) {
  device.Call("raceChainJoin", Value::Map{{"chainEventInstanceID", Event()["instanceID"]}, {"chainEventID", "VorlanEasy"}});
  Race("VorlanEasy_Race01", Value::Map{{"distance", 6400}, {"raceCash", 100}}, "OVERRIDE CAR");
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::RACE_NOT_ACTIVE}) {
    device.Call("raceReward", Value::Map{{"raceID", lastRace}});
    EXPECT_EQ(device.error, error);
    EXPECT_EQ(Event()["cash"].AsLong(), 300);
  }
}

// Recordings, the player's own and others', can only be replayed on the road where they were driven.
TEST_F(ChainEventsTest, EventRacesHaveTheSameRoadForAll) {
  Device other(server, "tablet");
  other.Begin();
  for (const char* race : {"VorlanEasy_Race01", "Daily_Distance_Race01"}) {
    std::set<int64_t> roads;
    for (Device* by : {&device, &other, &device})
      roads.insert(
          by->Call("raceStart", Value::Map{{"raceType", race}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "L"}})["seed"].AsLong());
    EXPECT_EQ(roads.size(), 1u) << race;
  }
}

TEST_F(ChainEventsTest, EventsEndInTimeAfterTheClockIsCorrected) {
  constexpr int64_t ahead = 3653 * day;
  const auto series = [this] { return device.Call("raceGetSpecialEvents")["specialEvents"]["HeroEscort"]; };
  server.PassTime(ahead);
  PassTo((Now() / (224 * day) + 1) * 224 * day + 60);  // a series and a chain event begin
  const int64_t now = Now();
  const std::string lent = device.Call("carAddSpecialEvent", Value::Map{{"seriesStringID", "HeroEscort"}})["carID"].AsText();
  device.Call("raceChainJoin", Value::Map{{"chainEventInstanceID", Event()["instanceID"]}, {"chainEventID", "VorlanEasy"}});
  ASSERT_EQ(device.error, ErrorCode::SUCCESS);
  server.PassTime(-ahead);
  const Value chain = Event(), run = series();
  EXPECT_LE(chain["dateStart"].AsLong(), now - ahead + 60);
  EXPECT_LE(chain["dateEnd"].AsLong(), now - ahead + 3 * day + 60);
  EXPECT_LE(run["startDate"].AsLong(), now - ahead + 60);
  EXPECT_LE(run["endDate"].AsLong(), now - ahead + 7 * day + 60);
  EXPECT_EQ(device.Call("carGetAllDetails")["cars"][lent]["loanExpires"], run["endDate"]);
  server.PassTime(7 * day + 60);
  EXPECT_EQ(Event()["entered"].AsLong(), 0);
  EXPECT_TRUE(series().Has("expired"));
}

TEST_F(ChainEventsTest, RacesOfAChainEventFillACase) {
  EXPECT_EQ(Chapter("VorlanMedium")["state"].AsText(), "locked");
  EXPECT_EQ(Chapter("VorlanMedium")["requirements"]["masteredChainEvent"].AsText(), "VorlanEasy") << "the player reads why";
  device.Call("raceChainJoin",
      Value::Map{{"chainEventInstanceID", Chapter("VorlanMedium")["instanceID"]}, {"chainEventID", "VorlanMedium"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  const Value named = Value::Map{{"chainEventInstanceID", Event()["instanceID"]}, {"chainEventID", "VorlanEasy"}};
  device.Call("raceChainAcknowledge", named);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("raceChainJoin", named);
  device.Call("raceChainJoin", named);
  EXPECT_EQ(device.error, ErrorCode::CHAIN_EVENT_ALREADY_JOINED);
  for (int race = 1; race <= 5; ++race) {
    Race("VorlanEasy_Race0" + std::to_string(race), Value::Map{{"distance", 6400}, {"raceCash", 100}, {"bonusCash", 20}},
        "OVERRIDE CAR");
  }
  EXPECT_EQ(Event()["overallScoreCurrent"].AsLong(), 32000);
  EXPECT_EQ(Event()["state"].AsText(), "completed");
  const Value claimed = device.Call("raceChainAcknowledge", named);
  const std::string wonCase = claimed["newCase"].AsText();
  EXPECT_EQ(claimed["pendingCases"][wonCase]["contents"]["items"]["c_Cash"].AsLong(), 600);
  EXPECT_EQ(device.Call("caseOpenPending", Value::Map{{"pendingCaseID", wonCase}})["items"]["c_Cash"].AsLong(), 600);
  const Value again = Event();  // the event can be repeated for higher prizes
  EXPECT_EQ(again["entered"].AsLong(), 0);
  EXPECT_EQ(again["overallScoreCurrent"].AsLong(), 0);
  EXPECT_EQ(again["progress"]["VorlanEasy_Race01"], Value(Value::Map{{"previous", 6400}, {"current", -1}, {"best", 6400}}))
      << "what there is to beat";
  device.Call("raceChainJoin", named);
  for (int race = 1; race <= 5; ++race)
    Race("VorlanEasy_Race0" + std::to_string(race), Value::Map{{"distance", 16000}}, "OVERRIDE CAR");
  Race("VorlanEasy_Race01", Value::Map{{"distance", 500}}, "OVERRIDE CAR");
  EXPECT_EQ(Event()["overallScoreBest"].AsLong(), 80000) << "a worse run takes nothing away";
  const Value last = device.Call("raceChainAcknowledge", named);
  int64_t cards = 0;
  const Value items = last["pendingCases"][last["newCase"].AsText()]["contents"]["items"];
  EXPECT_EQ(items["c_Cash"].AsLong(), 0) << "the first case had it";
  EXPECT_TRUE(items.Has("u_civic")) << "the player's own car comes first";
  for (auto& [item, amount] : items.AsMap())
    if (item.starts_with("u_")) cards += amount.AsLong();
  EXPECT_EQ(cards, 40);  // of the third tier; the cards of the first two were given before
  EXPECT_EQ(Event()["state"].AsText(), "mastered");
  const Value next = Chapter("VorlanMedium");
  EXPECT_EQ(next["state"].AsText(), "open");
  const int64_t gold = device.Has("c_Gold");
  device.Call("raceChainJoin", Value::Map{{"chainEventInstanceID", next["instanceID"]}, {"chainEventID", "VorlanMedium"}});
  EXPECT_EQ(device.Has("c_Gold"), gold - next["entryCost"].AsLong());
}

TEST_F(ChainEventsTest, ReachingAllPrizesAtOnceGivesAllCards) {
  int64_t cars = 0, carsOfOnePrize = 0;
  for (const char* chapter : {"VorlanEasy", "VorlanMedium"}) {  // the second chapter has 40 cards for three cars
    SCOPED_TRACE(chapter);
    const Value event = Chapter(chapter),
                named = Value::Map{{"chainEventInstanceID", event["instanceID"]}, {"chainEventID", chapter}};
    device.Call("raceChainJoin", named);
    for (auto& [race, progress] : event["progress"].AsMap()) Race(race, Value::Map{{"distance", 20000}}, "OVERRIDE CAR");
    const Value won = device.Call("raceChainAcknowledge", named);
    int64_t cards = 0, promised = 0;
    for (auto& [item, amount] : won["pendingCases"][won["newCase"].AsText()]["contents"]["items"].AsMap())
      if (item.starts_with("u_")) {
        cards += amount.AsLong();
        ++cars;
      }
    for (auto& prize : event["prizes"].AsList()) promised += prize["total"].AsLong();
    EXPECT_EQ(cards, promised);
    for (auto& [rarity, last] : event["prizes"][2]["cards"].AsMap()) carsOfOnePrize += last["unique"].AsLong();
  }
  EXPECT_GT(cars, carsOfOnePrize);  // each prize tier draws its own cars
}

}  // namespace
