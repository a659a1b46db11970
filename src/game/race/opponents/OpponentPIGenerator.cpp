#include "game/race/opponents/OpponentPIGenerator.h"
#include <algorithm>

namespace {
// Limits of the rivals' performance index (PI), relative to the PI of the player's best car.
struct PIRange {
  int minOffset;
  int maxOffset;
};
}  // namespace

static PIRange RangeOf(Opponent_PI_Tier tier) {
  switch (tier) {
    case Opponent_PI_Tier::easy: return {.minOffset = -75, .maxOffset = 50};
    case Opponent_PI_Tier::normal: return {.minOffset = -50, .maxOffset = 80};
    case Opponent_PI_Tier::hard: return {.minOffset = 0, .maxOffset = 100};
    case Opponent_PI_Tier::elite: return {.minOffset = 10, .maxOffset = 125};
    default: return {.minOffset = -100, .maxOffset = 125};  // no tier
  }
}

int OpponentPIGenerator::GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier) {
  constexpr int firstPI = 630;
  constexpr int piPerMission = 3;
  const PIRange range = RangeOf(tier);
  const int pi = missionIncrement * piPerMission + firstPI;
  return std::clamp(pi, bestPlayerPI + range.minOffset, bestPlayerPI + range.maxOffset);
}
