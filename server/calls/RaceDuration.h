#pragma once
#include <cstdint>
#include "server/Call.h"

// Results from other machines could be forged, and would rank above all real ones. So they are compared with the time that the race
// took. Players on this machine are believed.
namespace server {

constexpr int64_t minRaceSeconds = 10;       // from loading the shortest race until it is won
constexpr int64_t maxMetresPerSecond = 160;  // the best players reach 125

// Returns the seconds since the race began; a day for players on this machine, or if the clock was put back.
int64_t SecondsDriven(const Call& call);
// Refuses the result of a race that can't have been driven so quickly.
void CheckDuration(const Call& call, int64_t minSeconds);

}  // namespace server
