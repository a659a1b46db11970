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
  // The first four goals are reached outside of races. WinRace has the same value as None, since missions without another goal are
  // done by winning; NULL_ is the name of None in the data sheets. WinCarChallenge: completes a series. TakedownConditional: see
  // takedownCondition.
  // clang-format off
  ENUM_IN_CLASS(eGoalCondition,
      OpenCase = -100, OpenMissionCase = -99, UpgradeCar = -98, CustomiseCar = -97,
      None = -1, NULL_ = -1, WinRace = -1,
      VersusPoints = 0, WinCarChallenge, DriftTime, AirTime, BoostTime, Takedowns, DistanceDriven, Destruction, CloseCalls,
      WinRaceConsecutive, PerfectStart, Checkpoints, TakedownConditional, TakedownPoints, TakedownCombo, FuryModeTakedowns,
      FuryModeActivate)
  // clang-format on

  // Difficulties (0 to 1) between which the mission is offered. Both 0: always.
  float minDifficultyLevel = 0;
  float maxDifficultyLevel = 0;
  float chanceOfOccurring = 0;  // weight in the random choice
  Row<DMissionDialogueSet> dialogue;
  Row<DMissionPanel> missionPanel;  // pictures behind the mission's texts
  std::string objectiveCharacter;   // character id
  Row<DMissionRace> race;
  std::string gameMode;  // game mode id
  eGoalCondition condition = eGoalCondition::None;
  // Amount to reach, in the unit of the condition, such as s for AirTime.
  int goalRequirementMin = 0;                  // at the lowest difficulty
  int goalRequirementMax = 0;                  // at the highest difficulty
  bool singleRaceGoal = false;                 // the goal must be reached within one race
  float damageLimit = 0;                       // share of the car's health that may be lost; 0 means no limit
  Row<DMissionTdCondition> takedownCondition;  // which takedowns count
  float randomCarRestriction = 0;              // probability of a car restriction
  // Rewards: Min at the lowest difficulty, Max at the highest.
  int goldMin = 0;
  int goldMax = 0;
  int starsMin = 0;
  int starsMax = 0;
  int cardsMin = 0;
  int cardsMax = 0;
  eRarity cardsRarity = eRarity::Common;

  eMissionType MissionType = eMissionType::GoalMission;  // derived from the columns
  Row<DMissionArc> missionArc;                           // story arc, or null
  Row<DMissionArcChapter> missionArcChapter;
  engine::Shared<MissionData> currentMissionData;  // the player's mission for which the race was last configured

  void Init() override;
  eGameMode GameMode() const override { return eGameMode::Mission; }
  static Row<DMission> GetMission(const std::string& missionID);  // searches all kinds of missions; null if not found
  bool IsRandomMission() const;
  bool IsStoryMission() const;
  bool IsFillerMission() const;
  bool IsBossMission() const;
  bool IsTutorialMission() const;

  bool HasDifficultyLimit() const { return minDifficultyLevel > 0 || maxDifficultyLevel > 0; }
  bool IsWithinDifficultyRange(float difficulty) const {
    return !HasDifficultyLimit() || (minDifficultyLevel <= difficulty && difficulty <= maxDifficultyLevel);
  }
  // Returns true if the progress can decrease: a lost race resets the count of consecutive wins to 0.
  bool AllowLoweringScore() const { return condition == eGoalCondition::WinRaceConsecutive; }
  std::string ObjectiveSplit() const;  // the objective from the text, or the description if it has none

  // Adapts the race to the player's mission: difficulty, seed and allowed cars.
  void SetMissionParameters(engine::Shared<MissionData> missionData);
  void UpdateMissionProgress(const MissionProgressData& progressData) override;
  bool IsDoneByWinning();  // true if winning the current race completes the mission
  bool WouldWinningGiveCase(Row<DRace>, bool /*firstWin*/, int /*racePosition*/) override { return false; }

  // ---- not called by the game yet
  float GetRaceDifficulty(Row<DRace>) const;
  int GetRaceSeed(Row<DRace>) const;  // -1 if unset
};
