#pragma once
#include "game/data/races/DRace.h"

// The race of a mission. Where it has a Min and a Max, the mission's difficulty chooses between them.
class DMissionRace : public DRace {
 public:
  bool isActive = false;
  float minDamageLimit = 0, maxDamageLimit = 0;
  int opponentRelativePIMin = 0, opponentRelativePIMax = 0;
  float minTimeLimit = 0, maxTimeLimit = 0, minAirTime = 0, maxAirTime = 0;  // s
  int minTakedowns = 0, maxTakedowns = 0, minDestruction = 0, maxDestruction = 0;
  float minAIShortcutChance = 0, maxAIShortcutChance = 0;
  int minCivilianTraffic = 0, maxCivilianTraffic = 0, minRandomOpponents = 0, maxRandomOpponents = 0;

  // Those that a mission can set count as soon as it can.
  bool HasOpponents() const override { return !opponents.empty() || (minRandomOpponents > 0 && maxRandomOpponents > 0); }
  bool IsModeTakedown() const { return DRace::IsModeTakedown() || (minTakedowns > 0 && maxTakedowns > 0); }
  bool IsModeTimeTrial() const { return timeLimit > 0 || (minTimeLimit > 0 && maxTimeLimit > 0); }
  bool IsModeAirtime() const { return DRace::IsModeAirtime() || (minAirTime > 0 && maxAirTime > 0); }
  bool IsModeDestruction() const { return DRace::IsModeDestruction() || (minDestruction > 0 && maxDestruction > 0); }
  int GetRaceRequiredAmount() const;  // of what its mode counts; 0: a place

  // normDifficulty: 0 to 1. Done again only when one of the first two changes.
  void SetMissionParameters(float normDifficulty, int seed, int raceIdealPI);

 private:
  int lastSeed = -1;
  float lastDifficulty = -1;
};
