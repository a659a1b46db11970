#pragma once
#include "engine/core/EnumNames.h"

ENUM(Opponent_PI_Tier, easy, normal, hard, elite)

// Strength of rivals for a difficulty tier, based on the player's best car and the number of missions completed. Only the
// developers' track tester uses it; in the game, each race defines its own.
class OpponentPIGenerator {
 public:
  static int GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier);
};
