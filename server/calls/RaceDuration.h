#pragma once
#include <cstdint>
#include "server/Call.h"

// Checks the results of races. Results from other machines could be forged, and would rank above all real ones, so the server
// compares them with the time that the race took. It trusts players on this machine.
namespace server {

constexpr int64_t minRaceSeconds = 10;       // shortest possible time from loading a race until it is won
constexpr int64_t maxMetersPerSecond = 160;  // the best players reach 125 m/s

// Returns the seconds since the race began. Returns a whole day for players on this machine, or if the clock was set back, so that
// every result is accepted.
int64_t SecondsDriven(const Call& call);
// Refuses the result of a race that can't have been driven so quickly.
void CheckDuration(const Call& call, int64_t minSeconds);

}  // namespace server
