#pragma once
#include "engine/core/EnumNames.h"

ENUM(Opponent_PI_Tier, easy, normal, hard, elite)

// Chooses the strength of rivals in the developers' track tester, as a performance index (PI). It rises by missionIncrement, for
// which the tester passes the track's highest difficulty, and stays near the PI of the player's best car. In the game, each race
// defines the PI of its rivals.
class OpponentPIGenerator {
 public:
  static int GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier);
};
