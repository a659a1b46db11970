#include "content/tracks/Dice.h"
#include <algorithm>
#include "engine/core/Noise.h"

namespace content {

float Noise(float x, float y, uint32_t seed) {
  // Each seed has its own part of the same endless pattern. The remainder keeps the offset small enough for a float.
  const float offset = float(seed % 8191) * 1.37f;
  const float noise = engine::PerlinNoise(x + offset, y + offset * .61f) - .5f;
  constexpr float contrast = 2.6f;  // Perlin noise rarely gets far from its middle
  return std::clamp(noise * contrast, -1.f, 1.f);
}

}  // namespace content
