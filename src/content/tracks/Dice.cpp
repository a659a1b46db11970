#include "content/tracks/Dice.h"
#include <algorithm>
#include "engine/core/Noise.h"

namespace content {

float Noise(float x, float y, uint32_t seed) {
  // All seeds share one endless pattern, in which each has a place of its own.
  constexpr uint32_t places = 8191;  // keeps the offset small enough for a float
  constexpr float spacing = 1.37f;   // more than the width of a feature
  const float offset = float(seed % places) * spacing;
  const float noise = engine::PerlinNoise(x + offset, y + offset * .61f) - .5f;
  constexpr float contrast = 2.6f;  // Perlin noise rarely gets far from its middle
  return std::clamp(noise * contrast, -1.f, 1.f);
}

}  // namespace content
