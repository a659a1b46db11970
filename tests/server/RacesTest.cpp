#include "tests/server/ServerTest.h"

namespace {

// What all kinds of races have in common. PausedRacesTest.cpp tests races on several devices.
struct RacesTest : PlayerTest {
  int64_t FreeSkips() { return device.Call("raceGetSkipCount")["skipDetails"]["freeAvailable"].AsLong(); }
  bool Skip(int gold) {  // returns false if the price is wrong
    device.Call("raceSkip", {{"raceType", "Race"}, {"raceLevel", Device::anyLevel}, {"items", Value::Map{{"c_Gold", -gold}}}});
    return device.error == ErrorCode::SUCCESS;
  }
};

TEST_F(RacesTest, EachRaceHasAnIdAndASeed) {
  const Value race = device.StartRace();
  EXPECT_FALSE(race["raceID"].AsText().empty());
  EXPECT_GE(race["seed"].AsLong(), 0);
  EXPECT_LT(race["seed"].AsLong(), 1'000'000'000);
}

TEST_F(RacesTest, OneRaceADayIsSkippedForFree) {
  EXPECT_EQ(FreeSkips(), 1) << "a text in the game promises one free skip";
  EXPECT_TRUE(Skip(0));
  server.PassTime(23 * hour);
  EXPECT_EQ(FreeSkips(), 0);
  server.PassTime(hour);
  EXPECT_EQ(FreeSkips(), 1);
}

TEST_F(RacesTest, EachFurtherSkipCostsMore) {
  constexpr int firstPrice = 10, secondPrice = 15;  // gold, by gameplay/Settings.tsv
  Skip(0);
  EXPECT_TRUE(Skip(firstPrice));
  EXPECT_FALSE(Skip(firstPrice));
  EXPECT_TRUE(Skip(secondPrice));
}

}  // namespace
