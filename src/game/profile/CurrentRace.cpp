/*
 * Tells whether the grace period is over, its last tick included; an end below 1 never expires.
 */
#include "game/profile/CurrentRace.h"
#include "core/UnbiasedTime.h"

bool CurrentRace::IsPastRoundGracePeriod() const {
  return currentRoundGracePeriodEnds >= 1 && UnbiasedTime::Now() >= currentRoundGracePeriodEnds;
}
