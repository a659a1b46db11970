#pragma once
#include "data/races/DRace.h"

// The race of a mission. Where it has a Min and a Max, the mission's difficulty chooses between them.
class DMissionRace : public DRace {
 public:
  bool isActive = false;
  float minDamageLimit = 0, maxDamageLimit = 0;
  int opponentRelativePIMin = 0, opponentRelativePIMax = 0;
  float minTimeLimit = 0, maxTimeLimit = 0, minAirTime = 0, maxAirTime = 0;            // s
  int minTakedowns = 0, maxTakedowns = 0, minDestruction = 0, maxDestruction = 0;
  float minAIShortcutChance = 0, maxAIShortcutChance = 0;
  int minCivilianTraffic = 0, maxCivilianTraffic = 0, minRandomOpponents = 0, maxRandomOpponents = 0;
};
