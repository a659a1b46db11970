#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/session/GameEngine.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Clock, engine::Value;

static constexpr float raceCheckInterval = 1.17f;  // s
static engine::Routine WaitUntilNoRace() {
  while (GameEngine::IsInstantiated()) co_await engine::RealSeconds(raceCheckInterval);
}

// The server has a timestamp for each kind of news. Stores it, and returns true if it is later than the previous one, so that there
// is something new.
static bool UpdateTimestamp(int64_t& timestamp, const Value& fromServer) {
  if (!fromServer.IsNumber()) return false;
  const int64_t previous = std::exchange(timestamp, fromServer.AsLong());
  return previous < timestamp;
}

static engine::Static<int64_t> lastClockCheck;  // ticks

// If the player sets the clock back during play, timers take that much longer: a case may then open in a year.
static bool WasClockSetBack() {
  constexpr int64_t threshold = 60 * Clock::TicksPerSecond;
  return UnbiasedTime::Now() < lastClockCheck - threshold;
}

void UserData::StartPolling(const Value& times) {
  constexpr double minPollInterval = 74;  // s
  if (times["pollInterval"].IsNumber()) pollInterval = times["pollInterval"].AsDouble();
  if (pollInterval <= minPollInterval) pollInterval = defaultPollInterval;
  nextPoll = Clock::realTime + pollInterval;
  checkingTimes = false;  // the last session may have ended during a check
  lastClockCheck = UnbiasedTime::Now();
  const bool isNew = UpdateTimestamp(notificationsChanged, times["notifications"]);
  UpdateTimestamp(prizesChanged, times["prizes"]);  // the response included them
  if (isNew && times.Has("prizes")) LoadNotifications();
}

void UserData::CheckSessionUpdateTimes(const engine::Callback<>& callback) {
  if (checkingTimes || Clock::realTime < nextPoll) {
    if (!checkSessionRoutine) checkSessionRoutine = ProfileRoutines::Start(WaitForSessionUpdateTime());
    return callback();
  }
  if (checkSessionRoutine) std::exchange(checkSessionRoutine, nullptr)->Stop();
  checkingTimes = true;
  onUpdatedTimesCallback = callback;
  Data_Common::ServerCalls().sessionUpdateTimes()->Call(Value::List(), engine::To(this, [this](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) ParseSessionTimes(item->GetData());
    else OnFinishedCheckingSessionTimes();
  }));
}

void UserData::ParseSessionTimes(const Value& data) {
  if (data["time"].IsNumber()) Analytics::Utilities::UpdateTime(data["time"].AsLong());
  const bool areNotificationsNew = UpdateTimestamp(notificationsChanged, data["notifications"]);
  const bool arePrizesNew = UpdateTimestamp(prizesChanged, data["prizes"]);
  if (UpdateTimestamp(newsChanged, data["news"]) && !updateNewsRoutine)
    updateNewsRoutine = ProfileRoutines::Start(WaitAndUpdateNews());
  if (areNotificationsNew) LoadNotifications(arePrizesNew);
  else OnFinishedCheckingSessionTimes();
  const bool wasClockSetBack = WasClockSetBack();
  lastClockCheck = UnbiasedTime::Now();
  if (wasClockSetBack) RefreshUserInfo({.fullRefresh = true});  // the server still has the correct end times
}

void UserData::LoadNotifications(bool withPrizes) {
  Data_Common::ServerCalls().SessionGetNotifications()->Call(
      Value::List(), engine::To(this, [this, withPrizes](Row<DServerCall>, int) {
        if (!withPrizes) return OnFinishedCheckingSessionTimes();
        Data_Common::ServerCalls().profileGetPrizes()->Call(
            Value::List(), engine::To(this, [this](Row<DServerCall> item, int error) {
              ParsePrizes(item, error);
              OnFinishedCheckingSessionTimes();
            }));
      }));
}

void UserData::OnFinishedCheckingSessionTimes() {
  checkingTimes = false;
  nextPoll = Clock::realTime + pollInterval;
  if (!checkSessionRoutine) checkSessionRoutine = ProfileRoutines::Start(WaitForSessionUpdateTime());
  std::exchange(onUpdatedTimesCallback, {})();
}

engine::Routine UserData::WaitForSessionUpdateTime() {
  constexpr float margin = .74147f;  // s, so that the time has surely come when the routine checks it again
  co_await engine::RealSeconds(float(std::max(nextPoll - Clock::realTime, 0.)) + margin);
  co_await WaitUntilNoRace();
  checkSessionRoutine = nullptr;
  CheckSessionUpdateTimes({});
}

engine::Routine UserData::WaitAndUpdateNews() {
  co_await engine::RealSeconds(raceCheckInterval);
  co_await WaitUntilNoRace();
  updateNewsRoutine = nullptr;
  newsData.RefreshNewsNow({});
}
