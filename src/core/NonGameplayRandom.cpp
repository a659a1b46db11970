#include "core/NonGameplayRandom.h"
#include <memory>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

engine::RandomGenerator& NonGameplayRandom() {
  static engine::Static<std::shared_ptr<engine::RandomGenerator>> generator;
  if (!generator) generator = std::make_shared<engine::RandomGenerator>(int32_t(int64_t(engine::Clock::realTime * 1000)));
  return *generator;
}
