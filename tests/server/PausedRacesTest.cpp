#include <deque>
#include "game/profile/server/LocalAccountProof.h"
#include "tests/server/ServerTest.h"

namespace {

// Test fixture: a player with a paused race on each of several devices. After a race, the game reports its cash together with a
// receipt, a text that the server stores. If the answer gets lost, the game finds the receipt at its next start, and doesn't
// report the cash again.
struct PausedRacesTest : PlayerTest {
  struct PausedRace {
    Device device;
    Value started;  // the answer to the start of the race

    std::string Receipt() const { return "receipt for " + started["raceID"].AsText(); }
  };
  std::deque<PausedRace> races;

  PausedRacesTest() {
    const Value::Map account = {{"token", LocalAccountProof("Facebook")}};
    device.Call("sessionFacebookLogin", account);
    for (const char* name : {"tablet", "desk", "laptop"}) {
      Device other(server, name);
      other.Begin();
      other.Call("sessionFacebookLogin", account);  // continues as the same player
      const Value started = other.StartRace();
      races.push_back({.device = other, .started = started});
    }
  }
  static void End(PausedRace& race) {
    race.device.Call("sessionActive");  // the player returns to this device
    EXPECT_EQ(race.device.EndRace(race.started)["won"].AsLong(), 1);
    race.device.Call("profileUpdateInventory",
        {{"items", Value::Map{{"c_Cash", 100}}}, {"data", Value::Map{{"raceSettlement", race.Receipt()}}}});
    EXPECT_EQ(race.device.error, ErrorCode::SUCCESS);
  }
};

TEST_F(PausedRacesTest, OnlyTheLastDeviceIsActive) {
  races.front().device.Give("c_Cash", 5);
  EXPECT_EQ(races.front().device.error, ErrorCode::SESSION_INACTIVE);
  races.back().device.Give("c_Cash", 5);
  EXPECT_EQ(races.back().device.error, ErrorCode::SUCCESS);
}

TEST_F(PausedRacesTest, EachDeviceFindsTheReceiptOfItsOwnRace) {
  for (PausedRace& race : races) End(race);
  for (PausedRace& race : races) {
    race.device.Call("sessionInit");
    EXPECT_EQ(race.device.Call("sessionWhoAmI")["data"]["raceSettlement"].AsText(), race.Receipt());
  }
}

}  // namespace
