/*
 * Converts between points and levels with the thresholds in the sheet Levels. Rows are found by
 * position, level 1 at index 0, so the levels must have no gaps.
 */
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/common/Levels.h"

static const auto& Levels() { return Data_Common::Levels(); }  // in ascending order, from level 1
static int HighestLevel() { return Levels().Length(); }

int DUserLevel::TotalToReachLevel() const { return level <= 1 ? 0 : GetLevelData(level - 1)->totalToNextLevel; }

Row<DUserLevel> DUserLevel::GetLevelData(int level) { return Levels().Item(engine::Clamp(level, 1, HighestLevel()) - 1); }

// A threshold already belongs to the next level: if the first row's totalToNextLevel is 100, 99
// points give level 1 and 100 give level 2.
int DUserLevel::GetLevelFromRawPoints(int points) {
  for (Row<DUserLevel> row : Levels())
    if (points < row->totalToNextLevel) return row->level;
  return HighestLevel();
}

bool DUserLevel::IsMaxLevel(int level) { return level >= HighestLevel(); }

// ---- not called by the game yet

float DUserLevel::GetNormalisedProgress(int points) const {
  return engine::Clamp01(float(points - TotalToReachLevel()) / float(DeltaToNextLevel()));
}

int DUserLevel::GetPointsFromNormalised(float normProgress) const {
  return TotalToReachLevel() + int(std::floor(float(DeltaToNextLevel()) * normProgress));
}
