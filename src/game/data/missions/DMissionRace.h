#pragma once
#include <optional>
#include "game/data/races/DRace.h"

// The race of a mission. It adapts to the mission's difficulty: with a difficulty of 0.5, minTakedowns 3 and maxTakedowns 7 set
// requiredTakedowns, a column of DRace, to 5.
class DMissionRace : public DRace {
 public:
  // ---- ranges of columns of DRace. A min applies at the lowest difficulty, a max at the highest, so a min can be the larger one.
  // If the min is 0, the column of DRace stays as it is.
  int minTakedowns = 0;
  int maxTakedowns = 0;
  float minTimeLimit = 0;  // s
  float maxTimeLimit = 0;
  float minAirTime = 0;  // s
  float maxAirTime = 0;
  int minDestruction = 0;  // points
  int maxDestruction = 0;
  float minDamageLimit = 0;  // multiples of the full health, rounded down; 0 means no limit
  float maxDamageLimit = 0;

  int minRandomOpponents = 0;  // for numberOfOpponents
  int maxRandomOpponents = 0;
  int opponentRelativePIMin = 0;  // despite the name, for aiDifficulity
  int opponentRelativePIMax = 0;
  float minAIShortcutChance = 0;  // 0 to 1
  float maxAIShortcutChance = 0;
  int minCivilianTraffic = 0;  // for civilianMax
  int maxCivilianTraffic = 0;

  bool isActive = false;  // unused

  // Sets the columns of DRace for a mission, and seeds the random numbers with which the race is prepared. Does nothing if
  // difficulty and seed are the same as in the last call. normDifficulty: 0 to 1; seed: -1 for a random one; raceIdealPI: becomes
  // IdealPI.
  void SetMissionParameters(float normDifficulty, int seed, int raceIdealPI);

  // ---- for code that shows missions before SetMissionParameters: these functions also recognise goals and opponents that only
  // have a range yet. Caution: a Row<DRace> calls the IsMode… functions of DRace instead, since they aren't virtual.
  bool HasOpponents() const override { return !opponents.empty() || (minRandomOpponents > 0 && maxRandomOpponents > 0); }
  bool IsModeTakedown() const { return DRace::IsModeTakedown() || (minTakedowns > 0 && maxTakedowns > 0); }
  bool IsModeTimeTrial() const { return timeLimit > 0 || (minTimeLimit > 0 && maxTimeLimit > 0); }
  bool IsModeAirtime() const { return DRace::IsModeAirtime() || (minAirTime > 0 && maxAirTime > 0); }
  bool IsModeDestruction() const { return DRace::IsModeDestruction() || (minDestruction > 0 && maxDestruction > 0); }

  // Returns the amount to reach, in the unit of the race mode; 0 if the goal is a placement.
  int GetRaceRequiredAmount() const;

 private:
  // Arguments of the last call of SetMissionParameters; empty before the first one
  std::optional<int> lastSeed;
  float lastDifficulty = 0;
};
