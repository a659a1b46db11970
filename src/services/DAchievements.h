#pragma once
#include <string_view>
#include "data/DData.h"

// An achievement: so many of something. The device counts them, up to the goal and never down.
class DAchievements : public DData {
 public:
  std::string idGooglePlay, idApple;
  int valueToUnlock = 0;

  int CurrentValue() const;
  bool IsUnlocked() const { return CurrentValue() >= valueToUnlock; }
  void IncrementAchievement(int by) const;
  void UnlockAchievement() const { IncrementAchievement(valueToUnlock); }

  // By id; nothing for one that isn't there.
  static bool IsUnlocked(std::string_view id);
  static void Unlock(std::string_view id);
  static void Increment(std::string_view id, int by);
};
