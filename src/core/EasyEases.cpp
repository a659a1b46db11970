#include "core/EasyEases.h"
#include "engine/core/Maths.h"

namespace Norv {

using engine::Clamp01, engine::Pi;

float EasyEases::EaseValue(float start, float end, float value, EaseType type) {
  using Curve = float (*)(float, float, float);
  static constexpr Curve curves[] = {// in the order of EaseType
      easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart, easeOutQuart, easeInOutQuart,
      easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine, easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo,
      easeInCirc, easeOutCirc, easeInOutCirc, linear, spring, easeInBounce, easeOutBounce, easeInOutBounce, easeInBack, easeOutBack,
      easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic};
  const size_t index = size_t(type);
  return (index < std::size(curves) ? curves[index] : linear)(start, end, value);
}

// In these formulas, `doubled` is twice the progress: below 1, it is that of the first half of an in-out curve. `rest` is the progress
// relative to the point where the curve or its half ends, so it is mostly negative.

float EasyEases::linear(float start, float end, float value) { return start + (end - start) * Clamp01(value); }
float EasyEases::clerp(float start, float end, float value) {
  const float distance = end - start;
  if (distance < -180) return start + ((360 - start) + end) * value;
  if (distance > 180) return start - ((360 - end) + start) * value;
  return start + distance * value;
}
float EasyEases::spring(float start, float end, float value) {
  const float progress = Clamp01(value), rest = 1 - progress;
  const float swing = std::sin(progress * Pi * (.2f + 2.5f * progress * progress * progress));  // faster and faster
  const float damping = std::pow(rest, 2.2f);
  return start + (end - start) * ((1 + 1.2f * rest) * (progress + swing * damping));
}
float EasyEases::punch(float amplitude, float value) {
  return value == 0 || value == 1 ? 0 : amplitude * std::exp2(-10 * value) * std::sin(value * 2 * Pi / .3f);
}

// Powers of the progress. The in-out curves join two halves.
float EasyEases::easeInQuad(float start, float end, float value) { return (end - start) * value * value + start; }
float EasyEases::easeOutQuad(float start, float end, float value) { return -(end - start) * value * (value - 2) + start; }
float EasyEases::easeInOutQuad(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 1;
  return doubled < 1 ? half * doubled * doubled + start : -half * (rest * (rest - 2) - 1) + start;
}
float EasyEases::easeInCubic(float start, float end, float value) { return (end - start) * value * value * value + start; }
float EasyEases::easeOutCubic(float start, float end, float value) {
  const float rest = value - 1;
  return (end - start) * (rest * rest * rest + 1) + start;
}
float EasyEases::easeInOutCubic(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 2;
  return doubled < 1 ? half * doubled * doubled * doubled + start : half * (rest * rest * rest + 2) + start;
}
float EasyEases::easeInQuart(float start, float end, float value) { return (end - start) * value * value * value * value + start; }
float EasyEases::easeOutQuart(float start, float end, float value) {
  const float rest = value - 1;
  return -(end - start) * (rest * rest * rest * rest - 1) + start;
}
float EasyEases::easeInOutQuart(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 2;
  return doubled < 1 ? half * doubled * doubled * doubled * doubled + start : -half * (rest * rest * rest * rest - 2) + start;
}
float EasyEases::easeInQuint(float start, float end, float value) {
  return (end - start) * value * value * value * value * value + start;
}
float EasyEases::easeOutQuint(float start, float end, float value) {
  const float rest = value - 1;
  return (end - start) * (rest * rest * rest * rest * rest + 1) + start;
}
float EasyEases::easeInOutQuint(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 2;
  return doubled < 1 ? half * doubled * doubled * doubled * doubled * doubled + start
                     : half * (rest * rest * rest * rest * rest + 2) + start;
}

float EasyEases::easeInSine(float start, float end, float value) {
  const float distance = end - start;
  return distance - distance * std::cos(value * Pi / 2) + start;
}
float EasyEases::easeOutSine(float start, float end, float value) { return (end - start) * std::sin(value * Pi / 2) + start; }
float EasyEases::easeInOutSine(float start, float end, float value) {
  return -(end - start) / 2 * (std::cos(Pi * value) - 1) + start;
}
float EasyEases::easeInExpo(float start, float end, float value) { return (end - start) * std::exp2(10 * (value - 1)) + start; }
float EasyEases::easeOutExpo(float start, float end, float value) { return (end - start) * (1 - std::exp2(-10 * value)) + start; }
float EasyEases::easeInOutExpo(float start, float end, float value) {
  const float half = (end - start) / 2, rest = value * 2 - 1;
  return rest < 0 ? half * std::exp2(10 * rest) + start : half * (2 - std::exp2(-10 * rest)) + start;
}
float EasyEases::easeInCirc(float start, float end, float value) {
  return -(end - start) * (std::sqrt(1 - value * value) - 1) + start;
}
float EasyEases::easeOutCirc(float start, float end, float value) {
  const float rest = value - 1;
  return (end - start) * std::sqrt(1 - rest * rest) + start;
}
float EasyEases::easeInOutCirc(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 2;
  return doubled < 1 ? -half * (std::sqrt(1 - doubled * doubled) - 1) + start : half * (std::sqrt(1 - rest * rest) + 1) + start;
}

float EasyEases::easeOutBounce(float start, float end, float value) {
  struct Arc {     // of a ball that bounces until it rests
    double end;    // progress at which the arc ends
    float middle;  // progress at its turning point
    float height;  // value there
  };
  static constexpr Arc arcs[] = {
      {1 / 2.75f, 0, 0}, {2 / 2.75f, .54545456f, .75f}, {2.5 / 2.75, .8181818f, .9375f}, {INFINITY, .95454544f, .984375f}};
  int i = 0;
  while (i < 3 && value >= arcs[i].end) ++i;
  const float fromMiddle = value - arcs[i].middle;
  return (end - start) * (7.5625f * fromMiddle * fromMiddle + arcs[i].height) + start;
}
float EasyEases::easeInBounce(float start, float end, float value) {
  const float distance = end - start;
  return distance - easeOutBounce(0, distance, 1 - value) + start;
}
float EasyEases::easeInOutBounce(float start, float end, float value) {
  const float distance = end - start;
  return value < .5f ? easeInBounce(0, distance, value * 2) * .5f + start
                     : easeOutBounce(0, distance, value * 2 - 1) * .5f + distance * .5f + start;
}

// Determines how far the "back" curves overshoot their ends.
static constexpr float overshoot = 1.70158f, overshootBoth = 2.5949094f;
float EasyEases::easeInBack(float start, float end, float value) {
  return (end - start) * value * value * ((overshoot + 1) * value - overshoot) + start;
}
float EasyEases::easeOutBack(float start, float end, float value) {
  const float rest = value - 1;
  return (end - start) * (rest * rest * ((overshoot + 1) * rest + overshoot) + 1) + start;
}
float EasyEases::easeInOutBack(float start, float end, float value) {
  const float half = (end - start) / 2, doubled = value * 2, rest = doubled - 2;
  return doubled < 1 ? half * (doubled * doubled * ((overshootBoth + 1) * doubled - overshootBoth)) + start
                     : half * (rest * rest * ((overshootBoth + 1) * rest + overshootBoth) + 2) + start;
}

static float ElasticWave(float value) { return std::sin((value - .075f) * 2 * Pi / .3f); }  // delayed by a quarter of its period
float EasyEases::easeInElastic(float start, float end, float value) {
  if (value == 0 || value == 1) return value == 0 ? start : end;
  return start - (end - start) * std::exp2(10 * (value - 1)) * ElasticWave(value - 1);
}
float EasyEases::easeOutElastic(float start, float end, float value) {
  if (value == 0 || value == 1) return value == 0 ? start : end;
  return (end - start) * std::exp2(-10 * value) * ElasticWave(value) + end;
}
float EasyEases::easeInOutElastic(float start, float end, float value) {
  if (value == 0 || value == 1) return value == 0 ? start : end;
  const float distance = end - start, rest = value * 2 - 1;
  return rest < 0 ? start - .5f * distance * std::exp2(10 * rest) * ElasticWave(rest)
                  : distance * std::exp2(-10 * rest) * ElasticWave(rest) * .5f + end;
}

}  // namespace Norv
