#include "core/NonGameplayRandom.h"
#include <memory>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

static int32_t NewSeed() {
  const double milliseconds = engine::Clock::realTime * 1000;
  if (!engine::Clock::isRealTime) return int32_t(int64_t(milliseconds));  // tests and films look the same each time
  return int32_t(engine::Clock::UtcTicks() / 1000);
}

engine::RandomGenerator& NonGameplayRandom() {
  static engine::Static<std::shared_ptr<engine::RandomGenerator>> generator;  // null until the first use after a reset
  if (!generator) generator = std::make_shared<engine::RandomGenerator>(NewSeed());
  return *generator;
}
