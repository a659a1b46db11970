#include "engine/core/Noise.h"
#include "engine/core/Maths.h"

namespace engine {

// Each corner of a grid with cells of 1 x 1 has a gradient, a unit vector in a pseudo-random direction. Returns its dot product
// with the offset from that corner.
static float GradientDot(int cornerX, int cornerY, float offsetX, float offsetY) {
  // Mixes the bits of both coordinates. The factors are arbitrary large odd numbers.
  uint32_t hash = uint32_t(cornerX) * 0x8DA6B343u + uint32_t(cornerY) * 0xD8163841u;
  hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
  hash = (hash ^ hash >> 12) * 0x297A2D39u;
  hash ^= hash >> 15;
  const float angle = float(hash >> 8) / float(1 << 24) * 2 * Pi;
  return std::cos(angle) * offsetX + std::sin(angle) * offsetY;
}

// Interpolates with a curve whose first and second derivatives are 0 at both ends, so that no grid lines are visible.
static float Blend(float from, float to, float t) { return LerpUnclamped(from, to, t * t * t * (t * (t * 6 - 15) + 10)); }

float PerlinNoise(float x, float y) {
  const float left = std::floor(x);
  const float bottom = std::floor(y);
  const float dx = x - left;
  const float dy = y - bottom;
  const auto corner = [&](int right, int up) {
    return GradientDot(int(left) + right, int(bottom) + up, dx - float(right), dy - float(up));
  };
  const float lowerEdge = Blend(corner(0, 0), corner(1, 0), dx);
  const float upperEdge = Blend(corner(0, 1), corner(1, 1), dx);
  const float noise = Blend(lowerEdge, upperEdge, dy);  // from -0.7071 to 0.7071, the distance from a corner to the centre
  constexpr float scale = .7071f;                       // makes this range -0.5 to 0.5
  return Clamp01(.5f + noise * scale);
}

}  // namespace engine
