#pragma once
#include "game/data/DData.h"

// A level of the player, who reaches it by points for upgrades of cars.
class DUserLevel : public DData {
 public:
  int level = 0;             // from 1
  int levelTier = 0;         // from 1; all levels of a tier earn the same cash in races
  int totalToNextLevel = 0;  // total points at which the next level begins

  int TotalToReachLevel() const;  // total points at which this level begins
  int DeltaToNextLevel() const { return totalToNextLevel - TotalToReachLevel(); }

  static Row<DUserLevel> GetLevelData(int level);  // the row of a level, or of the nearest existing one
  static int GetLevelFromRawPoints(int points);    // points: the player's total
  static Row<DUserLevel> GetLevelDataFromPoints(int points) { return GetLevelData(GetLevelFromRawPoints(points)); }
  static bool IsMaxLevel(int level);

  // ---- not called by the game yet
  // These two functions convert between the player's total points and the progress within this level, from 0 to 1.
  float GetNormalisedProgress(int points) const;
  int GetPointsFromNormalised(float normProgress) const;
  // points: those collected since the given level began.
  static int GetLevelFromPoints(Row<DUserLevel> level, int points) {
    return GetLevelFromRawPoints(points + level->TotalToReachLevel());
  }
};
