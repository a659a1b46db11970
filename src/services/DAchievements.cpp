/*
 * Keeps the count of an achievement in Storage, under "ach_" and its id. The static calls find the
 * row by id first.
 */
#include "services/DAchievements.h"
#include <algorithm>
#include "data/sheets/common/Achievements.h"
#include "profile/Storage.h"

int DAchievements::CurrentValue() const { return Storage::Get("ach_" + id, 0); }
void DAchievements::IncrementAchievement(int by) const {
  // With a goal of 10, a count of 8 plus 5 is stored as 10. A full count or a negative step writes
  // nothing.
  const int before = CurrentValue(), now = std::min(before + by, valueToUnlock);
  if (now > before) Storage::Set("ach_" + id, now);
}

bool DAchievements::IsUnlocked(std::string_view id) {
  const auto row = Data_Common::Achievements().Item(id);
  return row && row->IsUnlocked();
}
void DAchievements::Unlock(std::string_view id) {
  if (const auto row = Data_Common::Achievements().Item(id)) row->UnlockAchievement();
}
void DAchievements::Increment(std::string_view id, int by) {
  if (const auto row = Data_Common::Achievements().Item(id)) row->IncrementAchievement(by);
}
