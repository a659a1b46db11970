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

float EasyEases::linear(float s, float e, float x) { return s + (e - s) * Clamp01(x); }
float EasyEases::clerp(float s, float e, float x) {
  const float d = e - s;
  if (d < -180) return s + ((360 - s) + e) * x;
  if (d > 180) return s - ((360 - e) + s) * x;
  return s + d * x;
}
float EasyEases::spring(float s, float e, float x) {
  const float c = Clamp01(x);
  return s + (e - s) * ((1 + 1.2f * (1 - c)) * (c + std::sin(c * Pi * (.2f + 2.5f * c * c * c)) * std::pow(1 - c, 2.2f)));
}
float EasyEases::punch(float amplitude, float x) {
  return x == 0 || x == 1 ? 0 : amplitude * std::exp2(-10 * x) * std::sin(x * 2 * Pi / .3f);
}

// Powers of the progress. The in-out curves join two halves.
float EasyEases::easeInQuad(float s, float e, float x) { return (e - s) * x * x + s; }
float EasyEases::easeOutQuad(float s, float e, float x) { return -(e - s) * x * (x - 2) + s; }
float EasyEases::easeInOutQuad(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 1;
  return h < 1 ? half * h * h + s : -half * (k * (k - 2) - 1) + s;
}
float EasyEases::easeInCubic(float s, float e, float x) { return (e - s) * x * x * x + s; }
float EasyEases::easeOutCubic(float s, float e, float x) {
  const float k = x - 1;
  return (e - s) * (k * k * k + 1) + s;
}
float EasyEases::easeInOutCubic(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 2;
  return h < 1 ? half * h * h * h + s : half * (k * k * k + 2) + s;
}
float EasyEases::easeInQuart(float s, float e, float x) { return (e - s) * x * x * x * x + s; }
float EasyEases::easeOutQuart(float s, float e, float x) {
  const float k = x - 1;
  return -(e - s) * (k * k * k * k - 1) + s;
}
float EasyEases::easeInOutQuart(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 2;
  return h < 1 ? half * h * h * h * h + s : -half * (k * k * k * k - 2) + s;
}
float EasyEases::easeInQuint(float s, float e, float x) { return (e - s) * x * x * x * x * x + s; }
float EasyEases::easeOutQuint(float s, float e, float x) {
  const float k = x - 1;
  return (e - s) * (k * k * k * k * k + 1) + s;
}
float EasyEases::easeInOutQuint(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 2;
  return h < 1 ? half * h * h * h * h * h + s : half * (k * k * k * k * k + 2) + s;
}

float EasyEases::easeInSine(float s, float e, float x) {
  const float d = e - s;
  return d - d * std::cos(x * Pi / 2) + s;
}
float EasyEases::easeOutSine(float s, float e, float x) { return (e - s) * std::sin(x * Pi / 2) + s; }
float EasyEases::easeInOutSine(float s, float e, float x) { return -(e - s) / 2 * (std::cos(Pi * x) - 1) + s; }
float EasyEases::easeInExpo(float s, float e, float x) { return (e - s) * std::exp2(10 * (x - 1)) + s; }
float EasyEases::easeOutExpo(float s, float e, float x) { return (e - s) * (1 - std::exp2(-10 * x)) + s; }
float EasyEases::easeInOutExpo(float s, float e, float x) {
  const float half = (e - s) / 2, k = x * 2 - 1;
  return k < 0 ? half * std::exp2(10 * k) + s : half * (2 - std::exp2(-10 * k)) + s;
}
float EasyEases::easeInCirc(float s, float e, float x) { return -(e - s) * (std::sqrt(1 - x * x) - 1) + s; }
float EasyEases::easeOutCirc(float s, float e, float x) {
  const float k = x - 1;
  return (e - s) * std::sqrt(1 - k * k) + s;
}
float EasyEases::easeInOutCirc(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 2;
  return h < 1 ? -half * (std::sqrt(1 - h * h) - 1) + s : half * (std::sqrt(1 - k * k) + 1) + s;
}

float EasyEases::easeOutBounce(float s, float e, float x) {
  // The arcs of a ball that bounces until it rests. end: progress at which the arc ends; middle: progress at its turning point;
  // height: value there
  struct Arc {
    double end;
    float middle, height;
  };
  static constexpr Arc arcs[] = {
      {1 / 2.75f, 0, 0}, {2 / 2.75f, .54545456f, .75f}, {2.5 / 2.75, .8181818f, .9375f}, {INFINITY, .95454544f, .984375f}};
  int i = 0;
  while (i < 3 && x >= arcs[i].end) ++i;
  const float k = x - arcs[i].middle;
  return (e - s) * (7.5625f * k * k + arcs[i].height) + s;
}
float EasyEases::easeInBounce(float s, float e, float x) {
  const float d = e - s;
  return d - easeOutBounce(0, d, 1 - x) + s;
}
float EasyEases::easeInOutBounce(float s, float e, float x) {
  const float d = e - s;
  return x < .5f ? easeInBounce(0, d, x * 2) * .5f + s : easeOutBounce(0, d, x * 2 - 1) * .5f + d * .5f + s;
}

// Determines how far the "back" curves overshoot their ends.
static constexpr float overshoot = 1.70158f, overshootBoth = 2.5949094f;
float EasyEases::easeInBack(float s, float e, float x) { return (e - s) * x * x * ((overshoot + 1) * x - overshoot) + s; }
float EasyEases::easeOutBack(float s, float e, float x) {
  const float k = x - 1;
  return (e - s) * (k * k * ((overshoot + 1) * k + overshoot) + 1) + s;
}
float EasyEases::easeInOutBack(float s, float e, float x) {
  const float half = (e - s) / 2, h = x * 2, k = h - 2;
  return h < 1 ? half * (h * h * ((overshootBoth + 1) * h - overshootBoth)) + s
               : half * (k * k * ((overshootBoth + 1) * k + overshootBoth) + 2) + s;
}

static float ElasticWave(float x) { return std::sin((x - .075f) * 2 * Pi / .3f); }  // delayed by a quarter of its period
float EasyEases::easeInElastic(float s, float e, float x) {
  if (x == 0 || x == 1) return x == 0 ? s : e;
  return s - (e - s) * std::exp2(10 * (x - 1)) * ElasticWave(x - 1);
}
float EasyEases::easeOutElastic(float s, float e, float x) {
  if (x == 0 || x == 1) return x == 0 ? s : e;
  return (e - s) * std::exp2(-10 * x) * ElasticWave(x) + e;
}
float EasyEases::easeInOutElastic(float s, float e, float x) {
  if (x == 0 || x == 1) return x == 0 ? s : e;
  const float d = e - s, k = x * 2 - 1;
  return k < 0 ? s - .5f * d * std::exp2(10 * k) * ElasticWave(k) : d * std::exp2(-10 * k) * ElasticWave(k) * .5f + e;
}

}  // namespace Norv
