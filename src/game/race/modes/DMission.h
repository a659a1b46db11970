#pragma once
#include "game/data/missions/DMissionDialogueSet.h"
#include "game/data/missions/DMissionRace.h"
#include "game/data/missions/DMissionTdCondition.h"
#include "game/race/modes/DGameMode.h"

class DMissionArc;
class DMissionArcChapter;
class MissionData;

// An objective that pays gold, stars and cards: win one race, play a mode, or reach a goal while racing. Its text has the parts
// name|description|objective. How far the player is with it stands in their MissionData.
class DMission : public DGameMode {
 public:
  ENUM_IN_CLASS(eMissionType, Any = -1, RaceMission, GameModeMission, GoalMission)
  ENUM_IN_CLASS(eGoalCondition, OpenCase = -100, OpenMissionCase = -99, UpgradeCar = -98, CustomiseCar = -97, None = -1, NULL_ = -1,
      WinRace = -1, VersusPoints = 0, WinCarChallenge, DriftTime, AirTime, BoostTime, Takedowns, DistanceDriven, Destruction,
      CloseCalls, WinRaceConsecutive, PerfectStart, Checkpoints, TakedownConditional, TakedownPoints, TakedownCombo,
      FuryModeTakedowns, FuryModeActivate)

  float minDifficultyLevel = 0, maxDifficultyLevel = 0;  // offered between them; both 0: always
  float chanceOfOccurring = 0;                           // weight among the candidates
  Row<DMissionDialogueSet> dialogue;
  Row<DMissionPanel> missionPanel;
  std::string objectiveCharacter;  // id
  Row<DMissionRace> race;
  std::string gameMode;  // id
  eGoalCondition condition = eGoalCondition::None;
  int goalRequirementMin = 0, goalRequirementMax = 0;
  bool singleRaceGoal = false;  // to be reached in one race
  float damageLimit = 0;
  Row<DMissionTdCondition> takedownCondition;
  float randomCarRestriction = 0;  // chance of one
  int goldMin = 0, goldMax = 0, starsMin = 0, starsMax = 0, cardsMin = 0, cardsMax = 0;
  eRarity cardsRarity = eRarity::Common;

  eMissionType MissionType = eMissionType::GoalMission;  // follows from the columns
  Row<DMissionArc> missionArc;                           // the story that it belongs to, if any
  Row<DMissionArcChapter> missionArcChapter;
  engine::Shared<MissionData> currentMissionData;  // the player's one that its race was last set up for

  void Init() override;
  eGameMode GameMode() const override { return eGameMode::Mission; }
  static Row<DMission> GetMission(const std::string& missionID);  // of any kind; none
  bool IsRandomMission() const;
  bool IsStoryMission() const;
  bool IsFillerMission() const;
  bool IsBossMission() const;
  bool IsTutorialMission() const;

  bool HasDifficultyLimit() const { return minDifficultyLevel > 0 || maxDifficultyLevel > 0; }
  bool IsWithinDifficultyRange(float difficulty) const {
    return !HasDifficultyLimit() || (minDifficultyLevel <= difficulty && difficulty <= maxDifficultyLevel);
  }
  bool AllowLoweringScore() const { return condition == eGoalCondition::WinRaceConsecutive; }
  std::string ObjectiveSplit() const;  // else the description

  void SetMissionParameters(engine::Shared<MissionData> missionData);  // makes its race as hard as the player's mission says
  float GetRaceDifficulty(Row<DRace>) const;
  int GetRaceSeed(Row<DRace>) const;  // -1: none
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  bool IsDoneByWinning();  // the race that runs: that is all a race mission asks for
  bool WouldWinningGiveCase(Row<DRace>, bool, int) override { return false; }
};
