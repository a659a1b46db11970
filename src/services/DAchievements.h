#pragma once
#include "data/DData.h"

// An achievement, unlocked when its count is reached.
class DAchievements : public DData {
 public:
  std::string idGooglePlay, idApple;
  int valueToUnlock = 0;
};
