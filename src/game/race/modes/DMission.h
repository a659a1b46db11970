#pragma once
#include <string>
#include <vector>
#include "game/data/missions/DMissionDialogueSet.h"
#include "game/data/missions/DMissionRace.h"
#include "game/data/missions/DMissionTdCondition.h"
#include "game/race/modes/DGameMode.h"

class DMissionArc;
class DMissionArcChapter;
class MissionData;

// An objective that rewards gold, stars and cards: win a certain race, play a game mode, or reach a goal while racing. Its text has
// the parts name|description|objective. The player's progress is in MissionData.
class DMission : public DGameMode {
 public:
  ENUM_IN_CLASS(eMissionType, Any = -1, RaceMission, GameModeMission, GoalMission)
  // clang-format off
  ENUM_IN_CLASS(eGoalCondition,
      // goals outside of races
      OpenCase = -100, OpenMissionCase = -99, UpgradeCar = -98, CustomiseCar = -97,
      // winning the race, which missions without another goal require; an empty cell of the data sheets is read as NULL
      None = -1, NULL_ = -1, WinRace = -1,
      // goals in races. WinCarChallenge: complete a series. TakedownConditional: see takedownCondition.
      VersusPoints = 0, WinCarChallenge, DriftTime, AirTime, BoostTime, Takedowns, DistanceDriven, Destruction, CloseCalls,
      WinRaceConsecutive, PerfectStart, Checkpoints, TakedownConditional, TakedownPoints, TakedownCombo, FuryModeTakedowns,
      FuryModeActivate)
  // clang-format on

  // ---- columns: when the mission is offered
  // Difficulties (0 to 1) between which the mission is offered. Both 0: always.
  float minDifficultyLevel = 0;
  float maxDifficultyLevel = 0;
  float chanceOfOccurring = 0;  // weight in the random choice

  // ---- columns: how the mission is presented
  Row<DMissionDialogueSet> dialogue;
  Row<DMissionPanel> missionPanel;  // pictures behind the mission's texts
  std::string objectiveCharacter;   // character id

  // ---- columns: the goal
  Row<DMissionRace> race;  // the race to win, or null
  std::string gameMode;    // id of the game mode to play, or empty
  eGoalCondition condition = eGoalCondition::None;
  // Amount to reach, in the unit of the condition, such as s for AirTime.
  int goalRequirementMin = 0;                  // at the lowest difficulty
  int goalRequirementMax = 0;                  // at the highest difficulty
  bool singleRaceGoal = false;                 // the goal must be reached within one race
  float damageLimit = 0;                       // share of the car's health that may be lost; 0 means no limit
  Row<DMissionTdCondition> takedownCondition;  // which takedowns count
  float randomCarRestriction = 0;              // probability of a car restriction

  // ---- columns: the reward. Min at the lowest difficulty, Max at the highest.
  int goldMin = 0;
  int goldMax = 0;
  int starsMin = 0;
  int starsMax = 0;
  int cardsMin = 0;
  int cardsMax = 0;
  eRarity cardsRarity = eRarity::Common;

  // ---- derived from the columns, and from those of the story's arcs
  eMissionType MissionType = eMissionType::GoalMission;
  Row<DMissionArc> missionArc;  // the story arc that contains the mission, or null
  Row<DMissionArcChapter> missionArcChapter;

  void Init() override;
  eGameMode GameMode() const override { return eGameMode::Mission; }
  static Row<DMission> GetMission(const std::string& missionID);  // searches all kinds of missions; null if not found
  bool IsRandomMission() const;
  bool IsStoryMission() const;
  bool IsFillerMission() const;
  bool IsBossMission() const;
  bool IsTutorialMission() const;

  // ---- the rules of this row
  bool HasDifficultyLimit() const { return minDifficultyLevel > 0 || maxDifficultyLevel > 0; }
  bool IsWithinDifficultyRange(float difficulty) const {
    return !HasDifficultyLimit() || (minDifficultyLevel <= difficulty && difficulty <= maxDifficultyLevel);
  }
  // Returns true if the progress can decrease: a lost race resets the count of consecutive wins to 0.
  bool AllowLoweringScore() const { return condition == eGoalCondition::WinRaceConsecutive; }
  std::string ObjectiveSplit() const;  // the objective from the text, or the description if it has none

  // ---- the player's mission
  engine::Shared<MissionData> currentMissionData;  // set by SetMissionParameters; null before
  // Adapts the race to the player's mission: difficulty, seed and allowed cars.
  void SetMissionParameters(engine::Shared<MissionData> missionData);
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  bool IsDoneByWinning();  // true if winning the current race completes the mission
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return false; }

  // ---- not called by the game yet
  float GetRaceDifficulty() const;
  int GetRaceSeed() const;  // -1 if unset
};
