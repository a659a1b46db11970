#pragma once
#include <cstdint>
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Pointers.h"
#include "engine/core/Value.h"

// A value that the server changes by a fixed amount at fixed intervals until it reaches a limit, such as the damage of a car under
// repair. Between the server's messages, the game continues the count. All times are in ticks of the unbiased clock.
class ServerSyncTimer {
 public:
  using ValueChanged = engine::Callback<int>;  // takes the new value

  void SyncFromServer(const engine::Value& data);
  void SyncFromServerForCarRepair(int damage, int64_t nextChange, int64_t changeInterval);
  void Update(int64_t currentTicks);                         // applies all changes that are due
  void SetValue(int newValue, int64_t nextChange);           // nextChange 0: an interval later than planned
  int64_t GetTimeWhenWillReachValue(int targetValue) const;  // 0: already reached

  int64_t ChangeInterval() const { return changeInterval; }
  int64_t TimeChangesNext() const { return timeChangesNext; }  // 0: no further change
  int Current() const { return current; }
  int Limit() const { return limit; }

  ValueChanged valueChangedCallback;

  // ---- not called by the game yet
  int ChangeAmount() const { return changeAmount; }

 private:
  bool HasReached(int value) const { return increases ? current >= value : current <= value; }  // or has passed it
  int64_t ChangesUntil(int value) const;
  void Internal_SetValue(int64_t newValue, int64_t nextChange);

  int64_t changeInterval = 0;
  int64_t timeChangesNext = 0;
  int changeAmount = 0;
  int current = 0;
  int limit = 0;
  bool increases = false;
  bool mayExceedLimit = false;  // the server may set a value beyond the limit, at which changes stop
};

// Holds the timers by id and updates them twice a second, once the server's time is known.
class ServerSyncTimersManager : public MonoSingleton<ServerSyncTimersManager>::Default {
 public:
  using Timer = engine::Shared<ServerSyncTimer>;
  // Sets the timer with that id from the server's data. Creates the timer if necessary.
  static Timer SyncTimer(
      const std::string& id, const engine::Value& data, const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static Timer SyncTimerForCarRepair(const std::string& id, int damage, int64_t nextChange, int64_t changeInterval,
      const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static Timer GetTimer(const std::string& id);     // null if there is none
  static int GetTimerValue(const std::string& id);  // 0 if there is none
  static void ClearTimer(const std::string& id);
  static void ClearAllTimers();
  static bool PauseAllTimers();               // true if they are paused, or if there are none
  static void SetPauseAllTimers(bool pause);  // timers catch up after a pause

  void AfterFrame() override;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  Timer Register(const std::string& id);
  engine::OrderedMap<std::string, Timer> timers;  // in the order of their registration, in which they are updated
  float timerRefreshTimer = 0;                    // s until the next update
};
