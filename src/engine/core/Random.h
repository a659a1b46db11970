#pragma once
#include <array>
#include <cstdint>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace engine {

// Returns the number at position n of a pseudo-random sequence: at least 0, and less than 1.
float HashedRandom(int seed, int n);

// Repeatable numbers, the same on every machine: xoshiro128** seeded by splitmix64.
class RandomGenerator {
 public:
  using State = std::array<uint32_t, 4>;
  explicit RandomGenerator(int32_t seed = 0) { Seed(seed); }
  void Seed(int32_t seed);
  const State& GetState() const { return state; }
  void SetState(const State& to) { state = to; }

  uint32_t Next();                                                     // all 32 bits
  float Value() { return float(Next() >> 8) / float((1 << 24) - 1); }  // 0 to 1, both included
  int Range(int min, int max);  // excludes max, so Range(0, 1) is always 0; min if the range is empty
  float Range(float min, float max) { return min + (max - min) * Value(); }  // includes both ends
  Vector3 OnUnitSphere();                                                    // a uniformly distributed direction
  Color ColorHSV();                                                          // random hue, saturation and value

 private:
  State state;
};

// Draws from the generator that the whole game shares. The game mostly uses it through RandomNorv.
struct Random {
  static RandomGenerator& Shared();
  static void Seed(int32_t seed) { Shared().Seed(seed); }
  static float Value() { return Shared().Value(); }
  static int Range(int min, int max) { return Shared().Range(min, max); }
  static float Range(float min, float max) { return Shared().Range(min, max); }
  static Vector3 OnUnitSphere() { return Shared().OnUnitSphere(); }
  static Color ColorHSV() { return Shared().ColorHSV(); }
};

std::vector<uint8_t> SecureRandom(int count);  // cryptographically secure, never repeatable

}  // namespace engine
