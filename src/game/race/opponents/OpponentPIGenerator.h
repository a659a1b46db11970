#pragma once
#include "engine/core/EnumNames.h"

ENUM(Opponent_PI_Tier, easy, normal, hard, elite)

// How strong rivals are made for a player who wants it easy, or hard: by his best car, and by how many missions lie behind him.
class OpponentPIGenerator {
 public:
  static int GetBaseOpponentPI(int missionIncrement, int bestPlayerPI, Opponent_PI_Tier tier);
};
