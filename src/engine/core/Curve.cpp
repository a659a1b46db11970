#include "engine/core/Curve.h"
#include "engine/core/Maths.h"

namespace engine {

// Returns the neighbouring keys before and after a time, which must lie between the first and the last key.
template <class Key> static std::pair<const Key&, const Key&> KeysAround(const std::vector<Key>& keys, float time) {
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  return {*(next - 1), *next};
}

// ---- curve

Curve::Curve() = default;
Curve::Curve(std::vector<Key> unsorted) : keys(std::move(unsorted)) { std::ranges::stable_sort(keys, {}, &Key::time); }

Curve Curve::Constant(float value) { return Curve({{0, value}}); }
Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
  return Lines({{fromTime, fromValue}, {toTime, toValue}});
}
Curve Curve::Ease(float fromTime, float fromValue, float toTime, float toValue) {
  return Curve({{fromTime, fromValue}, {toTime, toValue}});
}

Curve Curve::Lines(const std::vector<std::pair<float, float>>& points) {
  std::vector<Key> keys;
  for (auto [time, value] : points) {
    Key key{.time = time, .value = value};
    if (!keys.empty() && time > keys.back().time) {
      Key& last = keys.back();
      const float slope = (value - last.value) / (time - last.time);
      last.outTangent = slope;
      key.inTangent = slope;
    }
    keys.push_back(key);
  }
  return Curve(std::move(keys));
}

float Curve::Begin() const { return keys.empty() ? 0 : keys.front().time; }
float Curve::End() const { return keys.empty() ? 0 : keys.back().time; }

float Curve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  if (time <= keys.front().time) return keys.front().value;
  if (!(time < keys.back().time)) return keys.back().value;  // written with `!` so that it also applies if `time` is NAN
  const auto& [a, b] = KeysAround(keys, time);
  if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;

  // This doesn't call Hermite(), which multiplies in another order: existing curves have to keep their last digits.
  const float length = b.time - a.time;
  const float t = (time - a.time) / length;
  const float t2 = t * t;
  const float t3 = t2 * t;
  const float startWeight = 2 * t3 - 3 * t2 + 1;
  const float startSlopeWeight = (t3 - 2 * t2 + t) * length;
  const float endWeight = 3 * t2 - 2 * t3;
  const float endSlopeWeight = (t3 - t2) * length;
  return startWeight * a.value + startSlopeWeight * a.outTangent + endWeight * b.value + endSlopeWeight * b.inTangent;
}

// ---- gradient

Gradient::Gradient() = default;
Gradient::Gradient(std::vector<Key> unsorted) : keys(std::move(unsorted)) { std::ranges::stable_sort(keys, {}, &Key::time); }

Color Gradient::Evaluate(float time) const {
  if (keys.empty()) return {};
  if (time <= keys.front().time) return keys.front().color;
  if (!(time < keys.back().time)) return keys.back().color;  // also for NAN
  const auto& [a, b] = KeysAround(keys, time);
  return a.color.Mix(b.color, (time - a.time) / (b.time - a.time));
}

}  // namespace engine
