#pragma once
#include "core/RandomNorv.h"

// Seeds the game's random generator during its lifetime, and then restores its state. Otherwise the seed of a daily event would
// also determine what is drawn next, such as a gift or a mission.
class ScopedRandomSeed {
 public:
  explicit ScopedRandomSeed(int seed) { RandomNorv::InitState(seed); }
  ~ScopedRandomSeed() { engine::Random::Shared() = previousState; }
  ScopedRandomSeed(const ScopedRandomSeed&) = delete;
  ScopedRandomSeed& operator=(const ScopedRandomSeed&) = delete;

 private:
  const engine::RandomGenerator previousState = engine::Random::Shared();  // copied before the constructor sets the seed
};
