/*
 * Keeps one shared timer per id and drives them all from AfterFrame. Syncing creates a timer or
 * resets the existing one, while lookups, clearing and pausing do nothing if the manager doesn't
 * exist yet.
 */
#include "game/profile/ServerSyncTimersManager.h"
#include "core/Timers.h"
#include "core/UnbiasedTime.h"

using engine::Value;

ServerSyncTimersManager::Timer ServerSyncTimersManager::GetOrCreateTimer(const std::string& id) {
  Timer& timer = timers[id];
  // An existing timer is reused, so pointers handed out earlier stay valid for the same id.
  if (!timer) timer = engine::MakeShared<ServerSyncTimer>();
  return timer;
}

ServerSyncTimersManager::Timer ServerSyncTimersManager::SyncTimerForCarRepair(const std::string& id, int damage, int64_t nextChange,
    int64_t changeInterval, const ServerSyncTimer::ValueChanged& valueChangedCallback) {
  Timer timer = Instance()->GetOrCreateTimer(id);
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

void ServerSyncTimersManager::ClearTimer(const std::string& id) {
  // Whoever still holds the timer can read it, but it is no longer updated.
  if (IsInstantiated()) Instance()->timers.erase(id);
}
void ServerSyncTimersManager::ClearAllTimers() {
  if (IsInstantiated()) Instance()->timers.clear();
}

void ServerSyncTimersManager::SetPauseAllTimers(bool pause) {
  // Timers compare absolute times, so the first update after a pause applies all missed changes
  // with a single callback per timer.
  if (IsInstantiated()) Instance()->SetEnabled(!pause);
}

void ServerSyncTimersManager::AfterFrame() {
  if (!UnbiasedTime::HasSyncedServerTime || timers.empty()) return;
  timerRefreshTimer -= Timers::UIDT();
  if (timerRefreshTimer > 0) return;
  constexpr float refreshInterval = .5f;  // s
  // Set anew rather than added to, so a long frame causes one update, not several in a row.
  timerRefreshTimer = refreshInterval;
  // The copy also keeps each timer alive while its own callback runs.
  const auto currentTimers = timers;  // a copy, since callbacks may clear timers
  for (auto& [id, timer] : currentTimers)
    if (GetTimer(id) == timer) timer->Update(UnbiasedTime::Now());  // skips timers that a callback has just cleared
}

// ---- not called by the game yet

ServerSyncTimersManager::Timer ServerSyncTimersManager::SyncTimer(
    const std::string& id, const Value& data, const ServerSyncTimer::ValueChanged& valueChangedCallback) {
  Timer timer = Instance()->GetOrCreateTimer(id);
  // If data is none, the timer keeps its values, but still gets the new callback.
  timer->SyncFromServer(data);
  timer->valueChangedCallback = valueChangedCallback;
  return timer;
}

int ServerSyncTimersManager::GetTimerValue(const std::string& id) {
  const Timer timer = GetTimer(id);
  // A timer that has counted down to 0 gives the same result as a missing one.
  return timer ? timer->Current() : 0;
}

bool ServerSyncTimersManager::PauseAllTimers() { return !IsInstantiated() || !Instance()->IsEnabled(); }
