#include <set>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/Database.h"
#include "server/calls/Leaderboard.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Versus races: points, leagues, and opponents from recordings.
struct VersusTest : PlayerTest {
  static constexpr int pointsForWin = 100;
  static constexpr int winsPerLeague = 8;  // more than enough for each of the first leagues

  const std::string car = device.AddCar("civic");
  Value found;    // answer to the last search for opponents
  Value started;  // answer to the last start of a race

  static Value SearchAs(Device& player, const std::string& carID, const char* versus = "Versus_4p") {
    return player.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", versus}, {"carID", carID}});
  }
  void Search(const std::string& carID, const char* versus = "Versus_4p") { found = SearchAs(device, carID, versus); }
  // Drives a race against the opponents that the server finds, and returns its answer to the result.
  Value Race(Value result, const char* versus = "Versus_4p") {
    Search(car, versus);
    started = device.Call("raceStart",
        Value::Map{
            {"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", anyLevel}, {"opponents", nullptr}, {"pointsIndex", 1}});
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
  EXPECT_EQ(Finish(1)["change"].AsLong(), pointsForWin);
  EXPECT_TRUE(found.Has("airace")) << "the race has recorded opponents, although there are no recordings yet";
  EXPECT_EQ(started["raceID"], found["raceID"]);
  const auto end = [this] {
    return device.Call("raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}});
  };
  EXPECT_FALSE(end().Has("versus")) << "a race that was over already has counted again";
  Search(car);
  EXPECT_FALSE(end().Has("versus")) << "a race that has never started has counted";
}

TEST_F(VersusTest, PointsLeadToHigherLeagues) {
  Value standing;
  for (int i = 0; i < winsPerLeague; ++i) standing = Finish(1);
  EXPECT_EQ(standing["score"].AsLong(), winsPerLeague * pointsForWin);
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League02");
  const Value board = device.Call("statsVersusLeaderboard",
      Value::Map{{"versusID", "Versus_4p"}, {"leagueID", standing["league"]}, {"page", 1}, {"perPage", 1}});
  EXPECT_EQ(standing["rank"], board["userStats"]["position"]);
  device.Call("profileVersusFlag", Value::Map{{"versusID", "Versus_4p"}, {"league", standing["league"]}});
  EXPECT_EQ(device.Call("sessionWhoAmI")["versus"]["Versus_4p"]["highestFlag"], standing["league"])
      << "the bonus of a league is shown again";
}

TEST_F(VersusTest, TheOfferOfANewLeagueReplacesThePreviousOne) {
  Value offers;
  const auto isOffered = [&](const char* name) {
    return std::ranges::any_of(
        offers.AsList(), [=](const Value& offer) { return offer["offerName"].AsText() == name && offer["offerEnd"].AsLong() > 0; });
  };
  const auto reachNextLeague = [&] {
    for (int i = 0; i < winsPerLeague; ++i) offers = Race(Value::Map{{"finishPosn", 1}})["offersAvailable"];
  };
  reachNextLeague();
  EXPECT_TRUE(isOffered("versusPromotion01"));
  reachNextLeague();
  EXPECT_TRUE(isOffered("versusPromotion02"));
  EXPECT_FALSE(isOffered("versusPromotion01"));
}

TEST_F(VersusTest, PrizesOfSeveralLeaguesAreClaimedOneAfterTheOther) {
  Value standing;
  for (int i = 0; i < 2 * winsPerLeague; ++i) standing = Finish(1);
  EXPECT_EQ(standing["league"].AsText(), "Versus_4p_League03");
  EXPECT_EQ(standing["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  const Value prize = Value::Map{
      {"caseID", "Versus_League02"}, {"caseType", "VersusLeague"}, {"caseCategory", "instant"}, {"caseLeague", "Versus_4p"}};
  for (const int error : {ErrorCode::SUCCESS, ErrorCode::UNKNOWN_ERROR}) {
    device.Call("caseSetPending", prize);
    EXPECT_EQ(device.error, error) << "a prize is given twice, or not at all";
  }
  EXPECT_EQ(Finish(1)["pendingPrizeLeague"].AsText(), "Versus_4p_League03");
}

TEST_F(VersusTest, BetterPositionsGiveMorePoints) {
  std::vector<int64_t> points;
  for (const int position : {4, 3, 2, 1}) points.push_back(Finish(position)["change"].AsLong());
  EXPECT_EQ(std::ranges::adjacent_find(points, std::greater_equal()), points.end())
      << "a position gives no more than the one before";
  EXPECT_EQ(Finish(-1)["change"].AsLong(), points[0]) << "a wrecked player doesn't get the points of the last place";
}

TEST_F(VersusTest, LosersDropALeague) {
  Value standing;
  // Wins until the player is in the second league.
  for (int races = 0; races < 50 && standing["league"].AsText() != "Versus_1v1_League02"; ++races)
    standing = Finish(1, "Versus_1v1");
  EXPECT_EQ(Finish(2, "Versus_1v1")["league"].AsText(), "Versus_1v1_League01");
  standing = Finish(1, "Versus_1v1");
  EXPECT_EQ(standing["league"].AsText(), "Versus_1v1_League02");
  EXPECT_EQ(standing["bestLeague"].AsText(), "Versus_1v1_League02");
  EXPECT_EQ(standing["laterPrizes"].Count(), 0u) << "the prize of a league is won twice";
}

// Returns the car of a look: "Car=civic;Paint=…" gives the civic.
Row<DCar> CarIn(const std::string& look) {
  const size_t start = look.find('=') + 1;
  return Data_Cars::car().Item(look.substr(start, look.find(';') - start));
}

TEST_F(VersusTest, LeagueDriversHaveCarsAsStrongAsThePlayers) {
  const struct {
    const char* league;
    int usualIndex;  // performance index of the cars that players of this league use
  } leagues[] = {{"Versus_4p_League01", 620}, {"Versus_4p_League05", 870}, {"Versus_4p_League10", 1180}};
  constexpr int maxBelowUsual = 120, maxAboveUsual = 150;
  constexpr auto gameDriverCount = size_t(server::Leaderboard::driverCount);
  for (auto& [league, usualIndex] : leagues) {
    const Value seen = device.Call("statsVersusLeaderboard",
        Value::Map{{"versusID", "Versus_4p"}, {"leagueID", league}, {"page", 1}, {"perPage", int(gameDriverCount)}});
    EXPECT_EQ(seen["items"].Count(), gameDriverCount);
    for (const Value& driver : seen["items"].AsList()) {
      const std::string look = driver["carDetails"]["display"].AsText();
      const int index = driver["carDetails"]["pi"].AsInt();
      const auto [lowest, highest] = DUpgradeData::GetPILimits({.car = CarIn(look)});
      EXPECT_GE(index, std::max(int(lowest), usualIndex - maxBelowUsual)) << look;
      EXPECT_LE(index, std::min(int(highest), usualIndex + maxAboveUsual)) << look;
    }
  }
}

// A rival with several recordings on one road appears only once.
TEST_F(VersusTest, NoRivalAppearsTwiceInARace) {
  Device rival(server, "tablet");
  rival.Begin();
  const std::string rivalsCar = rival.AddCar("civic");
  for (int races = 0; races < 6; ++races) {
    const Value race = SearchAs(rival, rivalsCar)["raceID"];
    rival.Call("raceStart", Value::Map{{"raceID", race}, {"carID", rivalsCar}, {"raceLevel", anyLevel}, {"opponents", nullptr}});
    rival.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"finishPosn", 1}, {"finishTime", 70'000}, {"gridPosn", 4}});
    // The first two races take place on other roads, since only players with 300 points get the road of a recording. Once there is
    // a recording, the next races take place on its road, which then has several.
    if (races > 1) rival.Call("raceSaveGhost", Value::Map{{"raceID", race}, {"ghostData", "UUUU"}});
  }
  EXPECT_EQ(SearchAs(rival, rivalsCar)["opponentOptions"].Count(), 1u);
  for (int races = 0; races < 3; ++races) Finish(1);  // gives the points from which on players race against recordings
  EXPECT_EQ(SearchAs(device, car)["opponentOptions"].Count(), 1u);
}

// The server requests the recording of each finished race.
struct VersusRecordingTest : VersusTest {
  const std::string recording = std::string(400'000, 'U');  // any Base64 text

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
  EXPECT_TRUE(found.Has("airace")) << "a much weaker car appears as an opponent";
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

}  // namespace
