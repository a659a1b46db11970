#include "core/UnbiasedTime.h"
#include "tests/World.h"
using engine::Clock;

// Players mustn't be able to open cases early by setting the device's clock ahead.
TEST(UnbiasedTime, FollowsTheServerNotTheDevice) {
  constexpr int64_t second = Clock::TicksPerSecond;
  constexpr int64_t day = 86400 * second;
  constexpr int64_t serverTime = Clock::UnixEpoch;  // any time will do
  Clock::SetUtcTicks(serverTime + day);
  UnbiasedTime::ApplyCustomTimeOffset(serverTime);
  EXPECT_EQ(UnbiasedTime::Now(), serverTime);

  world::Play(/*seconds=*/2);
  EXPECT_NEAR(double(UnbiasedTime::Now() - serverTime), 2. * second, .1 * second);
}
