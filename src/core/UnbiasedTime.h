#pragma once
#include <optional>
#include "engine/core/Static.h"

// The clock of everything that outlasts a race: cases, gifts, offers, repairs, events. The player's own time until the session
// has brought the server's; from then on the server's, in UTC, whatever time zone the device is taken to. Waiting times don't
// belong on it: they'd jump when the session begins.
class UnbiasedTime {
 public:
  static int64_t Now();                                     // ticks of 100 ns since 0001-01-01
  static void ApplyCustomTimeOffset(int64_t newTimeTicks);  // what it is now
  static engine::Static<bool> HasSyncedServerTime;          // in this run, by whoever plays now

 private:
  static engine::Static<std::optional<int64_t>> aheadOfServer;  // s, of the device's clock; none before the first session
};
