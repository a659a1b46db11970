#pragma once
#include "data/missions/DMissionDialogueSet.h"
#include "data/missions/DMissionRace.h"
#include "data/missions/DMissionTdCondition.h"
#include "data/races/DGameMode.h"

// An objective that pays gold, stars and cards: win one race, play a mode, or reach a goal while racing.
class DMission : public DGameMode {
 public:
  ENUM_IN_CLASS(eMissionType, Any = -1, RaceMission, GameModeMission, GoalMission)
  ENUM_IN_CLASS(eGoalCondition, OpenCase = -100, OpenMissionCase = -99, UpgradeCar = -98, CustomiseCar = -97, None = -1, NULL_ = -1,
                WinRace = -1, VersusPoints = 0, WinCarChallenge, DriftTime, AirTime, BoostTime, Takedowns, DistanceDriven, Destruction,
                CloseCalls, WinRaceConsecutive, PerfectStart, Checkpoints, TakedownConditional, TakedownPoints, TakedownCombo,
                FuryModeTakedowns, FuryModeActivate)

  float minDifficultyLevel = 0, maxDifficultyLevel = 0;                // offered between them; both 0: always
  float chanceOfOccurring = 0;                         // weight among the candidates
  Row<DMissionDialogueSet> dialogue;
  Row<DMissionPanel> missionPanel;
  std::string objectiveCharacter;                      // id
  Row<DMissionRace> race;
  std::string gameMode;                                // id
  eGoalCondition condition = eGoalCondition::None;
  int goalRequirementMin = 0, goalRequirementMax = 0;
  bool singleRaceGoal = false;                         // to be reached in one race
  float damageLimit = 0;
  Row<DMissionTdCondition> takedownCondition;
  float randomCarRestriction = 0;                      // chance of one
  int goldMin = 0, goldMax = 0, starsMin = 0, starsMax = 0, cardsMin = 0, cardsMax = 0;
  eRarity cardsRarity = eRarity::Common;
};
