/*
 * Turns the ranges of a mission's race into values of DRace's columns, and reads the goal from
 * those columns. SetMissionParameters writes into the row itself, so the values stay until a call
 * with another difficulty or seed. GetRaceRequiredAmount doesn't look at the ranges, so a goal
 * that has only a range needs that call first.
 */
#include "game/data/missions/DMissionRace.h"
#include "core/RandomNorv.h"

void DMissionRace::SetMissionParameters(float normDifficulty, int seed, int raceIdealPI) {
  // lastSeed is empty before the first call and then equals no seed, not even -1.
  if (lastSeed == seed && engine::Approximately(normDifficulty, lastDifficulty)) return;
  lastSeed = seed;
  lastDifficulty = normDifficulty;

  // This function draws no random numbers, but the code that prepares the race afterwards does.
  if (seed == -1) RandomNorv::InitState();
  else RandomNorv::InitState(seed);

  const auto interpolate = [&](float& column, float min, float max) {
    if (min > 0) column = engine::Lerp(min, max, normDifficulty);
  };
  // Rounds down but keeps the column's type: a time limit from 60 to 45 becomes 52 at difficulty
  // 0.5.
  const auto interpolateWhole = [&]<class T>(T& column, float min, float max) {
    if (min > 0) column = T(std::floor(engine::Lerp(min, max, normDifficulty)));
  };
  interpolateWhole(requiredTakedowns, minTakedowns, maxTakedowns);
  interpolateWhole(timeLimit, minTimeLimit, maxTimeLimit);
  interpolateWhole(requiredAirTime, minAirTime, maxAirTime);
  interpolateWhole(destructionTarget, minDestruction, maxDestruction);
  interpolateWhole(damageLimit, minDamageLimit, maxDamageLimit);
  interpolateWhole(numberOfOpponents, minRandomOpponents, maxRandomOpponents);
  interpolateWhole(aiDifficulity, opponentRelativePIMin, opponentRelativePIMax);
  // A chance between 0 and 1 must keep its fraction, since rounding down would turn 0.4 into 0.
  interpolate(AIShortcutChance, minAIShortcutChance, maxAIShortcutChance);
  interpolateWhole(civilianMax, minCivilianTraffic, maxCivilianTraffic);
  IdealPI = raceIdealPI;
}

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
