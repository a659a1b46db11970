/*
 * Keeps the count of an achievement in storage under a key built from its id. Changes to the count
 * pass through SetAchievementValue, which caps it and decides whether it may fall. AddUniqueItem
 * keeps a second stored text with a number per item and derives the count from it.
 */
#include "game/services/DAchievements.h"
#include <algorithm>
#include "engine/core/Split.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/profile/Storage.h"

std::string DAchievements::StorageKey() const { return "ach_" + id; }
int DAchievements::CurrentValue() const { return Storage::Get(StorageKey(), 0); }

void DAchievements::SetAchievementValue(int value, AchievementOptions options) const {
  const int currentValue = CurrentValue();
  // With a valueToUnlock of 10 and a count of 8, adding 5 stores 10, not 13. A negative increment
  // changes nothing, since a lower value needs the option below.
  const int newValue = std::min(value, valueToUnlock);  // the count never exceeds valueToUnlock
  const bool mayFall = options.changeEvenIfExistingValueGreater;
  if (newValue > currentValue || (mayFall && newValue < currentValue)) Storage::Set(StorageKey(), newValue);
}

void DAchievements::AddUniqueItem(
    const std::string& item, UniqueItemAchievementCondition condition, AchievementOptions options) const {
  const std::string key = StorageKey() + "_UniqueItemDictionary";
  // The whole text is read, changed and written back on each call.
  Counts counts = GetDict(Storage::Get(key, ""));
  ++counts[item];
  Storage::Set(key, GetLine(counts));

  const bool usesCountOfItem = condition == UniqueItemAchievementCondition::UseValueOfSingleItem;
  SetAchievementValue(usesCountOfItem ? counts[item] : int(counts.size()), options);
}

DAchievements::Counts DAchievements::GetDict(const std::string& text) {
  Counts counts;
  for (const std::string& entry : engine::Split(text, ',')) {
    const size_t colon = entry.find(':');
    int count = 0;
    // Entries without a colon or a readable number are skipped, and repeated items are summed:
    // "a:1,b,a:2" gives a count of 3 for a.
    if (colon != entry.npos && engine::ReadNumber(std::string_view(entry).substr(colon + 1), count))
      counts[entry.substr(0, colon)] += count;
  }
  return counts;
}

std::string DAchievements::GetLine(const Counts& counts) {
  std::string text;
  for (auto& [item, count] : counts) text += (text.empty() ? "" : ",") + item + ":" + std::to_string(count);
  return text;
}

// ---- achievements by id

bool DAchievements::IsUnlocked(std::string_view id) {
  const auto row = Data_Common::Achievements().Item(id);
  return row && row->IsUnlocked();
}

void DAchievements::Unlock(std::string_view id) {
  if (const auto row = Data_Common::Achievements().Item(id)) row->UnlockAchievement();
}

void DAchievements::Increment(std::string_view id, int amount) {
  if (const auto row = Data_Common::Achievements().Item(id)) row->IncrementAchievement(amount);
}
