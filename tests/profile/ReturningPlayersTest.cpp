// Players get a case when they return after some days, or after an update of the game.
#include "core/UnbiasedTime.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct ReturningPlayers : Player {
  // Returns the time this many days ago, in ticks.
  static int64_t DaysAgo(int days) {
    constexpr int64_t minute = 60, day = 24 * 60 * minute;  // s
    const int64_t seconds = days * day + minute;            // the last day must be complete
    return UnbiasedTime::Now() - seconds * engine::Clock::TicksPerSecond;
  }
};

TEST_F(ReturningPlayers, GetACaseAfterDaysAwayOrAnUpdate) {
  const struct {
    int daysAway = 0;
    const char* lastVersion = "1.8";      // "0": none
    std::set<std::string> possibleCases;  // one of them is drawn; none: the player gets no case
  } players[] = {
      {.daysAway = 0, .possibleCases = {}}, {.daysAway = 2, .possibleCases = {}},
      {.daysAway = 5, .possibleCases = {"Returning_01"}}, {.daysAway = 20, .possibleCases = {"Returning_01", "Returning_02"}},
      {.daysAway = 40, .possibleCases = {"Returning_02", "Returning_03"}}, {.lastVersion = "0", .possibleCases = {}},
      {.lastVersion = "1.0", .possibleCases = {"UpdateApp"}},
      {.lastVersion = "1.3", .possibleCases = {}},  // later versions have no reward, see UpdateAppRewards.tsv
  };
  for (auto& [daysAway, lastVersion, possibleCases] : players) {
    SCOPED_TRACE(testing::Message() << daysAway << " days after playing version " << lastVersion);
    engine::Reset();
    User().TutorialData().SetAllTutorialsAsCompleted();
    UserStatsData& stats = User().StatsData();
    const int64_t lastPlayed = DaysAgo(daysAway);
    std::set<std::string> cases;
    for (int draws = 0; draws < 20; ++draws) {
      stats.ParseStatsData(Value::Map{{"lastPlayed", lastPlayed}, {"lastVersion", lastVersion}});
      EXPECT_EQ(stats.CheckVersionAndReturningRewards(), !possibleCases.empty());
      if (stats.PendingVersionUpdateReward()) cases.insert(stats.PendingVersionUpdateReward()->id);
      else if (stats.PendingUserReturnedReward()) cases.insert(stats.PendingUserReturnedReward()->id);
      stats.SetVersionUpdateRewardClaimed();
      stats.SetUserReturnedRewardClaimed();
    }
    EXPECT_EQ(cases, possibleCases);
  }
}

// Players who return after some days get a case. The date of their last visit is kept until they have it, so that they still get
// the case if the server refuses it at first.
TEST_F(ReturningPlayers, CountAsAwayUntilTheyHaveTheirCase) {
  User().TutorialData().SetAllTutorialsAsCompleted();
  UserStatsData& stats = User().StatsData();
  for (const int daysAway : {0, 5}) {
    const int64_t lastPlayed = DaysAgo(daysAway);
    stats.ParseStatsData(Value::Map{{"lastPlayed", lastPlayed}, {"lastVersion", "1.8"}});
    const bool hasPendingCase = stats.CheckVersionAndReturningRewards();
    const bool keepsDate = stats.LastDatePlayed() == lastPlayed;
    EXPECT_EQ(hasPendingCase, daysAway == 5);
    EXPECT_EQ(keepsDate, hasPendingCase) << daysAway << " days";
  }
}

TEST_F(ReturningPlayers, DoNotGetThePendingCaseOfAnother) {
  User().TutorialData().SetAllTutorialsAsCompleted();
  UserStatsData& stats = User().StatsData();
  for (auto [daysAway, lastVersion] : {std::pair{40, "1.8"}, {0, "1.0"}}) {  // away for long; after an update
    stats.ParseStatsData(Value::Map{{"lastPlayed", DaysAgo(daysAway)}, {"lastVersion", lastVersion}});
    EXPECT_TRUE(stats.CheckVersionAndReturningRewards());
    stats.DeleteLocalCache();  // this also happens when another player signs in
    EXPECT_FALSE(stats.PendingVersionUpdateReward());
    EXPECT_FALSE(stats.PendingUserReturnedReward());
  }
}

TEST_F(ReturningPlayers, GetNoCaseDuringTheTutorial) {
  User().StatsData().ParseStatsData(Value::Map{{"lastPlayed", DaysAgo(40)}, {"lastVersion", "1.8"}});
  EXPECT_FALSE(User().StatsData().CheckVersionAndReturningRewards());
}
