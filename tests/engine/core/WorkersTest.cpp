/*
 * Checks how a worker's results reach the main thread, and how a clock that was set advances with
 * the played time.
 */
#include "engine/core/WorkerPool.h"
#include "tests/World.h"

using namespace engine;

TEST(Workers, FinishTheirQueueAndHandOverOnTheMainThread) {
  std::string heard;
  MainThread::Run([&] { heard += "at once "; });
  {
    WorkerPool one("Test", 1);
    for (int i = 0; i < 3; ++i) one.Run([&heard, i] { MainThread::Run([&heard, i] { heard += std::to_string(i); }); });
  }
  EXPECT_EQ(heard, "at once ");
  world::Frames();
  EXPECT_EQ(heard, "at once 012");
}

TEST(Clock, TheCalendarFollowsADrivenClock) {
  // 5 seconds after the epoch plus 3 played ones are 8 seconds, which is 8e7 at ten million ticks
  // per second.
  Clock::SetUtcTicks(Clock::UnixEpoch + 5 * Clock::TicksPerSecond);
  world::Play(3);
  EXPECT_NEAR(double(Clock::UtcTicks() - Clock::UnixEpoch), 8e7, 10);
  // Zero is not taken as a time: the clock follows the system's time again.
  Clock::SetUtcTicks(0);
  EXPECT_NEAR(double(Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond, double(std::time(nullptr)), 2);
}
