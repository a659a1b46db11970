#include "engine/animation/Ease.h"
#include "engine/core/Maths.h"

namespace engine {

// Returns the height of a bouncing ball in a film that runs backwards: it lies still at t = 0, bounces higher and higher, and is at
// the top (1) at t = 1.
static float BounceIn(float t) {
  // The ball falls, then bounces three times. Each bounce takes half as long as the one before, and reaches a quarter of its
  // height.
  constexpr float duration = 1 + 1 + .5f + .25f;  // in units of the first fall
  constexpr float gravity = duration * duration;  // the first fall takes 1 / duration, and covers the height of 1
  const float time = 1 - t;                       // since the ball began to fall

  // Returns the height on a parabola. top: time of its highest point, in units of the first fall; height: of that point
  const auto arc = [&](float top, float height) {
    const float sinceTop = time - top / duration;
    return 1 - (gravity * sinceTop * sinceTop + (1 - height));
  };
  if (time < 1 / duration) return arc(0, 1);
  if (time < 2 / duration) return arc(1.5f, 1 / 4.f);
  if (time < 2.5f / duration) return arc(2.25f, 1 / 16.f);
  return arc(2.625f, 1 / 64.f);
}

enum class EaseFamily { Quad, Cubic, Quart, Quint, Sine, Expo, Circ, Back, Elastic, Bounce };  // in the order of Ease
static_assert(int(Ease::InBounce) == 1 + 3 * int(EaseFamily::Bounce));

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
      constexpr float period = .3f;
      constexpr float waveEnd = 1.075f;  // a quarter of a period after t = 1, so that the wave is at its peak there
      return -std::exp2(10 * (t - 1)) * std::sin((t - waveEnd) * 2 * Pi / period);
    }
    case EaseFamily::Bounce: return BounceIn(t);
  }
  return t;
}

float Evaluate(Ease ease, float t, float overshoot) {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  if (ease == Ease::Linear) return t;

  enum Direction { In, Out, InOut };
  const int afterLinear = int(ease) - 1;  // after Linear, Ease lists three directions of each family
  const auto family = EaseFamily(afterLinear / 3);
  const auto direction = Direction(afterLinear % 3);
  if (direction == In) return EaseIn(family, t, overshoot);
  if (direction == Out) return 1 - EaseIn(family, 1 - t, overshoot);
  if (family == EaseFamily::Back) overshoot *= 1.525f;  // each half covers half the distance, so the overshoot would look weaker
  return t < .5f ? EaseIn(family, t * 2, overshoot) / 2 : 1 - EaseIn(family, 2 - t * 2, overshoot) / 2;
}

Curve CurveOf(Ease ease) {
  if (ease == Ease::Linear) return Curve::Linear(0, 0, 1, 1);
  constexpr int steps = 32;
  std::vector<std::pair<float, float>> points;  // time and value
  for (int i = 0; i <= steps; ++i) points.push_back({float(i) / steps, Evaluate(ease, float(i) / steps)});
  return Curve::Lines(points);
}

}  // namespace engine
