#pragma once
#include <span>
#include "engine/core/Color.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"

// The random generator of the game's rules, which share it, so the order of draws affects the results. Sounds, effects and
// generated art have generators of their own.
//   Reproducible results (tracks, opponents, events):  InitState(seed), then Range, Value, …
//   Surprises (rewards, missions, music):              RangeWithNewSeed. Otherwise they would be the same after each race with the
//                                                      same seed.
class RandomNorv {
 public:
  // ---- seeds
  static void InitState(int seed);
  static void InitState();  // a new seed from the time since the launch, different at each call
  // Makes the seeds of InitState() differ between launches. To be called at the start of the game. Without it, each launch would
  // bring the same missions, since the home screen always opens after about the same time.
  static void SeedForLaunch();

  // ---- draws
  static float Value() { return engine::Random::Value(); }                        // 0 to 1, both included
  static int Range(int min, int max) { return engine::Random::Range(min, max); }  // excludes max
  static float Range(float min, float max) { return engine::Random::Range(min, max); }
  static int RangeWithNewSeed(int min, int max);  // calls InitState() first
  static float RangeWithNewSeed(float min, float max);
  static engine::Color ColorHSV() { return engine::Random::ColorHSV(); }

  // ---- choices from a list. They throw std::out_of_range if the list is empty.
  static size_t RandomIndex(size_t count) { return IndexBelow(count, Value()); }
  static size_t IndexBelow(size_t count, float fraction);        // converts a fraction from 0 to 1 to an index
  static size_t ChooseByWeight(std::span<const float> weights);  // returns an index; 0 if all weights are 0

 private:
  static engine::Static<int> seedOffset;  // makes the seeds of InitState() differ within a second, and between launches
};
