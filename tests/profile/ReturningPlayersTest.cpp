// Players get a case when they return after some days, or after an update of the game.
#include "core/UnbiasedTime.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Player.h"

struct ReturningPlayers : Player {
  static constexpr const char* currentVersion = "1.8";

  ReturningPlayers() { User().TutorialData().SetAllTutorialsAsCompleted(); }
  static UserStatsData& Stats() { return User().StatsData(); }

  // Returns the time this many days ago, in ticks.
  static int64_t DaysAgo(int days) {
    constexpr int64_t minute = 60, day = 24 * 60 * minute;  // s
    const int64_t seconds = days * day + minute;            // the last day must be complete
    return UnbiasedTime::Now() - seconds * engine::Clock::TicksPerSecond;
  }
  // Starts the game again after this many days. Returns whether the player gets a case.
  static bool ReturnAfter(int days, const char* lastVersion = currentVersion) {
    Stats().ParseStatsData(Value::Map{{"lastPlayed", DaysAgo(days)}, {"lastVersion", lastVersion}});
    return Stats().CheckVersionAndReturningRewards();
  }
};

TEST_F(ReturningPlayers, GetABetterCaseAfterMoreDays) {
  // The possible cases after so many days. One of them is drawn.
  const std::pair<int, std::set<std::string>> possibleCases[] = {
      {0, {}},
      {2, {}},
      {5, {"Returning_01"}},
      {20, {"Returning_01", "Returning_02"}},
      {40, {"Returning_02", "Returning_03"}},
  };
  for (auto& [days, expectedCases] : possibleCases) {
    std::set<std::string> drawnCases;
    for (int draws = 0; draws < 20; ++draws) {
      if (ReturnAfter(days)) drawnCases.insert(Stats().PendingUserReturnedReward()->id);
      Stats().SetUserReturnedRewardClaimed();
    }
    EXPECT_EQ(drawnCases, expectedCases) << "after " << days << " days";
  }
}

TEST_F(ReturningPlayers, GetACaseAfterAnUpdate) {
  EXPECT_FALSE(ReturnAfter(/*days=*/0, /*lastVersion=*/"0")) << "the player is new";
  EXPECT_FALSE(ReturnAfter(/*days=*/0, /*lastVersion=*/"1.3")) << "UpdateAppRewards.tsv has no reward for later versions";
  EXPECT_TRUE(ReturnAfter(/*days=*/0, /*lastVersion=*/"1.0"));
  EXPECT_EQ(Stats().PendingVersionUpdateReward()->id, "UpdateApp");
}

// The date of the last visit is kept, so that players still get their case if the server refuses it at first.
TEST_F(ReturningPlayers, CountAsAwayUntilTheyHaveTheirCase) {
  EXPECT_FALSE(ReturnAfter(0));
  EXPECT_EQ(Stats().LastDatePlayed(), UnbiasedTime::Now());
  EXPECT_TRUE(ReturnAfter(5));
  EXPECT_EQ(Stats().LastDatePlayed(), DaysAgo(5));
}

TEST_F(ReturningPlayers, DoNotGetThePendingCaseOfAnother) {
  for (const auto& [days, lastVersion] : {std::pair{40, currentVersion}, {0, "1.0"}}) {  // away for long; after an update
    EXPECT_TRUE(ReturnAfter(days, lastVersion));
    Stats().DeleteLocalCache();  // this also happens when another player signs in
    EXPECT_FALSE(Stats().PendingVersionUpdateReward());
    EXPECT_FALSE(Stats().PendingUserReturnedReward());
  }
}

TEST_F(ReturningPlayers, GetNoCaseDuringTheTutorial) {
  User().TutorialData().ResetTutorialProgress();
  EXPECT_FALSE(ReturnAfter(40));
}
