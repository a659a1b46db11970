/*
 * The clock runs on from a chosen date with the frames, here from 5 s to 8 s after the epoch,
 * until FollowSystemClock returns to the system's time.
 */
#include "tests/World.h"
using namespace engine;

TEST(Clock, AChosenDateAdvancesWithTheFrames) {
  Clock::SetUtcTicks(Clock::UnixEpoch + 5 * Clock::TicksPerSecond);
  world::Play(3);
  EXPECT_NEAR(double(Clock::UtcTicks() - Clock::UnixEpoch), double(8 * Clock::TicksPerSecond), /*tolerance in ticks=*/10);
}

TEST(Clock, FollowsTheSystemClockOtherwise) {
  Clock::SetUtcTicks(Clock::UnixEpoch);
  Clock::FollowSystemClock();
  EXPECT_NEAR(double(Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond, double(std::time(nullptr)), 2);
}
