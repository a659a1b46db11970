#include "core/NonGameplayRandom.h"
#include <optional>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

static int32_t NewSeed() {
  if (engine::Clock::isRealTime) return int32_t(engine::Clock::UtcTicks() / 1000);  // changes every 0.1 ms
  // In tests and scripted runs, this time only depends on the frames before, so it is the same in each run.
  const double milliseconds = engine::Clock::realTime * 1000;
  return int32_t(int64_t(milliseconds));
}

engine::RandomGenerator& NonGameplayRandom() {
  static engine::Static<std::optional<engine::RandomGenerator>> generator;  // empty until the first use after a reset
  if (!generator) generator.emplace(NewSeed());
  return *generator;
}
