#pragma once
#include "engine/core/EnumNames.h"

namespace Norv {

// Not called by the game yet: easing curves. Each maps a progress from 0 to 1, the parameter `value`, to a result between start and
// end. "In" curves begin slowly, "Out" curves end slowly, and "InOut" curves do both.
class EasyEases {
 public:
  ENUM_IN_CLASS(EaseType, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart,
      easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine, easeInOutSine, easeInExpo,
      easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, linear, spring, easeInBounce, easeOutBounce,
      easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic, punch)
  // For EaseType::punch, which has no start and end, this returns the same as for EaseType::linear.
  static float EaseValue(float start, float end, float value, EaseType type);

  static float linear(float start, float end, float value);  // clamps the progress
  // Swings around the end until it rests there. Clamps the progress.
  static float spring(float start, float end, float value);
  static float clerp(float start, float end, float value);  // moves between two angles in degrees, along the shorter arc
  static float punch(float amplitude, float value);         // swings out and back to 0

  static float easeInQuad(float start, float end, float value);
  static float easeOutQuad(float start, float end, float value);
  static float easeInOutQuad(float start, float end, float value);
  static float easeInCubic(float start, float end, float value);
  static float easeOutCubic(float start, float end, float value);
  static float easeInOutCubic(float start, float end, float value);
  static float easeInQuart(float start, float end, float value);
  static float easeOutQuart(float start, float end, float value);
  static float easeInOutQuart(float start, float end, float value);
  static float easeInQuint(float start, float end, float value);
  static float easeOutQuint(float start, float end, float value);
  static float easeInOutQuint(float start, float end, float value);
  static float easeInSine(float start, float end, float value);
  static float easeOutSine(float start, float end, float value);
  static float easeInOutSine(float start, float end, float value);
  static float easeInExpo(float start, float end, float value);
  static float easeOutExpo(float start, float end, float value);
  static float easeInOutExpo(float start, float end, float value);
  static float easeInCirc(float start, float end, float value);
  static float easeOutCirc(float start, float end, float value);
  static float easeInOutCirc(float start, float end, float value);
  static float easeInBounce(float start, float end, float value);
  static float easeOutBounce(float start, float end, float value);
  static float easeInOutBounce(float start, float end, float value);
  static float easeInBack(float start, float end, float value);
  static float easeOutBack(float start, float end, float value);
  static float easeInOutBack(float start, float end, float value);
  static float easeInElastic(float start, float end, float value);
  static float easeOutElastic(float start, float end, float value);
  static float easeInOutElastic(float start, float end, float value);
};

}  // namespace Norv
