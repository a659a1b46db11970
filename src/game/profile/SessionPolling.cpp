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

// Stores the server's timestamp. Returns true if it is later than the stored one, so that there is something new.
static bool UpdateTimestamp(int64_t& stored, const Value& fromServer) {
  if (!fromServer.IsNumber()) return false;
  const bool isLater = fromServer.AsLong() > stored;
  stored = fromServer.AsLong();
  return isLater;
}

void SessionPolling::OnSessionStarted(const Value& times) {
  constexpr double longestInvalidInterval = 74;  // s, about half the default; the server can't mean to be asked so often
  if (times["pollInterval"].IsNumber()) interval = times["pollInterval"].AsDouble();
  if (interval <= longestInvalidInterval) interval = defaultInterval;
  nextTime = Clock::realTime + interval;
  checkingTimes = false;  // the last session may have ended during a check
  lastClockCheck = UnbiasedTime::Now();

  const bool areNotificationsNew = UpdateTimestamp(notificationsChanged, times["notifications"]);
  UpdateTimestamp(prizesChanged, times["prizes"]);
  // A response with the prizes' timestamp also contains the prizes, so that only the notifications are missing.
  if (areNotificationsNew && times.Has("prizes")) LoadNotifications(NewPrizes::None);
}

// ---- the steps of a check: Check asks for the timestamps, and ParseSessionTimes compares them. LoadNotifications and LoadPrizes
// fetch what is new. OnFinishedCheckingSessionTimes schedules the next check and calls back.

void SessionPolling::Check(const engine::Callback<>& callback) {
  const bool isDue = Clock::realTime >= nextTime;
  if (!isDue || checkingTimes) {
    ScheduleCheck();
    return callback();
  }
  if (nextCheck) nextCheck->Stop();
  nextCheck = nullptr;
  checkingTimes = true;
  onUpdatedTimesCallback = callback;
  Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List(), engine::To(this, [this](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) ParseSessionTimes(item->GetData());
    else OnFinishedCheckingSessionTimes();
  }));
}

void SessionPolling::ParseSessionTimes(const Value& data) {
  if (data["time"].IsNumber())
    Analytics::Utilities::UpdateTime(data["time"].AsLong());  // counts the days on which the player plays

  const bool isNewsNew = UpdateTimestamp(newsChanged, data["news"]);
  if (isNewsNew && !newsUpdate) newsUpdate = ProfileRoutines::Start(WaitAndUpdateNews());

  // New prizes come with a notification, so the server always changes both timestamps.
  const bool areNotificationsNew = UpdateTimestamp(notificationsChanged, data["notifications"]);
  const bool arePrizesNew = UpdateTimestamp(prizesChanged, data["prizes"]);
  if (areNotificationsNew) LoadNotifications(arePrizesNew ? NewPrizes::Load : NewPrizes::None);
  else OnFinishedCheckingSessionTimes();

  RefreshIfClockWasSetBack();
}

// Marks the server's notifications as fetched. The game doesn't show them, so an error doesn't matter. Then loads the prizes, if
// there are new ones.
void SessionPolling::LoadNotifications(NewPrizes prizes) {
  Data_Common::ServerCalls().SessionGetNotifications()->Call(Value::List(), engine::To(this, [this, prizes](Row<DServerCall>, int) {
    if (prizes == NewPrizes::Load) LoadPrizes();
    else OnFinishedCheckingSessionTimes();
  }));
}

void SessionPolling::LoadPrizes() {
  Data_Common::ServerCalls().profileGetPrizes()->Call(Value::List(), engine::To(this, [this](Row<DServerCall> item, int error) {
    Storage::User().ParsePrizes(item, error);
    OnFinishedCheckingSessionTimes();
  }));
}

void SessionPolling::OnFinishedCheckingSessionTimes() {
  checkingTimes = false;
  nextTime = Clock::realTime + interval;
  ScheduleCheck();
  std::exchange(onUpdatedTimesCallback, {})();
}

// If the server's clock was set back, all countdowns of the game would take longer. Then their end times have to be fetched again.
// The game's own clock has already adopted the time in the server's response.
void SessionPolling::RefreshIfClockWasSetBack() {
  constexpr int64_t tolerance = 60 * Clock::TicksPerSecond;
  const int64_t now = UnbiasedTime::Now();
  const bool wasSetBack = now < lastClockCheck - tolerance;
  lastClockCheck = now;
  if (wasSetBack) Storage::User().RefreshUserInfo({.fullRefresh = true});
}

// ---- waiting

static engine::Routine WaitUntilNoRace() {
  constexpr float checkInterval = 1.17f;  // s
  while (GameEngine::IsInstantiated()) co_await engine::RealSeconds(checkInterval);
}

void SessionPolling::ScheduleCheck() {
  if (!nextCheck) nextCheck = ProfileRoutines::Start(WaitForSessionUpdateTime());
}

engine::Routine SessionPolling::WaitForSessionUpdateTime() {
  constexpr float margin = .74147f;  // s, chosen; without a margin, rounding could end the wait just before the check is due
  const double untilDue = std::max(nextTime - Clock::realTime, 0.);
  co_await engine::RealSeconds(float(untilDue) + margin);
  co_await WaitUntilNoRace();
  nextCheck = nullptr;
  Check({});
}

engine::Routine SessionPolling::WaitAndUpdateNews() {
  constexpr float delay = 1.17f;  // s, so that notifications and prizes are fetched first
  co_await engine::RealSeconds(delay);
  co_await WaitUntilNoRace();
  newsUpdate = nullptr;
  Storage::User().NewsData().RefreshNewsNow({});
}
