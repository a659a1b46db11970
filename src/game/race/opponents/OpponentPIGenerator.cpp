#include "game/race/opponents/OpponentPIGenerator.h"
#include <algorithm>

int OpponentPIGenerator::GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier) {
  struct Range {
    int minOffset, maxOffset;  // relative to the player's PI
  };
  const Range range = [tier]() -> Range {
    switch (tier) {
      case Opponent_PI_Tier::easy: return {-75, 50};
      case Opponent_PI_Tier::normal: return {-50, 80};
      case Opponent_PI_Tier::hard: return {0, 100};
      case Opponent_PI_Tier::elite: return {10, 125};
      default: return {-100, 125};
    }
  }();
  return std::max(bestPlayerPI + range.minOffset, std::min(missionIncrement * 3 + 630, bestPlayerPI + range.maxOffset));
}
