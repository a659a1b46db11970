#pragma once
#include "data/DData.h"

// A level of the player.
class DUserLevel : public DData {
 public:
  int level = 0;                                       // from 1
  int levelTier = 0;
  int totalToNextLevel = 0;                            // points in all at which the next one begins
};
