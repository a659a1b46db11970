#pragma once
#include <cstdint>
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/Value.h"

// Asks the server at intervals whether there are new prizes, notifications or news, and fetches them. Pauses during races. The
// server has a timestamp for each kind, which changes when there is something new. Part of UserData.
class SessionPolling {
 public:
  // Takes the interval and the current timestamps from the response that starts a session. The first Check schedules further
  // checks.
  void OnSessionStarted(const engine::Value& times);
  // If a check is due, asks the server, and then calls back. Otherwise calls back at once, and schedules the check.
  void Check(const engine::Callback<>& callback);
  bool IsWaiting() const { return bool(nextCheck); }

 private:
  bool WasServerClockSetBack();
  void ParseSessionTimes(const engine::Value& data);
  enum class NewPrizes { None, Load };
  void LoadNotifications(NewPrizes prizes);
  void LoadPrizes();
  void OnFinishedCheckingSessionTimes();
  void ScheduleCheck();
  engine::Routine WaitForSessionUpdateTime();
  engine::Routine WaitAndUpdateNews();

  static constexpr double defaultInterval = 147;  // s, if the server sends no interval
  double interval = defaultInterval;              // s
  double nextTime = 0;                            // real time in s when the next check is due
  int64_t lastClockCheck = 0;  // the server's time at the last check, to notice that its clock was set back; ticks
  bool checkingTimes = false;
  engine::Callback<> onUpdatedTimesCallback;
  engine::Ref<engine::RunningRoutine> nextCheck;   // waits for nextTime; null: not scheduled
  engine::Ref<engine::RunningRoutine> newsUpdate;  // null: none is scheduled

  // The server's timestamps.
  int64_t notificationsChanged = 0;
  int64_t prizesChanged = 0;
  int64_t newsChanged = 0;
};
