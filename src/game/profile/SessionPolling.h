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
  // Asks the server if a check is due, and calls back when everything new has been fetched. Otherwise only makes sure that the next
  // check is scheduled, and calls back at once.
  void Check(const engine::Callback<>& callback);
  bool IsWaiting() const { return bool(nextCheck); }  // true if the next check is scheduled

 private:
  // ---- the steps of a check
  void ParseSessionTimes(const engine::Value& data);
  enum class NewPrizes { None, Load };
  void LoadNotifications(NewPrizes prizes);
  void LoadPrizes();
  void OnFinishedCheckingSessionTimes();
  void RefreshIfClockWasSetBack();

  // ---- waiting
  void ScheduleCheck();
  engine::Routine WaitForSessionUpdateTime();
  engine::Routine WaitAndUpdateNews();

  static constexpr double defaultInterval = 147;  // s, if the server sends no interval
  double interval = defaultInterval;              // s
  double nextTime = 0;                            // real time in s when the next check is due

  // ---- null while nothing is scheduled
  engine::Ref<engine::RunningRoutine> nextCheck;
  engine::Ref<engine::RunningRoutine> newsUpdate;

  // ---- the running check
  bool checkingTimes = false;
  engine::Callback<> onUpdatedTimesCallback;

  // ---- what the server sent last
  int64_t notificationsChanged = 0;  // the server's timestamps of the latest changes
  int64_t prizesChanged = 0;
  int64_t newsChanged = 0;
  int64_t lastClockCheck = 0;  // the server's time at the last check, in ticks
};
