// Challenges of sponsors, who take turns of a week each.
#include <map>
#include <set>
#include "tests/server/Events.h"

namespace {

struct SponsorsTest : EventsTest {
  static constexpr int64_t turn = 7 * day;
  // Returns the sponsor's challenge, which the server lists after its own ones.
  std::string SponsoredChallenge() { return std::prev(Challenges().AsMap().end())->first; }
};

TEST_F(SponsorsTest, ASponsorsLastDayAlsoGivesPrizes) {
  PassToNext(turn, turn - day + hour);  // one hour into the last day of the next sponsor's turn
  const std::string sponsored = SponsoredChallenge();
  Race(sponsored + "_Race01", Value::Map{{"score", 15000}});
  PassToNext(day, 60);  // midnight passed while the player was choosing a car
  const Value late = BestRun(Race(sponsored + "_Race01", Value::Map{{"score", 16000}}));
  EXPECT_EQ(late["scoreDetails"]["score"].AsLong(), 16000);
  server.PassTime(hour);
  Race(sponsored + "_Race01", Value::Map{{"score", 17000}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS) << "a run that no longer counts must not start";
  const Value ended = Challenge(sponsored);
  EXPECT_FALSE(ended.Has("currentRound"));
  EXPECT_EQ(ended["pastRoundWithPrize"]["prizeID"].AsLong(), 1);
}

// On the Siberian road, players and the game's own drivers don't get as far as on other roads, so a lower score is enough to lead.
TEST_F(SponsorsTest, LowerScoresLeadInSiberia) {
  constexpr int weeks = 8;                       // number of weeks in which each sponsor has a turn, one of them in Siberia
  std::map<std::string, int64_t> worstPosition;  // worst position by challenge; 1: the player always leads
  for (int week = 0; week < weeks; ++week) {
    PassToNext(turn, hour);
    for (const std::string id : {"Daily_Distance", "Daily_Distance_Siberia"}) {
      if (!Challenge(id).Has("currentRound")) continue;
      const Value result = BestRun(Race(id + "_Race01", Value::Map{{"score", 19'000}}));
      worstPosition[id] = std::max(worstPosition[id], result["position"].AsLong());
    }
  }
  EXPECT_EQ(worstPosition["Daily_Distance_Siberia"], 1);
  EXPECT_GT(worstPosition["Daily_Distance"], 1);
}

TEST_F(SponsorsTest, SponsorsAnnounceTheCarTypesOfTheComingDays) {
  PassToNext(turn, hour);
  Value announced;  // the car types for the next days
  std::set<std::string> sponsored;
  for (int days = 0; days < 7; ++days) {
    const std::string id = SponsoredChallenge();
    const Value carTypes = Challenge(id)["currentRound"]["restrictions"];  // car types for this day and the following ones
    sponsored.insert(id);
    ASSERT_EQ(int(carTypes.Count()), 7 - days);
    if (days) {
      EXPECT_EQ(carTypes, announced) << days;
    }
    announced = Value::List(carTypes.AsList().begin() + 1, carTypes.AsList().end());
    server.PassTime(day);
  }
  EXPECT_EQ(sponsored.size(), 1u) << "a sponsor's turn lasts a week";
}

TEST_F(SponsorsTest, SponsorsOnlyRequireAvailableCarTypes) {
  const auto asksForSuperCars = [&] {
    bool asks = false;
    for (int days = 0; days < 7; ++days) {
      asks |= WriteJson(Challenges()).find(R"("carTypes":["Super"])") != std::string::npos;
      server.PassTime(day);
    }
    return asks;
  };
  EXPECT_FALSE(asksForSuperCars());
  device.Give("c_Level", 16);  // raises the level from 1 to 17
  EXPECT_TRUE(asksForSuperCars());
}

}  // namespace
