/*
 * Tests which tutorials players still have to do, depending on the progress that the server sends
 * at the start of a session. The progress decides on the set of tutorial missions and on whether
 * the player is restricted to tutorials; points in versus races unlock the missions.
 */
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Missions.h"

struct TutorialProgress : Player {
  static constexpr int complete = UserTutorialData::TutorialCompleteValue;

  static UserTutorialData& Tutorials() { return User().TutorialData(); }
  // Starts a session of a player with this progress: the step that each tutorial has reached.
  void StartWithProgress(const Value::Map& progress) {
    // The progress is a text that contains JSON, not a nested object, so it is written with
    // WriteJson before it is put into the session's data.
    StartWith(Value::Map{{"data", Value::Map{{"tutorial", engine::WriteJson(progress)}}}});
  }
};

TEST_F(TutorialProgress, NewPlayersCanOnlyPlayTheTutorials) {
  StartWithProgress({});
  EXPECT_EQ(Tutorials().TutorialMissionSet()->id, "Set_Version2");
  EXPECT_EQ(Tutorials().GetTutorialProgress(Tutorial::Training), 0);
  EXPECT_TRUE(Tutorials().IsInRestrictedTutorial());
}

// Two finished tutorials aren't enough to lift the restriction.
TEST_F(TutorialProgress, IsKeptBetweenSessions) {
  StartWithProgress({{"Training", complete}, {"VersusRace1", complete}});
  EXPECT_EQ(Tutorials().TutorialMissionSet()->id, "Set_Version2");
  EXPECT_TRUE(Tutorials().IsTutorialCompleted(Tutorial::Training));
  EXPECT_TRUE(Tutorials().IsInRestrictedTutorial());
}

TEST_F(TutorialProgress, VersusPointsUnlockTheMissions) {
  // The last value that is too low, then the first that suffices, so the limit itself already
  // unlocks the missions.
  for (const int points : {Missions::pointsForMissions - 1, Missions::pointsForMissions}) {
    const Value standing = Value::Map{{"league", "Versus_4p_League01"}, {"score", points}};
    StartWith(Value::Map{{"versus", Value::Map{{"Versus_4p", standing}}}});
    EXPECT_EQ(UserTutorialData::AreMissionsUnlocked(), points == Missions::pointsForMissions);
  }
}

// ---- players of the previous version: it had other tutorials, and the last tutorial was DailyDistance

TEST_F(TutorialProgress, NearlyFinishedPlayersOfThePreviousVersionNeedNoMoreTutorials) {
  // Step 5 of DailyDistance is enough to keep the old set, whereas step 4 in the next test isn't.
  // Training then counts as completed, although the server only sent step 3.
  StartWithProgress({{"tutorialMissionSet", "Set_Tobrel"}, {"Training", 3}, {"DailyDistance", 5}});
  EXPECT_EQ(Tutorials().TutorialMissionSet()->id, "Set_Tobrel");
  EXPECT_TRUE(Tutorials().IsTutorialCompleted(Tutorial::Training));
  EXPECT_FALSE(Tutorials().IsInRestrictedTutorial());
}

TEST_F(TutorialProgress, OtherPlayersOfThePreviousVersionStartAgain) {
  // The old progress is dropped along with the old set: Training goes from step 3 back to 0.
  StartWithProgress({{"tutorialMissionSet", "Set_Tobrel"}, {"Training", 3}, {"DailyDistance", 4}});
  EXPECT_EQ(Tutorials().TutorialMissionSet()->id, "Set_Version2");
  EXPECT_EQ(Tutorials().GetTutorialProgress(Tutorial::Training), 0);
  EXPECT_TRUE(Tutorials().IsInRestrictedTutorial());
}
