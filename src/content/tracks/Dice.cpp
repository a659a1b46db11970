#include "content/tracks/Dice.h"
#include <algorithm>
#include "engine/core/Noise.h"

namespace content {

float Noise(float x, float y, uint32_t seed) {
  // All seeds use the same endless noise pattern, but each seed reads it at a different offset.
  constexpr uint32_t places = 8191;  // keeps the offset small enough for a float
  constexpr float spacing = 1.37f;   // between the offsets of two seeds; more than the width of a bump in the noise
  const float offset = float(seed % places) * spacing;
  const float noise = engine::PerlinNoise(x + offset, y + offset * .61f) - .5f;
  constexpr float contrast = 2.6f;  // Perlin noise rarely gets far from its middle
  return std::clamp(noise * contrast, -1.f, 1.f);
}

}  // namespace content
