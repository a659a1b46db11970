#include "game/profile/SessionPolling.h"
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/session/GameEngine.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Clock, engine::Value;

// Stores the server's timestamp. Returns true if it is later than the previous one, so that there is something new.
static bool UpdateTimestamp(int64_t& timestamp, const Value& fromServer) {
  if (!fromServer.IsNumber()) return false;
  const int64_t previous = std::exchange(timestamp, fromServer.AsLong());
  return previous < timestamp;
}

static engine::Static<int64_t> lastClockCheck;  // ticks

// Returns true if the player has set the device's clock back: by a year, for example, so that all countdowns take a year longer.
static bool WasClockSetBack() {
  constexpr int64_t threshold = 60 * Clock::TicksPerSecond;
  return UnbiasedTime::Now() < lastClockCheck - threshold;
}

void SessionPolling::Start(const Value& times) {
  constexpr double minInterval = 74;  // s; a shorter one is taken for an error
  if (times["pollInterval"].IsNumber()) interval = times["pollInterval"].AsDouble();
  if (interval <= minInterval) interval = defaultInterval;
  nextTime = Clock::realTime + interval;
  checkingTimes = false;  // the last session may have ended during a check
  lastClockCheck = UnbiasedTime::Now();
  const bool areNotificationsNew = UpdateTimestamp(notificationsChanged, times["notifications"]);
  UpdateTimestamp(prizesChanged, times["prizes"]);  // the response itself has the prizes
  if (areNotificationsNew && times.Has("prizes")) LoadNotifications(/*withPrizes=*/false);
}

// ---- checking

void SessionPolling::Check(const engine::Callback<>& callback) {
  if (checkingTimes || Clock::realTime < nextTime) {
    ScheduleCheck();
    return callback();
  }
  if (nextCheck) std::exchange(nextCheck, nullptr)->Stop();
  checkingTimes = true;
  onUpdatedTimesCallback = callback;
  Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List(), engine::To(this, [this](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) ParseSessionTimes(item->GetData());
    else OnFinishedCheckingSessionTimes();
  }));
}

void SessionPolling::ParseSessionTimes(const Value& data) {
  if (data["time"].IsNumber()) Analytics::Utilities::UpdateTime(data["time"].AsLong());
  if (UpdateTimestamp(newsChanged, data["news"]) && !newsUpdate) newsUpdate = ProfileRoutines::Start(WaitAndUpdateNews());
  // New prizes come with a notification, so the server always changes both timestamps.
  const bool areNotificationsNew = UpdateTimestamp(notificationsChanged, data["notifications"]);
  const bool arePrizesNew = UpdateTimestamp(prizesChanged, data["prizes"]);
  if (areNotificationsNew) LoadNotifications(arePrizesNew);
  else OnFinishedCheckingSessionTimes();

  const bool wasClockSetBack = WasClockSetBack();
  lastClockCheck = UnbiasedTime::Now();
  if (wasClockSetBack) Storage::User().RefreshUserInfo({.fullRefresh = true});  // the server still has the correct end times
}

// The game shows no notifications of the server. The call tells the server that they have been fetched.
void SessionPolling::LoadNotifications(bool withPrizes) {
  auto& calls = Data_Common::ServerCalls();
  const engine::Callback<Row<DServerCall>, int> onPrizes(this, [this](Row<DServerCall> item, int error) {
    Storage::User().ParsePrizes(item, error);
    OnFinishedCheckingSessionTimes();
  });
  calls.SessionGetNotifications()->Call(Value::List(), engine::To(this, [this, withPrizes, onPrizes](Row<DServerCall>, int) {
    if (withPrizes) Data_Common::ServerCalls().profileGetPrizes()->Call(Value::List(), onPrizes);
    else OnFinishedCheckingSessionTimes();
  }));
}

void SessionPolling::OnFinishedCheckingSessionTimes() {
  checkingTimes = false;
  nextTime = Clock::realTime + interval;
  ScheduleCheck();
  std::exchange(onUpdatedTimesCallback, {})();
}

// ---- waiting

static constexpr float raceCheckInterval = 1.17f;  // s
static engine::Routine WaitUntilNoRace() {
  while (GameEngine::IsInstantiated()) co_await engine::RealSeconds(raceCheckInterval);
}

void SessionPolling::ScheduleCheck() {
  if (!nextCheck) nextCheck = ProfileRoutines::Start(WaitForSessionUpdateTime());
}
engine::Routine SessionPolling::WaitForSessionUpdateTime() {
  constexpr float margin = .74147f;  // s, so that the check is certainly due afterwards
  co_await engine::RealSeconds(float(std::max(nextTime - Clock::realTime, 0.)) + margin);
  co_await WaitUntilNoRace();
  nextCheck = nullptr;
  Check({});
}

engine::Routine SessionPolling::WaitAndUpdateNews() {
  co_await engine::RealSeconds(raceCheckInterval);
  co_await WaitUntilNoRace();
  newsUpdate = nullptr;
  Storage::User().NewsData().RefreshNewsNow({});
}
