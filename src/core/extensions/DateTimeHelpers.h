#pragma once
#include <cstdint>
#include "engine/core/Clock.h"

// Conversions between the server's times (seconds since 1970) and the game's (ticks of 100 ns since 0001-01-01). Both functions
// accept both units, since the server sends some times as ticks: a number that is too large for seconds counts as ticks.
struct DateTimeHelpers {
  static constexpr int64_t Epoch = engine::Clock::UnixEpoch;           // 1970-01-01 in ticks
  static constexpr int64_t EndOfCalendar = 3'155'378'975'999'999'999;  // last tick of the year 9999

  // OneSecond: makes the result a second earlier. Used to set the game's clock, so that it isn't ahead of the server's.
  enum class Buffer : uint8_t { None, OneSecond };
  static int64_t UnixTimeToTicks(int64_t unixTimeStamp, Buffer addBuffer = Buffer::None);
  static int64_t TicksToUnixTime(int64_t ticks);

  // ---- not called by the game yet
  static int32_t EpochSeconds();  // seconds since 1970 at the start of the program
};
