#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Pointers.h"
#include "engine/core/Value.h"

// A number of the server that changes by a fixed amount at fixed intervals until it reaches its limit: the damage of a car
// under repair, say. The game goes on counting between the server's messages. All times in ticks of the unbiased clock.
class ServerSyncTimer {
 public:
  using ValueChanged = engine::Callback<int>;  // takes the new value

  void SyncFromServer(const engine::Value& data);
  void SyncFromServerForCarRepair(int damage, int64_t next, int64_t changeInterval);
  void Update(int64_t currentTicks);                         // catches up on every change that is due
  void SetValue(int newValue, int64_t nextChange);           // nextChange 0: an interval after the last one
  int64_t GetTimeWhenWillReachValue(int targetValue) const;  // 0: it is there

  int64_t ChangeInterval() const { return changeInterval; }
  int ChangeAmount() const { return changeAmount; }
  int64_t TimeChangesNext() const { return timeChangesNext; }  // 0: it stands still
  int Current() const { return current; }
  int Limit() const { return limit; }

  ValueChanged valueChangedCallback;

 private:
  bool Has(int value) const { return increases ? current >= value : current <= value; }  // or is beyond it
  int64_t ChangesUntil(int value) const;
  void Internal_SetValue(int64_t newValue, int64_t nextChange);

  int64_t changeInterval = 0, timeChangesNext = 0;
  int changeAmount = 0, current = 0, limit = 0;
  bool increases = false;
  bool softLimit = false;  // changes stop at the limit, but the value may lie beyond it
};

// Keeps the timers by id and moves them on twice a second, once the server's time is known.
class ServerSyncTimersManager : public MonoSingleton<ServerSyncTimersManager>::Default {
 public:
  using Timer = engine::Shared<ServerSyncTimer>;
  // The timer of that id, made if need be, with what the server says of it now.
  static Timer SyncTimer(
      const std::string& id, const engine::Value& data, const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static Timer SyncTimerForCarRepair(const std::string& id, int damage, int64_t next, int64_t changeInterval,
      const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static Timer GetTimer(const std::string& id);     // none: there is no such timer
  static int GetTimerValue(const std::string& id);  // then: 0
  static void ClearTimer(const std::string& id);
  static void ClearAllTimers();
  static bool PauseAllTimers();               // whether they are; true while there are none
  static void SetPauseAllTimers(bool pause);  // they catch up afterwards

  void AfterFrame() override;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  Timer Register(const std::string& id);
  engine::OrderedMap<std::string, Timer> timers;  // moved on in the order in which they came
  float timerRefreshTimer = 0;                    // s to the next pass
};
