#include "game/data/sheets/common/Levels.h"

static const auto& Levels() { return Data_Common::Levels(); }
static Row<DUserLevel> Last() { return Levels().Item(Levels().Length() - 1); }

int DUserLevel::TotalToReachLevel() const { return level <= 1 ? 0 : GetLevelData(level - 1)->totalToNextLevel; }

float DUserLevel::GetNormalisedProgress(int points) const {
  return engine::Clamp01(float(points - TotalToReachLevel()) / float(DeltaToNextLevel()));
}
int DUserLevel::GetPointsFromNormalised(float normProgress) const {
  return TotalToReachLevel() + int(std::floor(float(DeltaToNextLevel()) * normProgress));
}

Row<DUserLevel> DUserLevel::GetLevelData(int level) { return Levels().Item(engine::Clamp(level, 1, Levels().Length()) - 1); }

int DUserLevel::GetLevelFromRawPoints(int points) {
  for (Row<DUserLevel> row : Levels())
    if (points < row->totalToNextLevel) return row->level;
  return Last()->level;
}

bool DUserLevel::IsMaxLevel(int level) { return level >= Last()->level; }
