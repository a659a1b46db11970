#include <set>
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "server/Database.h"
#include "tests/server/Device.h"

using engine::Value;

namespace {

// Versus races: points, leagues, and opponents from recordings.
struct VersusTest : PlayerTest {};

TEST_F(VersusTest, VersusPointsLeadToHigherLeagues) {
  const std::string car = device.AddCar("civic");
  Value result, offers;
  const auto win = [&] {
    const Value found =
        device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    EXPECT_TRUE(found.Has("airace"));
    const Value started = device.Call("raceStart",
        Value::Map{
            {"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}, {"pointsIndex", 1}});
    EXPECT_EQ(started["raceID"], found["raceID"]);
    const Value end = Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}};
    const Value answer = device.Call("raceEnd", end);
    result = answer["versus"];
    offers = answer["offersAvailable"];
    EXPECT_EQ(result["change"].AsLong(), 100);
    EXPECT_FALSE(device.Call("raceEnd", end).Has("versus"));  // each race counts once
  };
  for (int i = 0; i < 8; ++i) win();
  EXPECT_EQ(result["score"].AsLong(), 800);
  const auto isOffered = [&](const char* name) {
    return std::ranges::any_of(
        offers.AsList(), [=](const Value& offer) { return offer["offerName"].AsText() == name && offer["offerEnd"].AsLong() > 0; });
  };
  EXPECT_TRUE(isOffered("versusPromotion01")) << "a new league brings an offer";
  EXPECT_EQ(result["league"].AsText(), "Versus_4p_League02");
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  const Value board = device.Call(
      "statsVersusLeaderboard", Value::Map{{"versusID", "Versus_4p"}, {"leagueID", result["league"]}, {"page", 1}, {"perPage", 1}});
  EXPECT_EQ(result["rank"], board["userStats"]["position"]);
  const Value prize = Value::Map{
      {"caseID", "Versus_League02"}, {"caseType", "VersusLeague"}, {"caseCategory", "instant"}, {"caseLeague", "Versus_4p"}};
  const Value reached = Value::Map{{"versusID", "Versus_4p"}, {"league", result["league"]}};
  device.Call("profileVersusFlag", reached);
  EXPECT_EQ(device.Call("sessionWhoAmI")["versus"]["Versus_4p"]["highestFlag"], result["league"])
      << "the bonus of a league is shown once";
  for (int i = 0; i < 8; ++i) win();  // reaches the next league before the first prize is claimed
  EXPECT_EQ(result["league"].AsText(), "Versus_4p_League03");
  EXPECT_TRUE(isOffered("versusPromotion02")) << "the latest offer replaces earlier ones";
  EXPECT_FALSE(isOffered("versusPromotion01")) << "the latest offer replaces earlier ones";
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League02");
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("caseSetPending", prize);
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  win();
  EXPECT_EQ(result["pendingPrizeLeague"].AsText(), "Versus_4p_League03");
  const Value found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  EXPECT_FALSE(device.Call("raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}}).Has("versus"))
      << "the race never started";
}

TEST_F(VersusTest, VersusPointsDependOnThePositionAndLosersDropALeague) {
  const std::string car = device.AddCar("civic");
  const auto race = [&](const char* versus, int place) {
    const Value found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", versus}, {"carID", car}});
    device.Call("raceStart",
        Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "L"}, {"opponents", nullptr}, {"pointsIndex", 1}});
    return device.Call(
        "raceEnd", Value::Map{{"raceID", found["raceID"]}, {"won", place == 1}, {"carDamage", 0}, {"finishPosn", place}})["versus"];
  };
  std::vector<int64_t> points;
  for (const int place : {4, 3, 2, 1}) points.push_back(race("Versus_4p", place)["change"].AsLong());
  EXPECT_EQ(std::ranges::adjacent_find(points, std::greater_equal()), points.end()) << "each place is worth more than the next";
  EXPECT_EQ(race("Versus_4p", -1)["change"].AsLong(), points[0]) << "a wrecked player comes last";

  Value standing;
  for (int races = 0; races < 50 && standing["league"].AsText() != "Versus_1v1_League02"; ++races) standing = race("Versus_1v1", 1);
  for (const int place : {2, 1}) {
    standing = race("Versus_1v1", place);
    EXPECT_EQ(standing["league"].AsText(), place == 2 ? "Versus_1v1_League01" : "Versus_1v1_League02");
    EXPECT_EQ(standing["bestLeague"].AsText(), "Versus_1v1_League02");
  }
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

// From 300 points on, players race against recordings, on the road where they were made.
TEST_F(VersusTest, VersusRacesAreRecordedAndReplayed) {
  const std::string car = device.AddCar("civic");
  Value found, started;
  const auto race = [&](int finishTime) {
    found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    started = device.Call(
        "raceStart", Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    return device.Call("raceEnd",
        Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}, {"finishTime", finishTime}, {"gridPosn", 4}});
  };
  for (int time : {70'000, 60'000}) {
    EXPECT_EQ(race(time)["keepGhostData"].AsLong(), 1);
    EXPECT_TRUE(found.Has("airace"));
  }
  const std::string run(400'000, 'U');
  const Value recording = Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}}, road = started["seed"];
  device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", "\"}, no recording"}});
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  device.Call("raceSaveGhost", recording);
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  device.Call("raceSaveGhost", recording);  // each recording is only requested once
  EXPECT_EQ(device.error, ErrorCode::RACE_NOT_ACTIVE);

  race(0);  // after this race, the player has 300 points
  race(65'000);
  ASSERT_EQ(found["opponentOptions"].Count(), 1u);
  EXPECT_EQ(started["seed"], road);
  const std::string address = found["opponentOptions"][0]["url"].AsText(), server = address.substr(0, address.find("/recordings"));
  const auto answer = httplib::Client(server).Get(address.substr(server.size()));
  ASSERT_TRUE(answer);
  ASSERT_EQ(answer->status, 200);
  const size_t end = answer->body.find("\n\n");
  EXPECT_TRUE(answer->body.substr(end) == "\n\n" + run);
  const Value header = engine::ReadJson(answer->body.substr(0, end));
  EXPECT_EQ(header["finishTime"].AsLong(), 60'000);
  EXPECT_EQ(header["carName"].AsText(), "civic");
  EXPECT_EQ(header["userID"], found["opponentOptions"][0]["userID"]);
  EXPECT_EQ(httplib::Client(server).Get("/recordings/server")->status, 404);

  device.scheme = "https";
  found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  EXPECT_EQ(found["opponentOptions"][0]["url"].AsText(), "https" + address.substr(4))
      << "the address has to use the proxy's encryption";
  device.scheme = "http";

  for (const int time : {80'000, 50'000, 70'000}) {
    race(time);
    device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}});
  }
  std::set<int64_t> times;
  for (int searches = 0; searches < 40; ++searches) {  // any of the recordings may be chosen
    found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
    ASSERT_EQ(found["opponentOptions"].Count(), 1u) << "not all rivals in the player's own car";
    const std::string url = found["opponentOptions"][0]["url"].AsText();
    const auto kept = httplib::Client(server).Get(url.substr(server.size()));
    times.insert(engine::ReadJson(kept->body.substr(0, kept->body.find("\n\n")))["finishTime"].AsLong());
  }
  EXPECT_EQ(times, (std::set<int64_t>{50'000, 60'000, 70'000})) << "the three fastest recordings";

  const std::string stronger = device.AddCar("yambo", 900);
  found = device.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", stronger}});
  EXPECT_TRUE(found.Has("airace")) << "the recordings are of much weaker cars";

  // as if other recordings had displaced them
  server::Database(engine::Files::DataFolder() + "/server.db", false).Execute("DELETE FROM recordings");
  race(90'000);
  device.Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", run}});
  race(90'000);
  EXPECT_EQ(found["opponentOptions"].Count(), 1u) << "deleted recordings don't prevent slower ones";
}

// The server has several recordings by the same player on the same road.
TEST_F(VersusTest, NoRivalAppearsTwiceInARace) {
  Device rival(server, "tablet");
  rival.Begin();
  Value found;
  const auto search = [&](Device& by, const std::string& car) {
    found = by.Call("raceGetOpponents", Value::Map{{"raceType", "Versus_Race"}, {"versusID", "Versus_4p"}, {"carID", car}});
  };
  for (Device* each : {&rival, &device}) {
    const std::string car = each->AddCar("civic");
    for (int races = 0; races < 6; ++races) {
      search(*each, car);
      each->Call(
          "raceStart", Value::Map{{"raceID", found["raceID"]}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
      each->Call("raceEnd",
          Value::Map{{"raceID", found["raceID"]}, {"won", 1}, {"finishPosn", 1}, {"finishTime", 70'000}, {"gridPosn", 4}});
      if (each == &rival && races > 1)  // from here on, all races take place on the road of the first recording
        each->Call("raceSaveGhost", Value::Map{{"raceID", found["raceID"]}, {"ghostData", "UUUU"}});
    }
    search(*each, car);
    EXPECT_EQ(found["opponentOptions"].Count(), 1u);
  }
}

}  // namespace
