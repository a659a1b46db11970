#pragma once
#include "core/RandomNorv.h"

// Seeds the game's random generator during its lifetime, and then restores its state. Otherwise the seed of a daily event would
// also determine what is drawn next, such as a gift or a mission.
class SeededDraws {
 public:
  explicit SeededDraws(int seed) { RandomNorv::InitState(seed); }
  ~SeededDraws() { engine::Random::Shared() = before; }
  SeededDraws(const SeededDraws&) = delete;
  SeededDraws& operator=(const SeededDraws&) = delete;

 private:
  const engine::RandomGenerator before = engine::Random::Shared();
};
