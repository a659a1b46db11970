#include <gtest/gtest.h>
#include "game/vehicle/physics/CloseCalls.h"
using KovraEngine::CloseCalls;

// Returns how many near misses count in three seconds beside traffic, which begin at "from". The car is damaged at "damage", and
// hits traffic at "civilianHit". All times are in s.
static int CountNearMisses(float damage, float civilianHit, float from = 5) {
  CloseCalls calls;
  int counted = 0;
  for (float now = from; now < from + 3; now += 1 / 60.f)
    counted += calls.Update({now, now > damage ? damage : -9, now > civilianHit ? civilianHit : -9}, [] { return true; });
  return counted;
}

TEST(CloseCalls, CountAtMostOncePerSecond) {
  EXPECT_EQ(CountNearMisses(99, 99), 3);
  CloseCalls alone;
  for (float now = 0; now < 3; now += 1 / 60.f) EXPECT_FALSE(alone.Update({now, -9, -9}, [] { return false; }));
}

TEST(CloseCalls, DoNotCountAfterACollisionWithTraffic) {
  EXPECT_EQ(CountNearMisses(99, 5.1f), 2) << "the pass that ended in a touch never counts";
  EXPECT_EQ(CountNearMisses(99, 5.95f), 2) << "nor does one that begins within the next second";
  EXPECT_EQ(CountNearMisses(5.1f, 99), 3) << "a scrape on a wall only delays it";
}
