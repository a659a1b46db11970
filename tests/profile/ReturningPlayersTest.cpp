// Players get a case when they return after some days, or after an update of the game.
#include "core/UnbiasedTime.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct ReturningPlayers : Player {
  // Returns the ticks at that time, and a minute earlier, so that the days are complete.
  static int64_t DaysAgo(int days) {
    const int64_t seconds = int64_t(days) * 24 * 3600 + 60;
    return UnbiasedTime::Now() - seconds * engine::Clock::TicksPerSecond;
  }
};

TEST_F(ReturningPlayers, GetACaseAfterDaysAwayOrAnUpdate) {
  const struct {
    int daysAway = 0;
    const char* lastVersion = "1.8";      // "0": none
    std::set<std::string> possibleCases;  // the player gets one of them
  } players[] = {
      {.daysAway = 0, .possibleCases = {}},
      {.daysAway = 2, .possibleCases = {}},
      {.daysAway = 5, .possibleCases = {"Returning_01"}},
      {.daysAway = 20, .possibleCases = {"Returning_01", "Returning_02"}},
      {.daysAway = 40, .possibleCases = {"Returning_02", "Returning_03"}},
      {.lastVersion = "0", .possibleCases = {}},
      {.lastVersion = "1.0", .possibleCases = {"UpdateApp"}},
      {.lastVersion = "1.3", .possibleCases = {}},
  };
  for (auto& [daysAway, lastVersion, possibleCases] : players) {
    SCOPED_TRACE(testing::Message() << daysAway << " days after playing version " << lastVersion);
    engine::Reset();
    user().TutorialData().SetAllTutorialsAsCompleted();
    UserStatsData& stats = user().StatsData();
    const int64_t lastPlayed = DaysAgo(daysAway);
    std::set<std::string> cases;
    for (int attempt = 0; attempt < 20; ++attempt) {
      stats.ParseStatsData(Value::Map{{"lastPlayed", lastPlayed}, {"lastVersion", lastVersion}});
      EXPECT_EQ(stats.CheckVersionAndReturningRewards(), !possibleCases.empty());
      if (stats.PendingVersionUpdateReward()) cases.insert(stats.PendingVersionUpdateReward()->id);
      else if (stats.PendingUserReturnedReward()) cases.insert(stats.PendingUserReturnedReward()->id);
      EXPECT_EQ(stats.LastDatePlayed() == lastPlayed, stats.PendingUserReturnedReward() != nullptr)
          << "the date must change only once the player has the case";
      stats.SetVersionUpdateRewardClaimed();
      stats.SetUserReturnedRewardClaimed();
    }
    EXPECT_EQ(cases, possibleCases);
  }
}

TEST_F(ReturningPlayers, DoNotGetThePendingCaseOfAnother) {
  user().TutorialData().SetAllTutorialsAsCompleted();
  UserStatsData& stats = user().StatsData();
  for (auto [daysAway, lastVersion] : {std::pair{40, "1.8"}, {0, "1.0"}}) {
    stats.ParseStatsData(Value::Map{{"lastPlayed", DaysAgo(daysAway)}, {"lastVersion", lastVersion}});
    EXPECT_TRUE(stats.CheckVersionAndReturningRewards());
    stats.DeleteLocalCache();  // as when another player signs in
    EXPECT_FALSE(stats.PendingVersionUpdateReward());
    EXPECT_FALSE(stats.PendingUserReturnedReward());
  }
}

TEST_F(ReturningPlayers, GetNoCaseDuringTheTutorial) {
  user().StatsData().ParseStatsData(Value::Map{{"lastPlayed", 1}, {"lastVersion", "1.8"}});
  EXPECT_FALSE(user().StatsData().CheckVersionAndReturningRewards());
}
