#include "game/profile/ServerSyncTimer.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "core/Timers.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/CoreExtensions.h"

using engine::Clock;
using engine::Value;

// ---- ServerSyncTimer

void ServerSyncTimer::SyncFromServer(const Value& data) {
  if (data.IsNone()) return;
  increases = data["direction"].AsText() == "increase";
  changeInterval = data["changeInterval"].AsLong() * Clock::TicksPerSecond;
  changeAmount = data["changeAmount"].AsInt();
  current = data["qty"].AsInt();
  mayExceedLimit = data["softLimit"].AsInt() != 0;
  limit = increases ? std::numeric_limits<int>::max() : std::numeric_limits<int>::min();  // no limit
  // The last of these that the server has sent counts.
  for (const char* key : {"limit", "outerLimit", "softLimit"})
    if (const int value = data[key].AsInt()) limit = value;
  const int64_t nextChange = data["next"].AsLong();
  timeChangesNext = nextChange >= 0 ? DateTimeHelpers::UnixTimeToTicks(nextChange) : 0;
  QuonLog::Log(StringCollider::SuperString::Format("Server timer set. Value = ", current, " next = ", timeChangesNext),
      QuonLog::Importance::Development);
}

void ServerSyncTimer::SyncFromServerForCarRepair(int damage, int64_t nextChange, int64_t interval) {
  increases = mayExceedLimit = false;
  current = damage;
  limit = 0;
  timeChangesNext = nextChange;
  changeInterval = interval;
  changeAmount = 1;
  QuonLog::Log(StringCollider::SuperString::Format("Server repair timer set. Value = ", current, " next = ", timeChangesNext),
      QuonLog::Importance::Development);
}

int64_t ServerSyncTimer::ChangesUntil(int value) const {
  const int64_t amount = std::max(changeAmount, 1);
  return HasReached(value) ? 0 : (std::abs(int64_t(value) - current) + amount - 1) / amount;
}

void ServerSyncTimer::Update(int64_t currentTicks) {
  if (timeChangesNext <= 0 || currentTicks < timeChangesNext) return;
  // Without an interval, all remaining changes are due at once.
  const int64_t dueChanges =
      changeInterval > 0 ? (currentTicks - timeChangesNext) / changeInterval + 1 : std::numeric_limits<int64_t>::max();
  const int64_t changes = std::min(dueChanges, ChangesUntil(limit));
  if (!changes) return;
  Internal_SetValue(
      current + changes * std::max(changeAmount, 1) * (increases ? 1 : -1), timeChangesNext + changes * changeInterval);
  valueChangedCallback(current);
}

void ServerSyncTimer::SetValue(int newValue, int64_t nextChange) {
  Internal_SetValue(newValue, nextChange >= 1 ? nextChange : timeChangesNext + changeInterval);
  valueChangedCallback(current);
}

void ServerSyncTimer::Internal_SetValue(int64_t newValue, int64_t nextChange) {
  if (!mayExceedLimit) newValue = increases ? std::min<int64_t>(newValue, limit) : std::max<int64_t>(newValue, limit);
  current = int(newValue);
  timeChangesNext = HasReached(limit) ? 0 : nextChange;
}

int64_t ServerSyncTimer::GetTimeWhenWillReachValue(int targetValue) const {
  const int64_t changes = ChangesUntil(targetValue);
  return changes ? timeChangesNext + changeInterval * (changes - 1) : 0;
}

// ---- ServerSyncTimersManager

ServerSyncTimersManager::Timer ServerSyncTimersManager::Register(const std::string& id) {
  Timer& timer = timers[id];
  if (!timer) timer = engine::MakeShared<ServerSyncTimer>();
  return timer;
}

ServerSyncTimersManager::Timer ServerSyncTimersManager::SyncTimer(
    const std::string& id, const Value& data, const ServerSyncTimer::ValueChanged& valueChangedCallback) {
  Timer timer = Instance()->Register(id);
  timer->SyncFromServer(data);
  timer->valueChangedCallback = valueChangedCallback;
  return timer;
}

ServerSyncTimersManager::Timer ServerSyncTimersManager::SyncTimerForCarRepair(const std::string& id, int damage, int64_t nextChange,
    int64_t changeInterval, const ServerSyncTimer::ValueChanged& valueChangedCallback) {
  Timer timer = Instance()->Register(id);
  timer->SyncFromServerForCarRepair(damage, nextChange, changeInterval);
  timer->valueChangedCallback = valueChangedCallback;
  return timer;
}

ServerSyncTimersManager::Timer ServerSyncTimersManager::GetTimer(const std::string& id) {
  if (!IsInstantiated()) return nullptr;
  const auto& timers = Instance()->timers;
  const auto found = timers.find(id);
  return found == timers.end() ? nullptr : found->second;
}

int ServerSyncTimersManager::GetTimerValue(const std::string& id) {
  const Timer timer = GetTimer(id);
  return timer ? timer->Current() : 0;
}

void ServerSyncTimersManager::ClearTimer(const std::string& id) {
  if (IsInstantiated()) Instance()->timers.erase(id);
}
void ServerSyncTimersManager::ClearAllTimers() {
  if (IsInstantiated()) Instance()->timers.clear();
}
bool ServerSyncTimersManager::PauseAllTimers() { return !IsInstantiated() || !Instance()->IsEnabled(); }
void ServerSyncTimersManager::SetPauseAllTimers(bool pause) {
  if (IsInstantiated()) Instance()->SetEnabled(!pause);
}

void ServerSyncTimersManager::AfterFrame() {
  if (!UnbiasedTime::HasSyncedServerTime || timers.empty()) return;
  timerRefreshTimer -= Timers::UIDT();
  if (timerRefreshTimer > 0) return;
  constexpr float refreshInterval = .5f;  // s
  timerRefreshTimer = refreshInterval;
  std::vector<Timer> currentTimers;  // a copy, since callbacks may clear timers
  for (auto& [id, timer] : timers) currentTimers.push_back(timer);
  for (const Timer& timer : currentTimers) timer->Update(UnbiasedTime::Now());
}
