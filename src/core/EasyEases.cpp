/*
 * Calculates easing curves, without any state. Most public curves only pair a shape, which maps a
 * progress from 0 to 1, with In, Out or InOut, which fit it between start and end. The functions
 * linear, spring, clerp and punch calculate their results themselves. EaseValue selects a curve
 * through a table with the order of EaseType. Only linear and spring limit the progress, so
 * callers of the others have to keep it from 0 to 1.
 */
#include "core/EasyEases.h"
#include "engine/core/Maths.h"

namespace Norv {

using engine::Clamp01, engine::Pi;

float EasyEases::EaseValue(float start, float end, float value, EaseType type) {
  // A new EaseType needs its curve at the same position here. The assertion below only compares
  // the counts, so it doesn't notice two swapped entries.
  static constexpr Curve* curves[] = {// in the order of EaseType
      easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart, easeOutQuart, easeInOutQuart,
      easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine, easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo,
      easeInCirc, easeOutCirc, easeInOutCirc, linear, spring, easeInBounce, easeOutBounce, easeInOutBounce, easeInBack, easeOutBack,
      easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic, /*punch=*/linear};
  static_assert(std::size(curves) == size_t(EaseType::punch) + 1);
  const size_t index = size_t(type);
  // A number outside the enum must not index the table. It is treated as linear instead.
  const bool isKnown = index < std::size(curves);
  return isKnown ? curves[index](start, end, value) : linear(start, end, value);
}

float EasyEases::linear(float start, float end, float value) { return start + (end - start) * Clamp01(value); }

// From 350 to 10, the distance of -340 becomes 20, so half the way is 360. The result isn't
// brought back into 0 … 360. Only one turn is corrected, so the angles should differ by no more
// than 540 degrees.
float EasyEases::clerp(float start, float end, float value) {
  const float distance = end - start;
  if (distance < -180) return start + (distance + 360) * value;
  if (distance > 180) return start + (distance - 360) * value;
  return start + distance * value;
}

// Starts exactly at start, where the progress and the swing are 0, and ends exactly at end, where
// the damping is 0 and the factor 1. Halfway, it is already about 5% beyond the end: 1.6 * (.5 +
// .72 * .22) = 1.05.
float EasyEases::spring(float start, float end, float value) {
  const float progress = Clamp01(value);
  const float rest = 1 - progress;
  const float swing = std::sin(progress * Pi * (.2f + 2.5f * progress * progress * progress));  // swings faster and faster
  // The limit on the progress matters here: a negative rest with this fractional exponent would
  // give NaN.
  const float damping = std::pow(rest, 2.2f);
  return start + (end - start) * ((1 + 1.2f * rest) * (progress + swing * damping));
}

float EasyEases::punch(float amplitude, float value) {
  constexpr float period = .3f;
  // Without this, the result at 1 would be a small remainder, about .0008 of the amplitude,
  // instead of 0.
  if (value == 0 || value == 1) return 0;
  // A swing takes .3 of the progress, and the amplitude halves with every tenth. The first peak is
  // near .075 and reaches about .6 of the amplitude.
  return amplitude * std::exp2(-10 * value) * std::sin(value * 2 * Pi / period);
}

// ---- The "In" curves from 0 to 1. t: the progress

static float Quad(float t) { return t * t; }
static float Cubic(float t) { return t * t * t; }
static float Quart(float t) { return t * t * t * t; }
static float Quint(float t) { return t * t * t * t * t; }
static float Sine(float t) { return 1 - std::cos(t * Pi / 2); }
// Begins at 2^-10 instead of 0, so easeInExpo is already about a thousandth of the distance past
// start at progress 0.
static float Expo(float t) { return std::exp2(10 * (t - 1)); }
// A quarter of a circle. Beyond 1, the root of a negative number would give NaN.
static float Circ(float t) { return 1 - std::sqrt(1 - t * t); }

// The height of a ball that falls from 1 to 0 and bounces until it rests, played backwards.
static float Bounce(float t) {
  // Each height is the square of half the arc's duration, such as .5 * .5 = .25 for the second
  // arc, so that the parabola below is 0 where the ball touches the ground. The first arc is only
  // the falling half, so its middle is at 0.
  struct Arc {  // times are multiples of the duration of the first fall
    float end;
    float middle;  // when the ball is highest
    float height;  // height of the ball at that time
  };
  constexpr Arc arcs[] = {
      {.end = 1, .middle = 0, .height = 1},
      {.end = 2, .middle = 1.5f, .height = .25f},
      {.end = 2.5f, .middle = 2.25f, .height = .0625f},
      {.end = 2.75f, .middle = 2.625f, .height = .015625f},
  };
  // Runs backwards: t = 1 is time 0, when the ball is at height 1, and t = 0 is time 2.75, when it
  // rests.
  const float time = (1 - t) * arcs[3].end;
  // Stops at the last arc even if the time equals its end, as it does for t = 0. For t = .5, the
  // time 1.375 lies in the second arc, and the height is .25 - .125 * .125 = .234.
  int i = 0;
  while (i < 3 && time >= arcs[i].end) ++i;
  const float fromMiddle = time - arcs[i].middle;
  return arcs[i].height - fromMiddle * fromMiddle;
}

// These curves first move backwards. The strength determines how far: 1.70158 moves back by a tenth of the distance.
static constexpr float tenthBackwards = 1.70158f;
// Negative until t reaches strength / (strength + 1), which is .63 for tenthBackwards. Its lowest
// point is near t = .42. The result is 0 at t = 0 and 1 at t = 1 for any strength.
static float BackBy(float strength, float t) { return t * t * ((strength + 1) * t - strength); }
static float Back(float t) { return BackBy(tenthBackwards, t); }
// Used for both halves of an "InOut" curve. Each half only covers half the distance, so it moves back by more to stay visible.
static float BackInBothHalves(float t) { return BackBy(tenthBackwards * 1.525f, t); }

static float Elastic(float t) {  // oscillates with increasing amplitude
  constexpr float period = .3f;
  // At 0, the formula would leave a small remainder instead of 0.
  if (t == 0 || t == 1) return t;
  // The shift by a quarter of a period puts a peak exactly at t = 1, where the result is 1.
  return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * Pi / period);
}

// ---- The other curves follow from them: "Out" is "In" reversed, and "InOut" consists of both at half the size.

using Shape = float (*)(float t);
static float In(Shape shape, float start, float end, float value) { return start + (end - start) * shape(value); }
// Runs the shape from its end and turns it upside down. For Quad at .25, In gives .0625, and Out
// gives 1 - .75 * .75 = .4375.
static float Out(Shape shape, float start, float end, float value) { return start + (end - start) * (1 - shape(1 - value)); }
static float InOut(Shape shape, float start, float end, float value) {
  const float middle = (start + end) / 2;
  // Both halves meet in the middle without a jump, because each shape is 1 at t = 1. With Quad
  // from 0 to 100, a value of .25 gives 12.5, and .75 gives 87.5.
  return value < .5f ? In(shape, start, middle, value * 2) : Out(shape, middle, end, value * 2 - 1);
}

float EasyEases::easeInQuad(float start, float end, float value) { return In(Quad, start, end, value); }
float EasyEases::easeOutQuad(float start, float end, float value) { return Out(Quad, start, end, value); }
float EasyEases::easeInOutQuad(float start, float end, float value) { return InOut(Quad, start, end, value); }
float EasyEases::easeInCubic(float start, float end, float value) { return In(Cubic, start, end, value); }
float EasyEases::easeOutCubic(float start, float end, float value) { return Out(Cubic, start, end, value); }
float EasyEases::easeInOutCubic(float start, float end, float value) { return InOut(Cubic, start, end, value); }
float EasyEases::easeInQuart(float start, float end, float value) { return In(Quart, start, end, value); }
float EasyEases::easeOutQuart(float start, float end, float value) { return Out(Quart, start, end, value); }
float EasyEases::easeInOutQuart(float start, float end, float value) { return InOut(Quart, start, end, value); }
float EasyEases::easeInQuint(float start, float end, float value) { return In(Quint, start, end, value); }
float EasyEases::easeOutQuint(float start, float end, float value) { return Out(Quint, start, end, value); }
float EasyEases::easeInOutQuint(float start, float end, float value) { return InOut(Quint, start, end, value); }
float EasyEases::easeInSine(float start, float end, float value) { return In(Sine, start, end, value); }
float EasyEases::easeOutSine(float start, float end, float value) { return Out(Sine, start, end, value); }
float EasyEases::easeInOutSine(float start, float end, float value) { return InOut(Sine, start, end, value); }
float EasyEases::easeInExpo(float start, float end, float value) { return In(Expo, start, end, value); }
float EasyEases::easeOutExpo(float start, float end, float value) { return Out(Expo, start, end, value); }
float EasyEases::easeInOutExpo(float start, float end, float value) { return InOut(Expo, start, end, value); }
float EasyEases::easeInCirc(float start, float end, float value) { return In(Circ, start, end, value); }
float EasyEases::easeOutCirc(float start, float end, float value) { return Out(Circ, start, end, value); }
float EasyEases::easeInOutCirc(float start, float end, float value) { return InOut(Circ, start, end, value); }
float EasyEases::easeInBounce(float start, float end, float value) { return In(Bounce, start, end, value); }
// Reaches the end for the first time at 1 / 2.75 = .36, then bounces back to three quarters of the
// distance, and by less each time after that.
float EasyEases::easeOutBounce(float start, float end, float value) { return Out(Bounce, start, end, value); }
float EasyEases::easeInOutBounce(float start, float end, float value) { return InOut(Bounce, start, end, value); }
float EasyEases::easeInBack(float start, float end, float value) { return In(Back, start, end, value); }
float EasyEases::easeOutBack(float start, float end, float value) { return Out(Back, start, end, value); }
// With the greater strength, each half moves back by a fifth of its own distance, which is again a
// tenth of the whole.
float EasyEases::easeInOutBack(float start, float end, float value) { return InOut(BackInBothHalves, start, end, value); }
float EasyEases::easeInElastic(float start, float end, float value) { return In(Elastic, start, end, value); }
// The largest swing comes first: at .15, the result is about 35% of the distance beyond the end.
float EasyEases::easeOutElastic(float start, float end, float value) { return Out(Elastic, start, end, value); }
float EasyEases::easeInOutElastic(float start, float end, float value) { return InOut(Elastic, start, end, value); }

}  // namespace Norv
