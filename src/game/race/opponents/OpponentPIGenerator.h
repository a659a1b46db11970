#pragma once
#include "engine/core/EnumNames.h"

ENUM(Opponent_PI_Tier, easy, normal, hard, elite)

// Returns the strength of rivals for a difficulty tier, based on the player's best car and the number of missions completed.
class OpponentPIGenerator {
 public:
  static int GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier);
};
