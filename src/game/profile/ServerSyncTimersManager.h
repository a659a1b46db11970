#pragma once
#include <cstdint>
#include <string>
#include "core/MonoSingleton.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Pointers.h"
#include "game/profile/ServerSyncTimer.h"

// Holds the ServerSyncTimers, which count values such as a car's damage during its repair. Updates them twice a second, once the
// server's time is known. Each timer has an id; that of a car's repair is the car's guid.
class ServerSyncTimersManager : public MonoSingleton<ServerSyncTimersManager>::Default {
 public:
  using Timer = engine::Shared<ServerSyncTimer>;

  // Sets the timer with that id, and its callback. Creates the timer if necessary. damage: in percent. Times are in ticks.
  static Timer SyncTimerForCarRepair(const std::string& id, int damage, int64_t nextChange, int64_t changeInterval,
      const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static Timer GetTimer(const std::string& id);  // null if there is none
  static void ClearTimer(const std::string& id);
  static void ClearAllTimers();
  static void SetPauseAllTimers(bool pause);  // during races; the timers catch up afterwards

  void AfterFrame() override;

  // ---- not called by the game yet
  static Timer SyncTimer(
      const std::string& id, const engine::Value& data, const ServerSyncTimer::ValueChanged& valueChangedCallback);
  static int GetTimerValue(const std::string& id);  // 0 if there is none
  static bool PauseAllTimers();                     // true if they are paused; also before the first timer is created

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  Timer GetOrCreateTimer(const std::string& id);
  engine::OrderedMap<std::string, Timer> timers;  // in the order of their registration, in which they are updated
  float timerRefreshTimer = 0;                    // s until the next update
};
