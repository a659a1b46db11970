#include "game/race/opponents/OpponentPIGenerator.h"
#include <algorithm>

namespace {
struct PIRange {
  int minOffset, maxOffset;  // relative to the player's PI
};
}  // namespace

static PIRange RangeOf(Opponent_PI_Tier tier) {
  switch (tier) {
    case Opponent_PI_Tier::easy: return {-75, 50};
    case Opponent_PI_Tier::normal: return {-50, 80};
    case Opponent_PI_Tier::hard: return {0, 100};
    case Opponent_PI_Tier::elite: return {10, 125};
    default: return {-100, 125};
  }
}

int OpponentPIGenerator::GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier) {
  const PIRange range = RangeOf(tier);
  // The strength starts at 630 and rises by 3 with each mission, within the tier's range around the player's best car.
  return std::max(bestPlayerPI + range.minOffset, std::min(missionIncrement * 3 + 630, bestPlayerPI + range.maxOffset));
}
