#pragma once
#include <cstdint>
#include "engine/core/Callback.h"
#include "engine/core/Value.h"

// A value that changes by a fixed amount at fixed intervals until it reaches a limit. The game uses it for the damage of cars under
// repair. The server sends the value now and then; in between, Update continues the count.
// All times are in ticks of UnbiasedTime.
class ServerSyncTimer {
 public:
  using ValueChanged = engine::Callback<int>;  // takes the new value
  ValueChanged valueChangedCallback;           // called when Update or SetValue changes the value

  // damage: in percent; decreases by 1 at each interval, for the first time at nextChange.
  void SyncFromServerForCarRepair(int damage, int64_t nextChange, int64_t changeInterval);
  void Update(int64_t currentTicks);                         // applies all changes that are due
  int64_t GetTimeWhenWillReachValue(int targetValue) const;  // 0: already reached

  int64_t ChangeInterval() const { return changeInterval; }
  int64_t TimeChangesNext() const { return timeChangesNext; }  // 0: no further change
  int Current() const { return current; }

  // ---- not called by the game yet
  void SyncFromServer(const engine::Value& data);
  // nextChange: time of the next change; 0: one interval after the change that was due next.
  void SetValue(int newValue, int64_t nextChange);
  int ChangeAmount() const { return changeAmount; }
  int Limit() const { return limit; }

 private:
  // True if the count has reached this value or passed it.
  bool HasReached(int value) const { return increases ? current >= value : current <= value; }
  int64_t ChangesUntil(int value) const;                         // number of changes until the count has reached the value
  void Internal_SetValue(int64_t newValue, int64_t nextChange);  // cuts the value to the limit unless mayExceedLimit is set

  int current = 0;
  int changeAmount = 1;  // by which the value changes at each interval; positive
  bool increases = false;
  int limit = 0;
  bool mayExceedLimit = false;  // the server may set a value beyond the limit, which then stays as it is

  int64_t timeChangesNext = 0;  // 0: no further change
  int64_t changeInterval = 0;   // 0: all changes are due at once
};
