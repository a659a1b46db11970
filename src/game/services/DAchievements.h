#pragma once
#include <string>
#include <string_view>
#include "engine/core/OrderedMap.h"
#include "game/data/DData.h"

struct AchievementOptions {
  bool changeEvenIfExistingValueGreater = false;  // the count may fall, too
};

// An achievement that is unlocked when its count reaches valueToUnlock. The device stores the count.
class DAchievements : public DData {
 public:
  // Columns of the sheet; the local achievements have no further ids.
  std::string idGooglePlay;
  std::string idApple;
  int valueToUnlock = 0;

  int CurrentValue() const;
  bool IsUnlocked() const { return CurrentValue() >= valueToUnlock; }
  void IncrementAchievement(int amount) const { SetAchievementValue(CurrentValue() + amount); }
  void SetAchievementValue(int value, AchievementOptions options = {}) const;
  void UnlockAchievement() const { SetAchievementValue(valueToUnlock); }

  // UseCountOfItems: the achievement's count is the number of different items. UseValueOfSingleItem: how often this item was added.
  enum class UniqueItemAchievementCondition { UseCountOfItems, UseValueOfSingleItem };
  void AddUniqueItem(const std::string& item, UniqueItemAchievementCondition condition, AchievementOptions options = {}) const;

  // These functions ignore unknown ids.
  static bool IsUnlocked(std::string_view id);
  static void Unlock(std::string_view id);
  static void Increment(std::string_view id, int amount);

 private:
  using Counts = engine::OrderedMap<std::string, int>;
  static Counts GetDict(const std::string& text);  // "a:1,b:2"
  static std::string GetLine(const Counts& counts);
  std::string StorageKey() const;
};
