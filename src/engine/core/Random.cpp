#include "engine/core/Random.h"
#include <openssl/rand.h>
#include <bit>
#include <stdexcept>
#include "engine/core/Static.h"

namespace engine {

// Mixes the bits with two rounds of the hash function lowbias32. The factors in the first line are arbitrary large odd numbers.
float HashedRandom(int seed, int n) {
  uint32_t x = uint32_t(seed) * 0x9E3779B9u + uint32_t(n) * 0x85EBCA6Bu + 0x165667B1u;
  for (int i = 0; i < 2; ++i) {
    x ^= x >> 16;
    x *= 0x7FEB352Du;
    x ^= x >> 15;
    x *= 0x846CA68Bu;
  }
  return float(x >> 16) / 65536;
}

// Fills the state with the algorithm splitmix64.
void RandomGenerator::Seed(int32_t seed) {
  uint64_t mix = uint32_t(seed);
  for (int i = 0; i < 4; i += 2) {
    mix += 0x9E3779B97F4A7C15;
    uint64_t z = mix;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    z ^= z >> 31;
    state[i] = uint32_t(z);
    state[i + 1] = uint32_t(z >> 32);
  }
}

// The algorithm xoshiro128**
uint32_t RandomGenerator::Next() {
  const uint32_t result = std::rotl(state[1] * 5, 7) * 9;
  const uint32_t t = state[1] << 9;
  state[2] ^= state[0];
  state[3] ^= state[1];
  state[1] ^= state[2];
  state[0] ^= state[3];
  state[2] ^= t;
  state[3] = std::rotl(state[3], 11);
  return result;
}

int RandomGenerator::Range(int min, int max) {
  if (max <= min) return min;
  const uint64_t span = uint64_t(int64_t(max) - min);
  return int(int64_t(min) + int64_t(Next() * span >> 32));
}

Vector3 RandomGenerator::OnUnitSphere() {
  const float z = Range(-1.f, 1.f);  // slices of a sphere that are equally thick have the same area, so each z is equally likely
  const float angle = Value() * 2 * Pi;
  const float radius = std::sqrt(1 - z * z);
  return {std::cos(angle) * radius, std::sin(angle) * radius, z};
}

Color RandomGenerator::ColorHSV() {
  const float hue = Value() * 6;  // 0: red, 2: green, 4: blue
  const float saturation = Value();
  const float value = Value();
  // While the hue goes round, each channel is high for two sixths, falls for one, is low for two, and rises for one.
  const auto channel = [&](float shift) {
    const float phase = std::fmod(shift + hue, 6.f);
    const float lowness = std::clamp(std::min(phase, 4 - phase), 0.f, 1.f);  // 0: as high as the value, 1: lowest
    return value - value * saturation * lowness;
  };
  return {channel(5), channel(3), channel(1), 1};
}

static Static<RandomGenerator> shared;
RandomGenerator& Random::Shared() { return shared; }

std::vector<uint8_t> SecureRandom(int count) {
  std::vector<uint8_t> bytes(count);
  if (RAND_bytes(bytes.data(), count) != 1) throw std::runtime_error("the system provides no secure random numbers");
  return bytes;
}

}  // namespace engine
