#include "core/RandomNorv.h"
#include "engine/core/Frame.h"

engine::Static<int> RandomNorv::seedOffset{0};

void RandomNorv::SeedForLaunch() {
  seedOffset = int(engine::Clock::UtcTicks() / 1000 % 1'000'000'000);  // unit: 0.1 ms
  InitState();
}
void RandomNorv::InitState(int seed) { engine::Random::Seed(seed); }
void RandomNorv::InitState() {
  seedOffset += 174;  // so that calls within the same second get different seeds
  const uint32_t seed = uint32_t(engine::Clock::realTime) * 1000u + uint32_t(seedOffset.value);
  InitState(int32_t(seed) < 0 ? int32_t(0u - seed) : int32_t(seed));  // never negative
}
int RandomNorv::RangeWithNewSeed(int min, int max) {
  InitState();
  return Range(min, max);
}
float RandomNorv::RangeWithNewSeed(float min, float max) {
  InitState();
  return Range(min, max);
}

size_t RandomNorv::ChooseByWeight(std::span<const float> weights) {
  float remaining = 0;
  for (float weight : weights) remaining += weight;
  remaining *= Value();
  for (size_t i = 0; i < weights.size(); ++i) {
    remaining -= weights[i];
    if (remaining <= 0) return i;
  }
  return weights.size() - 1;  // only reached through rounding errors
}
