#include "game/data/missions/DMissionRace.h"
#include "core/RandomNorv.h"

int DMissionRace::GetRaceRequiredAmount() const {
  switch (raceMode) {
    case eRaceMode::TimeTrial: return int(std::floor(timeLimit));
    case eRaceMode::Collection: return requiredItemCollectionCount;
    case eRaceMode::Takedown: return requiredTakedowns;
    case eRaceMode::Airtime: return int(std::floor(requiredAirTime));
    case eRaceMode::Destruction: return destructionTarget;
    default: return 0;
  }
}

// These functions set a value between min and max, according to the difficulty. If the sheet has no min, the value stays.
static void Interpolate(float min, float max, float difficulty, float& value) {
  if (min > 0) value = engine::Lerp(min, max, difficulty);
}
template <class T> static void InterpolateRoundedDown(float min, float max, float difficulty, T& value) {
  if (min > 0) value = T(std::floor(engine::Lerp(min, max, difficulty)));
}

void DMissionRace::SetMissionParameters(float normDifficulty, int seed, int raceIdealPI) {
  if (seed == lastSeed && engine::Approximately(normDifficulty, lastDifficulty)) return;
  lastSeed = seed;
  lastDifficulty = normDifficulty;
  // This function draws no random numbers, but the code that prepares the race afterwards does.
  if (seed == -1) RandomNorv::InitState();
  else RandomNorv::InitState(seed);
  Interpolate(minDamageLimit, maxDamageLimit, normDifficulty, damageLimit);
  InterpolateRoundedDown(minTakedowns, maxTakedowns, normDifficulty, requiredTakedowns);
  InterpolateRoundedDown(minTimeLimit, maxTimeLimit, normDifficulty, timeLimit);
  InterpolateRoundedDown(minAirTime, maxAirTime, normDifficulty, requiredAirTime);
  InterpolateRoundedDown(minDestruction, maxDestruction, normDifficulty, destructionTarget);
  // Despite their names, these two columns contain the difficulty of the opponents.
  InterpolateRoundedDown(opponentRelativePIMin, opponentRelativePIMax, normDifficulty, aiDifficulity);
  Interpolate(minAIShortcutChance, maxAIShortcutChance, normDifficulty, AIShortcutChance);
  InterpolateRoundedDown(minCivilianTraffic, maxCivilianTraffic, normDifficulty, civilianMax);
  InterpolateRoundedDown(minRandomOpponents, maxRandomOpponents, normDifficulty, numberOfOpponents);
  IdealPI = raceIdealPI;
}
