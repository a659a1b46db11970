#include "toolkit/widgets/CountdownTimersManager.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Clock;

// ---- a countdown

// Adds a callback at the end, and removes an equal one of an earlier SetData.
template <class C> static void AddOnce(std::vector<C>& callbacks, const C& callback) {
  if (!callback) return;
  std::erase(callbacks, callback);
  callbacks.push_back(callback);
}

float CountdownTimer::TimeRemaining() const { return float(double(ticksRemaining) / double(Clock::TicksPerSecond)); }

void CountdownTimer::SetData(int64_t timeThatExpires, const CountdownOptions& options) {
  expireTime = timeThatExpires;
  label = options.label;
  prefix = options.prefix;
  suffix = options.suffix;
  showFullTime = options.showFullTime;
  AddOnce(timerUpdated, options.onTimerUpdated);
  AddOnce(timerExpired, options.onTimerExpired);
  Update(UnbiasedTime::Now());
}

void CountdownTimer::Update(int64_t currentTime) {
  const auto isObsolete = [](const auto& callback) { return callback.IsOwnerDestroyed(); };
  std::erase_if(timerUpdated, isObsolete);
  std::erase_if(timerExpired, isObsolete);
  const bool isUnused = !label && timerUpdated.empty() && timerExpired.empty();
  if (isUnused) return CountdownTimersManager::RemoveTimer(*this);
  ticksRemaining = expireTime - currentTime;
  if (IsExpired()) {
    const auto listeners = timerExpired;  // a copy, since RemoveTimer clears the list, and callbacks may set the timer again
    CountdownTimersManager::RemoveTimer(*this);
    for (const auto& callback : listeners) callback();
    return;
  }
  UpdateLabel();
  const auto listeners = timerUpdated;
  for (const auto& callback : listeners) callback(TimeRemaining(), ticksRemaining);
}

void CountdownTimer::UpdateLabel() {
  if (!label) return;
  const float seconds = TimeRemaining();
  std::string duration;
  if (showFullTime) duration = StringHelpers::FormatTimeHHMMSS(seconds);
  else if (useBold) duration = StringHelpers::FormatTimeGreatestDHMS(seconds);
  else duration = StringHelpers::FormatTimeGreatestDHMSNoBold(seconds);
  label->SetText(prefix + duration + suffix);
}
void CountdownTimer::SetUseBold(bool to) {
  if (useBold == to) return;
  useBold = to;
  if (!IsExpired()) UpdateLabel();  // updates the label at once, since players would notice a later change
}

void CountdownTimer::Dispose() {
  timerUpdated.clear();
  timerExpired.clear();
}

// ---- the manager

void CountdownTimersManager::SetTimer(Timer& timer, int64_t timeThatExpires, const CountdownOptions& options) {
  if (!timer) timer = engine::MakeShared<CountdownTimer>();
  const Timer kept = timer;  // callbacks may replace the caller's reference
  kept->SetData(timeThatExpires, options);
  if (kept->IsExpired()) return;
  const engine::Ref<CountdownTimersManager> instance = Instance();
  if (instance && std::ranges::find(instance->timers, kept) == instance->timers.end()) instance->timers.push_back(kept);
}

void CountdownTimersManager::RemoveTimer(CountdownTimer& timer) {
  Timer kept;  // possibly the last reference, which keeps the timer alive until the end of this function
  if (IsInstantiated()) {
    std::vector<Timer>& timers = _Instance()->timers;
    if (const auto found = std::ranges::find(timers, &timer, &Timer::get); found != timers.end()) {
      kept = *found;
      timers.erase(found);
    }
  }
  timer.Dispose();  // breaks the reference cycle between the timer and its owner
}

void CountdownTimersManager::AfterFrame() {
  if (timers.empty() || !UnbiasedTime::HasSyncedServerTime) return;
  updateTimer += Clock::delta;
  if (updateTimer < TimeBetweenUpdates) return;
  const int64_t now = UnbiasedTime::Now();
  const std::vector<Timer> all = timers;  // a copy, since callbacks may add and remove timers
  for (const Timer& timer : all)
    if (std::ranges::find(timers, timer) != timers.end()) timer->Update(now);
  updateTimer -= TimeBetweenUpdates;
}
