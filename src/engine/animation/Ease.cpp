#include "engine/animation/Ease.h"
#include <stdexcept>
#include "engine/core/Declaration.h"
#include "engine/core/Value.h"

namespace engine {

enum class EaseFamily { Quad, Cubic, Quart, Quint, Sine, Expo, Circ, Back, Elastic, Bounce };  // in the order of Ease

// Returns the height of a bouncing ball in a film that runs backwards: it lies still at t = 0, bounces higher and higher, and is at
// the top (1) at t = 1.
static float BounceIn(float t) {
  const float time = 1 - t;  // time since the ball began to fall
  // The first fall takes 1 / d. Since n is d squared, it ends on the ground.
  constexpr float n = 7.5625f, d = 2.75f;
  if (time < 1 / d) return 1 - n * time * time;
  // Each of the other arcs is a parabola. middle: time of its highest point; depth: how far that lies below the start of the first
  // fall
  const auto arc = [&](float middle, float depth) { return 1 - (n * (time - middle) * (time - middle) + depth); };
  if (time < 2 / d) return arc(1.5f / d, .75f);
  if (time < 2.5f / d) return arc(2.25f / d, .9375f);
  return arc(2.625f / d, .984375f);
}

// Returns the progress at `t` for the ease-in of a family. Its ease-out and ease-in-out mirror this curve.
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
    case EaseFamily::Elastic: {
      if (t <= 0 || t >= 1) return Clamp01(t);
      constexpr float period = .3f, end = 1.075f;  // the wave is at its peak at 1, a quarter of a period before its end
      return -std::exp2(10 * (t - 1)) * std::sin((t - end) * 2 * Pi / period);
    }
    case EaseFamily::Bounce: return BounceIn(t);
  }
  return t;
}

float Evaluate(Ease ease, float t, float overshoot) {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  if (ease == Ease::Linear) return t;
  enum Direction { In, Out, InOut };  // of each family, after Linear: see Ease.h
  const auto family = EaseFamily((int(ease) - 1) / 3);
  const auto direction = Direction((int(ease) - 1) % 3);
  if (direction == In) return EaseIn(family, t, overshoot);
  if (direction == Out) return 1 - EaseIn(family, 1 - t, overshoot);
  if (family == EaseFamily::Back) overshoot *= 1.525f;  // each half covers half the distance, so the overshoot would look weaker
  return t < .5f ? EaseIn(family, t * 2, overshoot) / 2 : 1 - EaseIn(family, 2 - t * 2, overshoot) / 2;
}

using CurvePoints = std::vector<std::pair<float, float>>;  // time and value

// Approximates an eased movement by straight lines: adds the points between the last point and `to`. The caller adds `to` itself.
static void AddEasedPoints(CurvePoints& points, std::pair<float, float> to, Ease ease) {
  constexpr int steps = 16;
  const auto [time, value] = points.back();
  for (int i = 1; i < steps; ++i) {
    const float t = float(i) / steps;
    points.push_back({LerpUnclamped(time, to.first, t), LerpUnclamped(value, to.second, Evaluate(ease, t))});
  }
}

static Ease ReadEase(const Value& name) {
  if (const auto ease = EnumNames<Ease>::Find(name.AsText())) return *ease;
  throw std::invalid_argument("unknown ease: " + name.AsText());
}

Curve ReadCurve(const Value& from) {
  if (from.IsNumber()) return Curve::Constant(from.AsFloat());
  if (from.IsText()) return CurveOf(ReadEase(from));
  CurvePoints points;
  for (const Value& point : from.AsList()) {
    const std::pair<float, float> to(point[0].AsFloat(), point[1].AsFloat());
    const bool hasEase = point.Count() > 2;
    if (hasEase && !points.empty()) AddEasedPoints(points, to, ReadEase(point[2]));
    points.push_back(to);
  }
  return Curve::Lines(points);
}

Curve CurveOf(Ease ease) {
  if (ease == Ease::Linear) return Curve::Linear(0, 0, 1, 1);
  constexpr int steps = 32;
  CurvePoints points;
  for (int i = 0; i <= steps; ++i) points.push_back({float(i) / steps, Evaluate(ease, float(i) / steps)});
  return Curve::Lines(points);
}

// Reads "0.5 1". In a list from a template, itemSeparator stands in place of the space. Returns false if these aren't two numbers.
static bool ReadPoint(std::string_view text, std::pair<float, float>& point) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  std::string numbers(text);
  std::ranges::replace(numbers, ' ', itemSeparator);
  float pair[2];
  if (!ReadNumbers(numbers, pair)) return false;
  point = {pair[0], pair[1]};
  return true;
}

// Declared in core/ReadField.h. Accepts the name of an ease, "0 0, 0.5 1" or, from a template, a list of [time, value] pairs.
bool ReadField(Curve& to, std::string_view text, SceneObject&) {
  if (auto ease = EnumNames<Ease>::Find(text)) {
    to = CurveOf(*ease);
    return true;
  }
  // A list from a template has rowTerminator between its points, a text has commas.
  const char separator = text.find(rowTerminator) == text.npos ? ',' : rowTerminator;
  CurvePoints points;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    std::pair<float, float> point;
    if (!ReadPoint(text.substr(0, end), point)) return false;
    const bool isInOrder = points.empty() || point.first >= points.back().first;
    if (!isInOrder) return false;
    points.push_back(point);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  to = Curve::Lines(points);
  return true;
}

}  // namespace engine
