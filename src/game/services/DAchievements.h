#pragma once
#include <string>
#include <string_view>
#include "engine/core/OrderedMap.h"
#include "game/data/DData.h"

struct AchievementOptions {
  bool changeEvenIfExistingValueGreater = false;  // false: a value below the current count is ignored
};

// An achievement that is unlocked when its count reaches valueToUnlock. The device stores the count.
class DAchievements : public DData {
 public:
  int valueToUnlock = 0;

  // ---- the count
  int CurrentValue() const;
  bool IsUnlocked() const { return CurrentValue() >= valueToUnlock; }
  void IncrementAchievement(int amount) const { SetAchievementValue(CurrentValue() + amount); }
  void SetAchievementValue(int value, AchievementOptions options = {}) const;
  void UnlockAchievement() const { SetAchievementValue(valueToUnlock); }

  // For achievements such as "win ten different races". After the items a, b, a, a, the achievement's count is
  //   2 with UseCountOfItems, the number of different items,
  //   3 with UseValueOfSingleItem, the number of times that the last item was added.
  // Items can't contain commas or colons.
  enum class UniqueItemAchievementCondition { UseCountOfItems, UseValueOfSingleItem };
  void AddUniqueItem(const std::string& item, UniqueItemAchievementCondition condition, AchievementOptions options = {}) const;

  // ---- achievements by id. These functions ignore unknown ids.
  static bool IsUnlocked(std::string_view id);
  static void Unlock(std::string_view id);
  static void Increment(std::string_view id, int amount);

  // ---- columns that only other platforms use
  std::string idGooglePlay;
  std::string idApple;

 private:
  using Counts = engine::OrderedMap<std::string, int>;
  static Counts GetDict(const std::string& text);    // reads "a:1,b:2"
  static std::string GetLine(const Counts& counts);  // writes this format
  std::string StorageKey() const;
};
