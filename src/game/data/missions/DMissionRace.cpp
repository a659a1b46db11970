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

// SetWholeNumber and SetFraction interpolate the value between min and max. If the sheet has no min, its value stays.
template <class T> static void SetWholeNumber(float min, float max, float norm, T& value) {
  if (min > 0) value = T(std::floor(engine::Lerp(min, max, norm)));
}
static void SetFraction(float min, float max, float norm, float& value) {
  if (min > 0) value = engine::Lerp(min, max, norm);
}

void DMissionRace::SetMissionParameters(float normDifficulty, int seed, int raceIdealPI) {
  if (seed == lastSeed && engine::Approximately(normDifficulty, lastDifficulty)) return;
  lastSeed = seed;
  lastDifficulty = normDifficulty;
  const bool isRandom = seed == -1;
  RandomNorv::InitState(isRandom ? int(uint32_t(UnbiasedTime::Now())) : seed);
  SetFraction(minDamageLimit, maxDamageLimit, normDifficulty, damageLimit);
  SetWholeNumber(minTakedowns, maxTakedowns, normDifficulty, requiredTakedowns);
  SetWholeNumber(minTimeLimit, maxTimeLimit, normDifficulty, timeLimit);
  SetWholeNumber(minAirTime, maxAirTime, normDifficulty, requiredAirTime);
  SetWholeNumber(minDestruction, maxDestruction, normDifficulty, destructionTarget);
  SetWholeNumber(opponentRelativePIMin, opponentRelativePIMax, normDifficulty, aiDifficulity);
  SetFraction(minAIShortcutChance, maxAIShortcutChance, normDifficulty, AIShortcutChance);
  SetWholeNumber(minCivilianTraffic, maxCivilianTraffic, normDifficulty, civilianMax);
  SetWholeNumber(minRandomOpponents, maxRandomOpponents, normDifficulty, numberOfOpponents);
  IdealPI = raceIdealPI;
}
