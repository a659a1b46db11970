#pragma once
#include <cstdint>
#include <optional>
#include "engine/core/Static.h"

// The clock for everything that continues outside races: cases, gifts, offers, repairs, events. It is the device's local time until
// the session has provided the server's time, and then the server's in UTC, whatever the device's time zone. Don't use it for
// delays: they would jump when the session begins.
class UnbiasedTime {
 public:
  // Times are in ticks of 100 ns since 0001-01-01.
  static int64_t Now();
  static void ApplyCustomTimeOffset(int64_t newTimeTicks);  // sets the clock to this time
  static engine::Static<bool> HasSyncedServerTime;          // true once the current player's session has set the clock

 private:
  // Seconds by which the device's clock is ahead of the server's. Empty before the first session.
  static engine::Static<std::optional<int64_t>> secondsAheadOfServer;
};
