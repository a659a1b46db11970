#include "engine/animation/Ease.h"
#include "engine/core/Maths.h"

namespace engine {

// Each family as it gathers speed; the others are its mirror images.
static float In(int family, float t, float overshoot) {
  switch (family) {
    case 0: return t * t;
    case 1: return t * t * t;
    case 2: return t * t * t * t;
    case 3: return t * t * t * t * t;
    case 4: return 1 - std::cos(t * Pi / 2);
    case 5: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case 6: return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case 7: return t * t * ((overshoot + 1) * t - overshoot);
    case 8: return t <= 0 ? 0 : t >= 1 ? 1 : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / .3f);
  }
  t = 1 - t;                                           // a ball that comes to rest, backwards
  const float n = 7.5625f, d = 2.75f;
  if (t < 1 / d) return 1 - n * t * t;
  if (t < 2 / d) return t -= 1.5f / d, 1 - (n * t * t + .75f);
  if (t < 2.5f / d) return t -= 2.25f / d, 1 - (n * t * t + .9375f);
  return t -= 2.625f / d, 1 - (n * t * t + .984375f);
}

float Evaluate(Ease ease, float share, float overshoot) {
  if (ease == Ease::Linear) return share;
  if (share <= 0) return 0;
  if (share >= 1) return 1;
  const int family = (int(ease) - 1) / 3, way = (int(ease) - 1) % 3;
  if (way == 0) return In(family, share, overshoot);
  if (way == 1) return 1 - In(family, 1 - share, overshoot);
  if (family == 7) overshoot *= 1.525f;                // half the way, so it would look weaker
  return share < .5f ? In(family, share * 2, overshoot) / 2 : 1 - In(family, 2 - share * 2, overshoot) / 2;
}

}  // namespace engine
