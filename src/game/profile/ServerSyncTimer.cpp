/*
 * Counts a whole number towards a limit in equal steps, by comparing absolute times instead of
 * adding up frames. The two sync methods set the whole state without calling back. Update works
 * out how many steps have fallen due and applies them in one go, so it may be called as rarely as
 * the owner likes. Update and SetValue both store through Internal_SetValue, which enforces the
 * limit and ends the count.
 */
#include "game/profile/ServerSyncTimer.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"

using engine::Clock, engine::Value;
using StringCollider::SuperString;

void ServerSyncTimer::SyncFromServerForCarRepair(int damage, int64_t nextChange, int64_t interval) {
  current = damage;
  changeAmount = 1;
  increases = false;
  limit = 0;
  mayExceedLimit = false;
  timeChangesNext = nextChange;
  changeInterval = interval;
  QuonLog::Log(SuperString::Format("Server repair timer set. Value = ", current, " next = ", timeChangesNext),
      QuonLog::Importance::Development);
}

int64_t ServerSyncTimer::ChangesUntil(int value) const {
  if (HasReached(value)) return 0;
  const int64_t difference = std::abs(int64_t(value) - current);
  // For example, from 10 down to 3 in steps of 4, the difference is 7 and (7 + 3) / 4 gives 2
  // changes.
  return (difference + changeAmount - 1) / changeAmount;  // rounded up
}

void ServerSyncTimer::Update(int64_t currentTicks) {
  if (timeChangesNext <= 0 || currentTicks < timeChangesNext) return;
  // Without an interval, all remaining changes are due at once.
  const int64_t dueChanges =
      changeInterval > 0 ? (currentTicks - timeChangesNext) / changeInterval + 1 : std::numeric_limits<int64_t>::max();
  // With the next change at 100, an interval of 10 and the time 125, 25 / 10 + 1 = 3 changes are
  // due. The minimum also keeps the multiplications below from overflowing when no interval is
  // set.
  const int64_t changes = std::min(dueChanges, ChangesUntil(limit));
  if (!changes) return;  // the value is already at its limit
  const int64_t difference = changes * changeAmount;
  Internal_SetValue(increases ? current + difference : current - difference, timeChangesNext + changes * changeInterval);
  valueChangedCallback(current);
}

void ServerSyncTimer::Internal_SetValue(int64_t newValue, int64_t nextChange) {
  // The last step can overshoot: 8 + 4 with a limit of 10 becomes 10. This happens in 64 bits,
  // before the conversion to int.
  if (!mayExceedLimit) newValue = increases ? std::min<int64_t>(newValue, limit) : std::max<int64_t>(newValue, limit);
  current = int(newValue);
  timeChangesNext = HasReached(limit) ? 0 : nextChange;  // the count ends at the limit
}

int64_t ServerSyncTimer::GetTimeWhenWillReachValue(int targetValue) const {
  const int64_t changes = ChangesUntil(targetValue);
  if (!changes) return 0;
  // With 3 changes left, the next at 100 and an interval of 10, the result is 120.
  return timeChangesNext + changeInterval * (changes - 1);  // the first change is at timeChangesNext
}

// ---- not called by the game yet

void ServerSyncTimer::SyncFromServer(const Value& data) {
  if (data.IsNone()) return;
  increases = data["direction"].AsText() == "increase";
  changeInterval = data["changeInterval"].AsLong() * Clock::TicksPerSecond;
  // At least 1, since ChangesUntil divides by it.
  changeAmount = std::max(data["changeAmount"].AsInt(), 1);
  current = data["qty"].AsInt();

  // The server sends at most one of these limits; 0 means none. Only a soft limit may be exceeded.
  limit = increases ? std::numeric_limits<int>::max() : std::numeric_limits<int>::min();
  for (const char* key : {"limit", "outerLimit", "softLimit"})
    if (const int value = data[key].AsInt()) limit = value;
  mayExceedLimit = data["softLimit"].AsInt() != 0;

  const int64_t nextChange = data["next"].AsLong();
  timeChangesNext = nextChange > 0 ? DateTimeHelpers::UnixTimeToTicks(nextChange) : 0;
  QuonLog::Log(
      SuperString::Format("Server timer set. Value = ", current, " next = ", timeChangesNext), QuonLog::Importance::Development);
}

void ServerSyncTimer::SetValue(int newValue, int64_t nextChange) {
  // The callback runs even if the new value equals the old one.
  Internal_SetValue(newValue, nextChange >= 1 ? nextChange : timeChangesNext + changeInterval);
  valueChangedCallback(current);
}
