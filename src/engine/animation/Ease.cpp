#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Value.h"

namespace engine {

enum class EaseFamily { Quad, Cubic, Quart, Quint, Sine, Expo, Circ, Back, Elastic, Bounce };  // in the order of Ease

// The ease-in of each family; ease-out and ease-in-out mirror it.
static float EaseIn(EaseFamily family, float t, float overshoot) {
  switch (family) {
    case EaseFamily::Quad: return t * t;
    case EaseFamily::Cubic: return t * t * t;
    case EaseFamily::Quart: return t * t * t * t;
    case EaseFamily::Quint: return t * t * t * t * t;
    case EaseFamily::Sine: return 1 - std::cos(t * Pi / 2);
    case EaseFamily::Expo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case EaseFamily::Circ: return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case EaseFamily::Back: return t * t * ((overshoot + 1) * t - overshoot);
    case EaseFamily::Elastic:
      if (t <= 0 || t >= 1) return Clamp01(t);
      return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / .3f);
    case EaseFamily::Bounce: break;
  }
  t = 1 - t;                           // a ball that comes to rest, in reverse
  const float n = 7.5625f, d = 2.75f;  // n is d squared, so that the arcs of the ball meet on the ground
  if (t < 1 / d) return 1 - n * t * t;
  if (t < 2 / d) {
    t -= 1.5f / d;
    return 1 - (n * t * t + .75f);
  }
  if (t < 2.5f / d) {
    t -= 2.25f / d;
    return 1 - (n * t * t + .9375f);
  }
  t -= 2.625f / d;
  return 1 - (n * t * t + .984375f);
}

float Evaluate(Ease ease, float t, float overshoot) {
  if (ease == Ease::Linear) return t;
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  const auto family = EaseFamily((int(ease) - 1) / 3);
  const int direction = (int(ease) - 1) % 3;
  if (direction == 0) return EaseIn(family, t, overshoot);
  if (direction == 1) return 1 - EaseIn(family, 1 - t, overshoot);
  if (family == EaseFamily::Back) overshoot *= 1.525f;  // each half covers half the distance, so the overshoot would look weaker
  return t < .5f ? EaseIn(family, t * 2, overshoot) / 2 : 1 - EaseIn(family, 2 - t * 2, overshoot) / 2;
}

Curve ReadCurve(const Value& from) {
  if (from.IsNumber()) return Curve::Constant(from.AsFloat());
  if (from.IsText()) return CurveOf(from.AsEnum(Ease::Linear));
  std::vector<std::pair<float, float>> points;
  for (const Value& point : from.AsList()) {
    const std::pair<float, float> to(point[0].AsFloat(), point[1].AsFloat());
    if (point.Count() > 2 && !points.empty()) {
      constexpr int steps = 16;
      const auto [time, value] = points.back();
      const Ease ease = point[2].AsEnum(Ease::Linear);
      for (int i = 1; i < steps; ++i) {
        const float t = float(i) / steps;
        points.push_back({LerpUnclamped(time, to.first, t), LerpUnclamped(value, to.second, Evaluate(ease, t))});
      }
    }
    points.push_back(to);
  }
  return Curve::Lines(points);
}

Curve CurveOf(Ease ease) {
  std::vector<std::pair<float, float>> points;
  for (int i = 0; i <= 32; ++i) points.push_back({float(i) / 32, Evaluate(ease, float(i) / 32)});
  return ease == Ease::Linear ? Curve::Linear(0, 0, 1, 1) : Curve::Lines(points);
}

bool ReadField(Curve& to, std::string_view text, SceneObject&) {
  if (auto ease = EnumNames<Ease>::Find(text)) {
    to = CurveOf(*ease);
    return true;
  }
  std::vector<std::pair<float, float>> points;
  std::string pairs(text);  // also accepts a list of [time, value] pairs
  if (pairs.ends_with(rowTerminator)) pairs.pop_back();
  std::ranges::replace(pairs, rowTerminator, ',');
  std::ranges::replace(pairs, itemSeparator, ' ');
  text = pairs;
  while (!text.empty()) {
    const std::string_view point = text.substr(0, text.find(','));
    text.remove_prefix(std::min(text.size(), point.size() + 1));
    std::string numbers(point.substr(std::min(point.size(), point.find_first_not_of(' '))));
    std::ranges::replace(numbers, ' ', ',');
    float pair[2];
    if (!ReadNumbers(numbers, pair) || (!points.empty() && pair[0] < points.back().first)) return false;
    points.push_back({pair[0], pair[1]});
  }
  to = Curve::Lines(points);
  return true;
}

}  // namespace engine
