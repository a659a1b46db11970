#include "tests/server/ServerTest.h"

namespace {

// A game on another machine could be forged, and report results without driving. So a race only counts if it has taken long enough.
struct RaceDurationTest : PlayerTest {
  RaceDurationTest() : PlayerTest(Rewards::Limited) { device.from = "203.0.113.5"; }

  // Wins a race after this time, and returns the server's answer to the result.
  Value WinAfter(int64_t seconds, const std::string& type, int score = 0) {
    const Value race = device.StartRace(Device::partnersCar, type);
    server.PassTime(seconds);
    return device.EndRace(race, {{"score", score}});
  }
  Value WinVersusRaceAfter(int64_t seconds) {
    const Value race = device.StartVersusRace();
    server.PassTime(seconds);
    return device.EndRace(race);
  }
};

TEST_F(RaceDurationTest, LimitsDistances) {
  constexpr int distance = 42'000;  // m; takes at least 263 s at 160 m/s, which no player reaches
  EXPECT_FALSE(WinAfter(200, "Daily_Distance_Race01", distance).Has("challenge"));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(WinAfter(350, "Daily_Distance_Race01", distance).Has("challenge"));
}

TEST_F(RaceDurationTest, LimitsPointsForTakedowns) {
  constexpr int points = 20'000;  // takes at least 40 s at 500 points/s, which no player reaches
  EXPECT_FALSE(WinAfter(20, "Daily_Takedown_Race01", points).Has("challenge"));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(WinAfter(60, "Daily_Takedown_Race01", points).Has("challenge"));
}

TEST_F(RaceDurationTest, DecidesWhetherAVersusRaceCounts) {
  EXPECT_FALSE(WinVersusRaceAfter(5).Has("versus"));
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(WinVersusRaceAfter(28).Has("versus")) << "the best cars finish in this time";
}

TEST_F(RaceDurationTest, DecidesWhetherAVersusRaceBringsACase) {
  WinVersusRaceAfter(15);
  ClaimWonCase();
  EXPECT_EQ(device.error, ErrorCode::PENDING_CASE_INVALID);
  WinVersusRaceAfter(60);
  ClaimWonCase();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

TEST_F(RaceDurationTest, DecidesWhetherTheNextRaceIsUnlocked) {
  EXPECT_FALSE(WinAfter(5, "LadderEvent01_Race01").Has("citiesLadders"));
  EXPECT_TRUE(WinAfter(15, "LadderEvent01_Race01").Has("citiesLadders"));
}

}  // namespace
