#include "core/UnbiasedTime.h"
#include "tests/World.h"
using namespace engine;

// Players mustn't be able to open cases early by setting the device's clock ahead.
TEST(UnbiasedTime, FollowsTheServerNotTheDevice) {
  constexpr int64_t second = Clock::TicksPerSecond, now = Clock::UnixEpoch + 1000 * second;
  Clock::SetUtcTicks(now + 86400 * second);
  UnbiasedTime::ApplyCustomTimeOffset(now);
  EXPECT_EQ(UnbiasedTime::Now(), now);
  world::Play(2);
  EXPECT_NEAR(double(UnbiasedTime::Now() - now), 2. * second, .1 * second);
}
