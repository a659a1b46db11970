#include "game/data/missions/DMissionRace.h"
#include "core/RandomNorv.h"
#include "core/UnbiasedTime.h"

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

// Interpolates between min and max. Without a min, the value of the sheet stays.
template <class T> static void SetParameter(float min, float max, float norm, T& value) {
  if (min > 0) value = T(std::floor(engine::Lerp(min, max, norm)));
}

void DMissionRace::SetMissionParameters(float normDifficulty, int seed, int raceIdealPI) {
  if (seed == lastSeed && engine::Approximately(normDifficulty, lastDifficulty)) return;
  lastSeed = seed;
  lastDifficulty = normDifficulty;
  // The seed determines the random choices that follow: the opponents.
  RandomNorv::InitState(seed == -1 ? int(uint32_t(UnbiasedTime::Now())) : seed);
  SetParameter(minDamageLimit, maxDamageLimit, normDifficulty, damageLimit);
  SetParameter(minTakedowns, maxTakedowns, normDifficulty, requiredTakedowns);
  SetParameter(minTimeLimit, maxTimeLimit, normDifficulty, timeLimit);
  SetParameter(minAirTime, maxAirTime, normDifficulty, requiredAirTime);
  SetParameter(minDestruction, maxDestruction, normDifficulty, destructionTarget);
  SetParameter(opponentRelativePIMin, opponentRelativePIMax, normDifficulty, aiDifficulity);
  if (minAIShortcutChance > 0) AIShortcutChance = engine::Lerp(minAIShortcutChance, maxAIShortcutChance, normDifficulty);
  SetParameter(minCivilianTraffic, maxCivilianTraffic, normDifficulty, civilianMax);
  SetParameter(minRandomOpponents, maxRandomOpponents, normDifficulty, numberOfOpponents);
  IdealPI = raceIdealPI;
}
