#pragma once
#include "game/data/races/DRace.h"

// The race of a mission. The mission's difficulty interpolates between the min and max of each value, and the result replaces the
// value in DRace. For example, a difficulty of 0.5 and 3 to 7 takedowns make requiredTakedowns 5.
class DMissionRace : public DRace {
 public:
  bool isActive = false;          // unused
  float minDamageLimit = 0;       // 0 to 1
  float maxDamageLimit = 0;       // 0 to 1
  int opponentRelativePIMin = 0;  // despite the name, the range for the race's aiDifficulity; see DRace
  int opponentRelativePIMax = 0;
  float minTimeLimit = 0;  // s
  float maxTimeLimit = 0;  // s
  float minAirTime = 0;    // s
  float maxAirTime = 0;    // s
  int minTakedowns = 0;
  int maxTakedowns = 0;
  int minDestruction = 0;  // points
  int maxDestruction = 0;
  float minAIShortcutChance = 0;  // 0 to 1
  float maxAIShortcutChance = 0;  // 0 to 1
  int minCivilianTraffic = 0;     // range for the race's civilianMax
  int maxCivilianTraffic = 0;
  int minRandomOpponents = 0;
  int maxRandomOpponents = 0;

  // For code that shows missions before their races are prepared: these functions also recognise opponents and goals that only have
  // a min and a max until SetMissionParameters sets them. Caution: a Row<DRace> calls the IsMode… functions of DRace instead.
  bool HasOpponents() const override { return !opponents.empty() || (minRandomOpponents > 0 && maxRandomOpponents > 0); }
  bool IsModeTakedown() const { return DRace::IsModeTakedown() || (minTakedowns > 0 && maxTakedowns > 0); }
  bool IsModeTimeTrial() const { return timeLimit > 0 || (minTimeLimit > 0 && maxTimeLimit > 0); }
  bool IsModeAirtime() const { return DRace::IsModeAirtime() || (minAirTime > 0 && maxAirTime > 0); }
  bool IsModeDestruction() const { return DRace::IsModeDestruction() || (minDestruction > 0 && maxDestruction > 0); }
  int GetRaceRequiredAmount() const;  // the race's goal, in the unit of its mode; 0: the goal is a placement

  // Sets the goals in this row, and seeds the random numbers with which the race is prepared. Does nothing if difficulty and seed
  // are the same as in the last call. normDifficulty: 0 to 1; seed: -1 for a random one; raceIdealPI: becomes IdealPI, see DRace.
  void SetMissionParameters(float normDifficulty, int seed, int raceIdealPI);

 private:
  // Arguments of the last call of SetMissionParameters; initially a difficulty that no call has
  int lastSeed = -1;
  float lastDifficulty = -1;
};
