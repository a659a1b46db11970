#pragma once
#include "game/data/DData.h"

// A level of the player.
class DUserLevel : public DData {
 public:
  int level = 0;             // from 1
  int levelTier = 0;         // group of levels with the same cash for races, from 1
  int totalToNextLevel = 0;  // total points at which the next level begins

  int TotalToReachLevel() const;  // total points at which this level begins
  int DeltaToNextLevel() const { return totalToNextLevel - TotalToReachLevel(); }

  static Row<DUserLevel> GetLevelData(int level);  // the row of a level, or of the nearest existing one
  static int GetLevelFromRawPoints(int points);    // points: the player's total
  static Row<DUserLevel> GetLevelDataFromPoints(int points) { return GetLevelData(GetLevelFromRawPoints(points)); }
  static bool IsMaxLevel(int level);

  // ---- not called by the game yet
  float GetNormalisedProgress(int points) const;  // 0 to 1 within the level
  // Converts points from the beginning of the given level on.
  int GetPointsFromNormalised(float normProgress) const;
  static int GetLevelFromPoints(Row<DUserLevel> level, int points) {
    return GetLevelFromRawPoints(points + level->TotalToReachLevel());
  }
};
