#include "engine/core/Curve.h"
#include "engine/core/Declaration.h"
#include "engine/core/Maths.h"

namespace engine {

Curve::Curve() = default;
Curve::Curve(std::vector<Key> unsorted) : keys(std::move(unsorted)) { std::ranges::stable_sort(keys, {}, &Key::time); }
Curve Curve::Constant(float value) { return Curve({{0, value}}); }
Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
  return Lines({{fromTime, fromValue}, {toTime, toValue}});
}
Curve Curve::Lines(const std::vector<std::pair<float, float>>& points) {
  std::vector<Key> keys;
  for (auto [time, value] : points) {
    if (!keys.empty() && time > keys.back().time) keys.back().outTangent = (value - keys.back().value) / (time - keys.back().time);
    keys.push_back({time, value, keys.empty() ? 0 : keys.back().outTangent, 0});
  }
  return Curve(std::move(keys));
}
Curve Curve::Ease(float fromTime, float fromValue, float toTime, float toValue) {
  return Curve({{fromTime, fromValue}, {toTime, toValue}});
}

float Curve::Begin() const { return keys.empty() ? 0 : keys.front().time; }
float Curve::End() const { return keys.empty() ? 0 : keys.back().time; }

float Curve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  if (time <= keys.front().time) return keys.front().value;
  if (!(time < keys.back().time)) return keys.back().value;
  const Key& b = *std::ranges::upper_bound(keys, time, {}, &Key::time);
  const Key& a = *(&b - 1);
  if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;  // a step
  const float length = b.time - a.time, t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent + (3 * t2 - 2 * t3) * b.value +
      (t3 - t2) * length * b.inTangent;
}

Gradient::Gradient() = default;
Gradient::Gradient(std::vector<Key> unsorted) : keys(std::move(unsorted)) { std::ranges::stable_sort(keys, {}, &Key::time); }
Color Gradient::Evaluate(float time) const {
  if (keys.empty()) return {};
  if (time <= keys.front().time) return keys.front().color;
  if (!(time < keys.back().time)) return keys.back().color;
  const Key& b = *std::ranges::upper_bound(keys, time, {}, &Key::time);
  const Key& a = *(&b - 1);
  return a.color.Mix(b.color, (time - a.time) / (b.time - a.time));
}

// Dot product of a grid corner's gradient and the offset from the corner
static float GradientDot(int x, int y, float dx, float dy) {
  uint32_t h = uint32_t(x) * 0x8DA6B343u + uint32_t(y) * 0xD8163841u;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  h = (h ^ h >> 12) * 0x297A2D39u;
  h ^= h >> 15;
  const float angle = float(h >> 8) / float(1 << 24) * 2 * Pi;
  return std::cos(angle) * dx + std::sin(angle) * dy;
}
float PerlinNoise(float x, float y) {
  const float fx = std::floor(x), fy = std::floor(y), dx = x - fx, dy = y - fy;
  const int ix = int(fx), iy = int(fy);
  const auto interpolate = [](float t, const auto& first, const auto& second) {  // at whole numbers, `second` isn't needed
    return t == 0 ? first() : LerpUnclamped(first(), second(), t * t * t * (t * (t * 6 - 15) + 10));
  };
  const auto row = [&](int yOffset) {
    return interpolate(
        dx, [&] { return GradientDot(ix, iy + yOffset, dx, dy - float(yOffset)); },
        [&] { return GradientDot(ix + 1, iy + yOffset, dx - 1, dy - float(yOffset)); });
  };
  // The interpolated values reach from -0.7071 to 0.7071. The result reaches from 0 to 1.
  return Clamp01(.5f +
      interpolate(
          dy, [&] { return row(0); }, [&] { return row(1); }) *
          .7071f);
}

}  // namespace engine
