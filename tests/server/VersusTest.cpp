#include <set>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/Database.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Versus races: points, leagues, and opponents from recordings.
struct VersusTest : PlayerTest {
  const std::string car = device.AddCar("civic");
  Value found;    // answer to the last search for opponents
  Value started;  // answer to the last start of a race

  void Search(const std::string& with, const char* versus = "Versus_4p") {
    found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", versus}, {"carID", with}});
  }
  // Drives a race against the opponents that the server finds, and returns its answer to the result.
  Value Race(Value result, const char* versus = "Versus_4p") {
    Search(car, versus);
    started = device.Call("raceStart",
        Value::Map{
            {"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}, {"pointsIndex", 1}});
    result.Set("raceID", found["raceID"]);
    result.Set("won", result["finishPosn"].AsLong() == 1 ? 1 : 0);
    return device.Call("raceEnd", result);
  }
  // Finishes a race in this position, and returns the player's new standing.
  Value Finish(int position, const char* versus = "Versus_4p") {
    return Race(Value::Map{{"finishPosn", position}, {"carDamage", 0}}, versus)["versus"];
  }
};

TEST_F(VersusTest, EachRaceCountsOnce) {
  EXPECT_EQ(Finish(1)["change"].AsLong(), 100);
  EXPECT_TRUE(found.Has("airace")) << "there are no recordings yet, so the game uses its own drivers";
  EXPECT_EQ(started["raceID"], found["raceID"]);
  const auto end = [this] {
    return device.Call("raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}});
  };
  EXPECT_FALSE(end().Has("versus")) << "the race is over already";
  Search(car);
  EXPECT_FALSE(end().Has("versus")) << "the race has never started";
}

TEST_F(VersusTest, PointsLeadToHigherLeagues) {
  Value standing;
  for (int i = 0; i < 8; ++i) standing = Finish(1);
  EXPECT_EQ(standing["score"].AsLong(), 800);
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League02");
  const Value board = device.Call("statsVersusLeaderboard",
      Value::Map{{"versusID", "Versus_4p"}, {"leagueID", standing["league"]}, {"page", 1}, {"perPage", 1}});
  EXPECT_EQ(standing["rank"], board["userStats"]["position"]);
  device.Call("profileVersusFlag", Value::Map{{"versusID", "Versus_4p"}, {"league", standing["league"]}});
  EXPECT_EQ(device.Call("sessionWhoAmI")["versus"]["Versus_4p"]["highestFlag"], standing["league"])
      << "the bonus of a league is shown once";
}

TEST_F(VersusTest, TheOfferOfANewLeagueReplacesThePreviousOne) {
  Value offers;
  const auto isOffered = [&](const char* name) {
    return std::ranges::any_of(
        offers.AsList(), [=](const Value& offer) { return offer["offerName"].AsText() == name && offer["offerEnd"].AsLong() > 0; });
  };
  const auto winEightTimes = [&] {
    for (int i = 0; i < 8; ++i) offers = Race(Value::Map{{"finishPosn", 1}})["offersAvailable"];
  };
  winEightTimes();
  EXPECT_TRUE(isOffered("versusPromotion01"));
  winEightTimes();
  EXPECT_TRUE(isOffered("versusPromotion02"));
  EXPECT_FALSE(isOffered("versusPromotion01"));
}

TEST_F(VersusTest, PrizesOfSeveralLeaguesAreClaimedOneAfterTheOther) {
  Value standing;
  for (int i = 0; i < 16; ++i) standing = Finish(1);
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League03");
  EXPECT_EQ(standing["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  const Value prize = Value::Map{
      {"caseID", "Versus_League02"}, {"caseType", "VersusLeague"}, {"caseCategory", "instant"}, {"caseLeague", "Versus_4p"}};
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::UNKNOWN_ERROR}) {
    device.Call("caseSetPending", prize);
    EXPECT_EQ(device.error, error) << "each prize is given once";
  }
  EXPECT_EQ(Finish(1)["pendingPrizeLeague"].AsText(), "Versus_4p_League03");
}

TEST_F(VersusTest, BetterPositionsGiveMorePoints) {
  std::vector<int64_t> points;
  for (const int position : {4, 3, 2, 1}) points.push_back(Finish(position)["change"].AsLong());
  EXPECT_EQ(std::ranges::adjacent_find(points, std::greater_equal()), points.end());
  EXPECT_EQ(Finish(-1)["change"].AsLong(), points[0]) << "a wrecked player comes last";
}

TEST_F(VersusTest, LosersDropALeague) {
  Value standing;
  for (int races = 0; races < 50 && standing["league"].AsText() != "Versus_1v1_League02"; ++races)
    standing = Finish(1, "Versus_1v1");
  EXPECT_EQ(Finish(2, "Versus_1v1")["league"].AsText(), "Versus_1v1_League01");
  standing = Finish(1, "Versus_1v1");
  EXPECT_EQ(standing["league"].AsText(), "Versus_1v1_League02");
  EXPECT_EQ(standing["bestLeague"].AsText(), "Versus_1v1_League02");
  EXPECT_EQ(standing["laterPrizes"].Count(), 0u) << "the prize of a league is won once";
}

TEST_F(VersusTest, LeagueDriversHaveCarsAsStrongAsThePlayers) {
  for (auto& [league, usual] : {std::pair{"Versus_4p_League01", 620}, {"Versus_4p_League05", 870}, {"Versus_4p_League10", 1180}}) {
    const Value seen = device.Call(
        "statsVersusLeaderboard", Value::Map{{"versusID", "Versus_4p"}, {"leagueID", league}, {"page", 1}, {"perPage", 220}});
    EXPECT_EQ(seen["items"].Count(), 220u);
    for (const Value& driver : seen["items"].AsList()) {
      const Value& car = driver["carDetails"];
      const std::string look = car["display"].AsText();
      const auto [least, most] = DUpgradeData::GetPILimits({.car = Data_Cars::car().Item(look.substr(4, look.find(';') - 4))});
      EXPECT_GE(car["pi"].AsInt(), std::max(int(least), usual - 120)) << look;
      EXPECT_LE(car["pi"].AsInt(), std::min(int(most), usual + 150)) << look;
    }
  }
}

// The server requests the recording of each finished race.
struct VersusRecordingTest : VersusTest {
  const std::string recording = std::string(400'000, 'U');

  Value Drive(int finishTime) {  // ms; 0 if it is unknown, so that no recording is requested
    return Race(Value::Map{{"finishPosn", 1}, {"finishTime", finishTime}, {"gridPosn", 4}});
  }
  void Save(const std::string& data) {  // sends the recording of the last race
    device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", data}});
  }
  // Wins three races, which gives the 300 points from which on players race against recordings. The last one takes 60 s, and is
  // recorded.
  void RecordFirstRaces() {
    for (const int time : {0, 0, 60'000}) Drive(time);
    Save(recording);
  }
  static Value HeaderOf(const std::string& text) { return engine::ReadJson(text.substr(0, text.find("\n\n"))); }
};

TEST_F(VersusRecordingTest, EachRecordingIsRequestedAndStoredOnce) {
  EXPECT_EQ(Drive(70'000)["keepGhostData"].AsLong(), 1);
  Save("\"}, no recording");
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  Save(recording);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  Save(recording);
  EXPECT_EQ(device.error, ErrorCode::RACE_NOT_ACTIVE);
}

TEST_F(VersusRecordingTest, RecordingsAreOpponentsOnTheRoadWhereTheyWereMade) {
  RecordFirstRaces();
  const Value road = started["seed"];
  Drive(65'000);
  ASSERT_EQ(found["opponentOptions"].Count(), 1u);
  EXPECT_EQ(started["seed"], road);
  const Value opponent = found["opponentOptions"][0];
  const std::string address = opponent["url"].AsText();
  const auto answer = Download(address);
  ASSERT_TRUE(answer);
  ASSERT_EQ(answer->status, 200);
  EXPECT_TRUE(answer->body.ends_with("\n\n" + recording));
  const Value header = HeaderOf(answer->body);
  EXPECT_EQ(header["finishTime"].AsLong(), 60'000);
  EXPECT_EQ(header["carName"].AsText(), "civic");
  EXPECT_EQ(header["userID"], opponent["userID"]);
  EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/server")->status, 404);

  device.scheme = "https";
  Search(car);
  EXPECT_EQ(found["opponentOptions"][0]["url"].AsText(), "https" + address.substr(4))
      << "the address has to use the proxy's encryption";
}

TEST_F(VersusRecordingTest, TheThreeFastestRecordingsAreKept) {
  RecordFirstRaces();
  for (const int time : {80'000, 50'000, 70'000}) {
    Drive(time);
    Save(recording);
  }
  std::set<int64_t> times;
  for (int searches = 0; searches < 40; ++searches) {  // any of the recordings may be chosen
    Search(car);
    ASSERT_EQ(found["opponentOptions"].Count(), 1u) << "not all rivals in the player's own car";
    times.insert(HeaderOf(Download(found["opponentOptions"][0]["url"].AsText())->body)["finishTime"].AsLong());
  }
  EXPECT_EQ(times, (std::set<int64_t>{50'000, 60'000, 70'000}));
}

TEST_F(VersusRecordingTest, OpponentsHaveSimilarCars) {
  RecordFirstRaces();
  Search(car);
  EXPECT_FALSE(found.Has("airace"));
  Search(device.AddCar("yambo", /*strength=*/900));
  EXPECT_TRUE(found.Has("airace")) << "the recording is of a much weaker car";
}

TEST_F(VersusRecordingTest, DeletedRecordingsDontPreventSlowerOnes) {
  RecordFirstRaces();
  // Deletes the recording, as if other players' recordings had displaced it.
  server::Database(engine::Files::DataFolder() + "/server.db").Execute("DELETE FROM recordings");
  Drive(90'000);
  Save(recording);
  Search(car);
  EXPECT_EQ(found["opponentOptions"].Count(), 1u);
}

TEST_F(VersusTest, NoRivalAppearsTwiceInARace) {
  Device rival(server, "tablet");
  rival.Begin();
  const std::string rivalsCar = rival.AddCar("civic");
  const auto search = [](Device& by, const std::string& with) {
    return by.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", with}});
  };
  for (int races = 0; races < 6; ++races) {
    const Value race = search(rival, rivalsCar)["raceID"];
    rival.Call("raceStart", Value::Map{{"raceID", race}, {"carID", rivalsCar}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    rival.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"finishPosn", 1}, {"finishTime", 70'000}, {"gridPosn", 4}});
    // Once there is a recording, the rival's next races take place on the same road, which then has several recordings.
    if (races > 1) rival.Call("raceSaveGhost", Value::Map{{"raceID", race}, {"ghostData", "UUUU"}});
  }
  EXPECT_EQ(search(rival, rivalsCar)["opponentOptions"].Count(), 1u);
  for (int races = 0; races < 3; ++races) Finish(1);  // gives the points from which on players race against recordings
  EXPECT_EQ(search(device, car)["opponentOptions"].Count(), 1u);
}

}  // namespace
