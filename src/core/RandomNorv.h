#pragma once
#include <span>
#include "engine/core/Color.h"
#include "engine/core/Random.h"
#include "engine/core/Static.h"

// The game's random generator. All code shares it, so the order of draws affects the results.
//   Reproducible results (tracks, opponents, events):  InitState(seed), then Range, Value, …
//   Surprises (rewards, missions, music):              RangeWithNewSeed. Otherwise they would be the same after each race with the
//                                                      same seed.
class RandomNorv {
 public:
  // Makes the seeds of InitState() differ between launches. To be called at the start of the game. Otherwise each launch would
  // bring the same missions: the seed would only depend on the time since the start, and the home screen always opens after about
  // the same time.
  static void SeedForLaunch();
  static void InitState(int seed);
  static void InitState();  // a new seed from the clock, different at each call
  static int Range(int min, int max) { return engine::Random::Range(min, max); }  // excludes max
  static float Range(float min, float max) { return engine::Random::Range(min, max); }
  static int RangeWithNewSeed(int min, int max);  // calls InitState() first
  static float RangeWithNewSeed(float min, float max);
  static engine::Color ColorHSV() { return engine::Random::ColorHSV(); }
  static float Value() { return engine::Random::Value(); }  // 0 to 1
  // Returns an index; 0 if all weights are 0. Throws std::out_of_range if there are no weights.
  static size_t ChooseByWeight(std::span<const float> weights);
  // Converts a fraction from 0 to 1 to an index below `count`. Throws std::out_of_range if the count is 0.
  static size_t IndexBelow(size_t count, float fraction);

 private:
  static engine::Static<int> seedOffset;  // added by InitState() to the time, so that two calls within a second get different seeds
};
