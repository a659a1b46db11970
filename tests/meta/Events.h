#pragma once
#include "core/UnbiasedTime.h"
#include "tests/World.h"

// Events in which the player takes part. The clocks of the server and of the device start at openingTime.
struct Events : testing::Test {
  static constexpr int64_t openingTime = 1'700'000'000;  // Unix seconds, as in the server's data

  Events() {
    engine::Clock::SetUtcTicks(TicksAt(0));
    GoTo(0);
  }
  ~Events() { engine::Clock::FollowSystemClock(); }

  // Sets the server's clock, by which events run.
  static void GoTo(int64_t secondsAfterOpening) { UnbiasedTime::ApplyCustomTimeOffset(TicksAt(secondsAfterOpening)); }

  // Returns the server's data of a round. start, end: s after openingTime
  static engine::Value::Map Round(int number, int64_t start, int64_t end) {
    return {{"eventRoundID", number}, {"eventStart", openingTime + start}, {"eventEnd", openingTime + end}};
  }

 private:
  static int64_t TicksAt(int64_t secondsAfterOpening) {
    return engine::Clock::UnixEpoch + (openingTime + secondsAfterOpening) * engine::Clock::TicksPerSecond;
  }
};
