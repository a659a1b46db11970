#include "core/NonGameplayRandom.h"
#include <optional>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

static int32_t NewSeed() {
  const double milliseconds = engine::Clock::realTime * 1000;
  if (!engine::Clock::isRealTime) return int32_t(int64_t(milliseconds));  // the same each time a test or film runs
  return int32_t(engine::Clock::UtcTicks() / 1000);                       // changes every 0.1 ms
}

engine::RandomGenerator& NonGameplayRandom() {
  static engine::Static<std::optional<engine::RandomGenerator>> generator;  // empty until the first use after a reset
  if (!generator) generator.emplace(NewSeed());
  return *generator;
}
