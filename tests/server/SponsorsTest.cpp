#include <algorithm>
#include <map>
#include "tests/server/EventsTest.h"

namespace {

// Besides the game's own daily challenges, there is always one of a sponsor. The sponsors take turns of a week each.
struct SponsorsTest : EventsTest {
  static constexpr int64_t turn = 7 * day;

  SponsorsTest() { AdvanceToNext(turn, /*delay=*/hour); }
  std::string SponsoredChallenge() { return std::prev(Challenges().AsMap().end())->first; }  // the server lists this challenge last
  // Returns which cars the challenge allows today and on each of the sponsor's remaining days.
  Value::List Restrictions() { return Challenge(SponsoredChallenge())["currentRound"]["restrictions"].AsList(); }
};

TEST_F(SponsorsTest, ATurnLastsAWeek) {
  const std::string challenge = SponsoredChallenge();
  server.PassTime(turn - day);
  EXPECT_EQ(SponsoredChallenge(), challenge);
  server.PassTime(day);
  EXPECT_NE(SponsoredChallenge(), challenge);
}

// ---- allowed cars

TEST_F(SponsorsTest, TheRestrictionsOfTheWholeWeekAreAnnounced) {
  Value::List announced = Restrictions();
  EXPECT_EQ(announced.size(), 7u);
  while (!announced.empty()) {
    EXPECT_EQ(Restrictions(), announced) << "days left: " << announced.size();
    server.PassTime(day);
    announced.erase(announced.begin());
  }
}

TEST_F(SponsorsTest, OnlyAvailableTypesOfCarsAreRequired) {
  const Value superCars = Value::Map{{"carTypes", Value::List{"Super"}}};
  EXPECT_EQ(std::ranges::count(Restrictions(), superCars), 0);
  device.Give("c_Level", 16);  // raises the level from 1 to 17, which unlocks super cars
  EXPECT_EQ(std::ranges::count(Restrictions(), superCars), 1);
}

// ---- the last day of a turn

struct SponsorsLastDayTest : SponsorsTest {
  std::string challenge;

  SponsorsLastDayTest() {
    server.PassTime(turn - day);
    challenge = SponsoredChallenge();
  }
  Value Drive(int score) { return Race(challenge + "_Race01", {{"score", score}}); }
};

TEST_F(SponsorsLastDayTest, GivesPrizes) {
  Drive(16'000);
  AdvanceToNextDay();
  const Value ended = Challenge(challenge);
  EXPECT_FALSE(ended.Has("currentRound"));
  EXPECT_TRUE(ended["pastRoundWithPrize"].Has("prizeID"));
}

// Midnight can pass while the player is choosing a car.
TEST_F(SponsorsLastDayTest, RacesCanStartALittleLater) {
  AdvanceToNext(day, /*delay=*/60);
  EXPECT_EQ(BestRun(Drive(16'000))["scoreDetails"]["score"].AsLong(), 16'000);
  server.PassTime(hour);
  device.StartRace(car, challenge + "_Race01");
  EXPECT_EQ(device.error, ErrorCode::DAILY_NO_DAILY_CHALLENGE);
}

// ---- scores

// On the Siberian road, players and the game's own drivers don't get as far as on other roads, so a lower score is enough to lead.
TEST_F(SponsorsTest, LowerScoresLeadInSiberia) {
  constexpr int sponsors = 8;                    // one of them has a challenge in Siberia
  std::map<std::string, int64_t> worstPosition;  // by challenge; 1: the player always leads
  for (int week = 0; week < sponsors; ++week) {
    for (const std::string id : {"Daily_Distance", "Daily_Distance_Siberia"}) {
      if (!Challenge(id).Has("currentRound")) continue;
      const Value best = BestRun(Race(id + "_Race01", {{"score", 19'000}}));
      worstPosition[id] = std::max(worstPosition[id], best["position"].AsLong());
    }
    server.PassTime(turn);
  }
  EXPECT_EQ(worstPosition["Daily_Distance_Siberia"], 1);
  EXPECT_GT(worstPosition["Daily_Distance"], 1);
}

}  // namespace
