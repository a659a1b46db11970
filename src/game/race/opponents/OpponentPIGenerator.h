#pragma once
#include "engine/core/EnumNames.h"

ENUM(Opponent_PI_Tier, easy, normal, hard, elite)

// Strength of rivals for a difficulty tier, as a performance index (PI). It is based on the player's best car and on
// missionIncrement, the number of missions completed. Only the developers' track tester uses it, which passes the track's highest
// difficulty as missionIncrement; in the game, each race defines its own.
class OpponentPIGenerator {
 public:
  static int GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier);
};
