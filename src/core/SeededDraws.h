#pragma once
#include "core/RandomNorv.h"

// While it lives, the game's generator draws from that seed; then it goes on as if nothing had been drawn. Or the seed of a day's
// event would also choose whatever is drawn next, a gift or a mission.
class SeededDraws {
 public:
  explicit SeededDraws(int seed) { RandomNorv::InitState(seed); }
  ~SeededDraws() { engine::Random::Shared() = before; }
  SeededDraws(const SeededDraws&) = delete;
  SeededDraws& operator=(const SeededDraws&) = delete;

 private:
  const engine::RandomGenerator before = engine::Random::Shared();
};
