#pragma once
#include "game/data/races/DRace.h"

// The race of a mission. Values with a Min and a Max are interpolated by the mission's difficulty.
class DMissionRace : public DRace {
 public:
  bool isActive = false;
  float minDamageLimit = 0, maxDamageLimit = 0;
  int opponentRelativePIMin = 0, opponentRelativePIMax = 0;
  float minTimeLimit = 0, maxTimeLimit = 0, minAirTime = 0, maxAirTime = 0;  // s
  int minTakedowns = 0, maxTakedowns = 0, minDestruction = 0, maxDestruction = 0;
  float minAIShortcutChance = 0, maxAIShortcutChance = 0;
  int minCivilianTraffic = 0, maxCivilianTraffic = 0, minRandomOpponents = 0, maxRandomOpponents = 0;

  // Goals with a Min and a Max count even before SetMissionParameters has set them.
  bool HasOpponents() const override { return !opponents.empty() || (minRandomOpponents > 0 && maxRandomOpponents > 0); }
  bool IsModeTakedown() const { return DRace::IsModeTakedown() || (minTakedowns > 0 && maxTakedowns > 0); }
  bool IsModeTimeTrial() const { return timeLimit > 0 || (minTimeLimit > 0 && maxTimeLimit > 0); }
  bool IsModeAirtime() const { return DRace::IsModeAirtime() || (minAirTime > 0 && maxAirTime > 0); }
  bool IsModeDestruction() const { return DRace::IsModeDestruction() || (minDestruction > 0 && maxDestruction > 0); }
  int GetRaceRequiredAmount() const;  // in the unit of the race mode; 0: a placement

  // normDifficulty: 0 to 1. Does nothing if difficulty and seed are the same as in the last call.
  void SetMissionParameters(float normDifficulty, int seed, int raceIdealPI);

 private:
  int lastSeed = -1;
  float lastDifficulty = -1;
};
