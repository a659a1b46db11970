#pragma once
#include <string_view>
#include "data/DData.h"
#include "engine/core/NotBuilt.h"

// An achievement, unlocked when its count is reached.
class DAchievements : public DData {
 public:
  std::string idGooglePlay, idApple;
  int valueToUnlock = 0;

  static bool IsUnlocked(std::string_view) { return engine::NotBuilt("DAchievements::IsUnlocked"); }
  static void Unlock(std::string_view) { engine::NotBuilt("DAchievements::Unlock"); }
  static void Increment(std::string_view, int) { engine::NotBuilt("DAchievements::Increment"); }
};
