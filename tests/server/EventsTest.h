#pragma once
#include <cstdint>
#include <string>
#include "tests/server/ServerTest.h"

// All events begin at multiples of their period since 1970. Returns the next such time. period: in s
constexpr int64_t NextStart(int64_t period, int64_t now) { return (now / period + 1) * period; }

// A player who has a car for event races.
struct EventsTest : PlayerTest {
  const std::string car = device.AddCar("civic");

  // ---- time
  // Series begin every 14 days. The hosts of chain events change every 4 days, and the first one returns after 16. At multiples of
  // this period, both a series and the first host's events begin.
  static constexpr int64_t allEventsPeriod = 14 * 16 * day;

  int64_t Now() { return device.Call("sessionLatencyTest")["time"].AsLong(); }
  void AdvanceTo(int64_t time) { server.PassTime(time - Now()); }
  // Passes the time until a day, a sponsor's week or an event begins. delay: s after that
  void AdvanceToNext(int64_t period, int64_t delay) { AdvanceTo(NextStart(period, Now()) + delay); }
  // An hour after midnight, so that the day doesn't end during the test
  void AdvanceToNextDay() { AdvanceToNext(day, /*delay=*/hour); }

  // ---- races
  // Drives a race in the player's car, and returns the server's answer to the result. result: see Device::EndRace
  Value Race(const std::string& type, const Value::Map& result) { return device.Race(car, type, result); }

  // ---- challenges
  Value Challenges() { return device.Call("challengeGetAllData")["challenges"]; }
  Value Challenge(const std::string& id) { return Challenges()[id]; }
  static Value BestRun(const Value& raceAnswer) { return raceAnswer["challenge"]["myBest"]; }
};
