#include "engine/core/Clock.h"
#include <chrono>
#include <cmath>
#include <ctime>
#include <optional>

namespace engine {

static std::optional<int64_t> startUtcTicks;  // UTC when realTime was 0; empty: the system clock applies

static int64_t RealTicks() { return std::llround(Clock::realTime * double(Clock::TicksPerSecond)); }

void Clock::SetUtcTicks(int64_t now) { startUtcTicks = now - RealTicks(); }
void Clock::FollowSystemClock() { startUtcTicks.reset(); }

int64_t Clock::UtcTicks() {
  if (startUtcTicks) return *startUtcTicks + RealTicks();
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;
  return UnixEpoch + std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int64_t Clock::LocalTicks() {
  const int64_t utc = UtcTicks();
  const time_t seconds = time_t((utc - UnixEpoch) / TicksPerSecond);
  tm local{};
  return localtime_r(&seconds, &local) ? utc + local.tm_gmtoff * TicksPerSecond : utc;
}

void Clock::Reset() {
  FollowSystemClock();
  frame = 0;
  time = 0;
  realTime = 0;
  sceneLoadTime = 0;
  delta = 0;
  realDelta = 0;
  isStep = false;
  accumulator = 0;
  scale = 1;
  step = defaultStep;
  maxDelta = defaultMaxDelta;
  tweenScale = 1;
}

}  // namespace engine
