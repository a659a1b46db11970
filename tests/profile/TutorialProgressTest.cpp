#include "game/data/missions/DTutorialMissionSet.h"
#include "game/profile/UserTutorialData.h"
#include "tests/profile/Missions.h"

struct TutorialProgress : Player {};

// Set_Tobrel is the previous version of the tutorials. Players who had nearly finished it needn't play the current one.
TEST_F(TutorialProgress, PlayersOfThePreviousVersionStartAgainUnlessTheyHadNearlyFinished) {
  constexpr int complete = UserTutorialData::TutorialCompleteValue;
  const struct {
    Value::Map storedProgress;
    const char* missionSet;
    int trainingProgress;
    bool isRestricted;  // whether the player can only play the tutorials
  } players[] = {
      {.storedProgress = {}, .missionSet = "Set_Version2", .trainingProgress = 0, .isRestricted = true},
      // A player of the current version, whose progress stays.
      {.storedProgress = {{"Training", complete}, {"VersusRace1", complete}},
          .missionSet = "Set_Version2",
          .trainingProgress = complete,
          .isRestricted = true},
      // Nearly finished, and not yet nearly finished.
      {.storedProgress = {{"tutorialMissionSet", "Set_Tobrel"}, {"Training", 3}, {"DailyDistance", 5}},
          .missionSet = "Set_Tobrel",
          .trainingProgress = complete,
          .isRestricted = false},
      {.storedProgress = {{"tutorialMissionSet", "Set_Tobrel"}, {"Training", 3}, {"DailyDistance", 4}},
          .missionSet = "Set_Version2",
          .trainingProgress = 0,
          .isRestricted = true},
  };
  for (auto& [storedProgress, missionSet, trainingProgress, isRestricted] : players) {
    const std::string tutorial = engine::WriteJson(storedProgress);
    SCOPED_TRACE(tutorial);
    User().DeleteLocalCache();  // another player begins
    StartWith(Value::Map{{"data", Value::Map{{"tutorial", tutorial}}}});
    UserTutorialData& tutorials = User().TutorialData();
    EXPECT_EQ(tutorials.TutorialMissionSet()->id, missionSet);
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Training), trainingProgress);
    EXPECT_EQ(tutorials.IsInRestrictedTutorial(), isRestricted);
  }
}

TEST_F(TutorialProgress, VersusPointsUnlockTheMissions) {
  for (const int points : {Missions::pointsForMissions - 1, Missions::pointsForMissions}) {
    const Value standing = Value::Map{{"league", "Versus_4p_League01"}, {"score", points}};
    StartWith(Value::Map{{"versus", Value::Map{{"Versus_4p", standing}}}});
    EXPECT_EQ(UserTutorialData::AreMissionsUnlocked(), points == Missions::pointsForMissions);
  }
}
