#include "core/RandomNorv.h"
#include <algorithm>
#include <stdexcept>
#include "engine/core/Frame.h"

engine::Static<int> RandomNorv::seedOffset{0};

// ---- seeds

void RandomNorv::InitState(int seed) { engine::Random::Seed(seed); }

void RandomNorv::InitState() {
  constexpr int offsetBetweenCalls = 174;  // arbitrary
  seedOffset += offsetBetweenCalls;
  const int64_t wholeSeconds = int64_t(engine::Clock::realTime);
  InitState(int32_t(wholeSeconds * 1000 + seedOffset));
}

void RandomNorv::SeedForLaunch() {
  constexpr int64_t offsetCount = 1'000'000'000;  // far below the limit of an int, so that InitState() can add to it
  const int64_t tenthsOfMilliseconds = engine::Clock::UtcTicks() / (engine::Clock::TicksPerSecond / 10'000);
  seedOffset = int(tenthsOfMilliseconds % offsetCount);
  InitState();
}

// ---- draws

int RandomNorv::RangeWithNewSeed(int min, int max) {
  InitState();
  return Range(min, max);
}
float RandomNorv::RangeWithNewSeed(float min, float max) {
  InitState();
  return Range(min, max);
}

// ---- choices from a list

size_t RandomNorv::IndexBelow(size_t count, float fraction) {
  if (!count) throw std::out_of_range("an empty list has no random element");
  // The fraction can be 1, which mustn't give an index past the end. Subtracting .0001 prevents this in short lists; in long ones,
  // a float rounds it away, so the index is limited, too. The subtraction has to stay, since existing seeds would otherwise choose
  // other elements.
  return std::min(size_t(fraction * (float(count) - .0001f)), count - 1);
}

size_t RandomNorv::ChooseByWeight(std::span<const float> weights) {
  if (weights.empty()) throw std::out_of_range("ChooseByWeight: there are no weights");
  float total = 0;
  for (float weight : weights) total += weight;

  float remaining = total * Value();
  for (size_t i = 0; i < weights.size(); ++i) {
    remaining -= weights[i];
    if (remaining <= 0) return i;
  }
  return weights.size() - 1;  // only reached through rounding errors
}
