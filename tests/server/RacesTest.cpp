#include <deque>
#include "game/profile/server/LocalAccountProof.h"
#include "tests/server/Device.h"

namespace {

// What all kinds of races have in common: their id and seed, skips, and several devices of one player.
struct RacesTest : PlayerTest {
  int64_t FreeSkips() { return device.Call("raceGetSkipCount")["skipDetails"]["freeAvailable"].AsLong(); }
  bool Skip(int gold) {
    device.Call("raceSkip", Value::Map{{"raceType", "Race"}, {"raceLevel", "L"}, {"items", Value::Map{{"c_Gold", -gold}}}});
    return device.error == ErrorCode::SUCCESS;
  }
};

TEST_F(RacesTest, EachRaceHasAnIdAndASeed) {
  const Value race = StartRace(device.AddCar("civic"));
  EXPECT_FALSE(race["raceID"].AsText().empty());
  EXPECT_GE(race["seed"].AsLong(), 0);
  EXPECT_LT(race["seed"].AsLong(), 1'000'000'000);
}

TEST_F(RacesTest, OneRaceADayIsSkippedForFree) {
  for (int days = 0; days < 2; ++days) {
    EXPECT_EQ(FreeSkips(), 1) << "a text in the game promises one free skip";
    EXPECT_TRUE(Skip(0));
    server.PassTime(23 * hour);
    EXPECT_EQ(FreeSkips(), 0);
    server.PassTime(hour);
  }
}

TEST_F(RacesTest, EachFurtherSkipCostsMore) {
  constexpr int firstPrice = 10, secondPrice = 15;  // gold, by gameplay/Settings.tsv
  Skip(0);
  EXPECT_TRUE(Skip(firstPrice));
  EXPECT_FALSE(Skip(firstPrice));
  EXPECT_TRUE(Skip(secondPrice));
}

// A device with a race that the player has paused.
struct PausedRace {
  using Value = engine::Value;
  Device device;
  std::string id;

  PausedRace(const server::GameServer& server, const char* name, const Value& account) : device(server, name) {
    device.Begin();
    device.Call("sessionFacebookLogin", account);
    const Value start = Value::Map{{"raceType", "Race"}, {"carID", Device::partnersCar}, {"raceLevel", "Level"}};
    id = device.Call("raceStart", start)["raceID"].AsText();
  }
  // Returns the receipt by which the game recognises a race that it has reported (RaceSettlement). Step 3 is the last one.
  std::string Receipt() const { return engine::WriteJson(Value::Map{{"race", id}, {"step", 3}}); }
  void End() {
    device.Call("sessionActive");  // the player returns to this device
    const Value result = Value::Map{{"raceID", id}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}};
    EXPECT_EQ(device.Call("raceEnd", result)["won"].AsInt(), 1);
    device.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", 100}}}, {"data", Value::Map{{"raceSettlement", Receipt()}}}});
  }
};

// A player leaves a paused race on each of several devices, and later ends each of them there. If the answer about a race's payment
// gets lost, the game checks at its next start on that device whether the server has processed it.
TEST_F(RacesTest, EachDeviceHasItsOwnLastRaceAndReceipt) {
  const Value account = Value::Map{{"token", LocalAccountProof("Facebook")}};
  device.Call("sessionFacebookLogin", account);
  std::deque<PausedRace> races;
  for (const char* name : {"tablet", "desk", "laptop"}) races.emplace_back(server, name, account);
  races.front().device.Give("c_Cash", 5);
  EXPECT_EQ(races.front().device.error, ErrorCode::SESSION_INACTIVE) << "the player is on the last device";

  for (PausedRace& race : races) race.End();
  for (PausedRace& race : races) {
    race.device.Call("sessionInit", Value::Map{{"l", "en"}});
    EXPECT_EQ(race.device.Call("sessionWhoAmI")["data"]["raceSettlement"].AsText(), race.Receipt());
  }
}

}  // namespace
