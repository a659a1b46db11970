#pragma once
#include "engine/core/EnumNames.h"

namespace Norv {

// Not called by the game yet: easing curves. "In" curves begin slowly, "Out" curves end slowly, and "InOut" curves do both.
class EasyEases {
 public:
  ENUM_IN_CLASS(EaseType, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic, easeInQuart,
      easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine, easeInOutSine, easeInExpo,
      easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, linear, spring, easeInBounce, easeOutBounce,
      easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic, punch)
  // For EaseType::punch, which has no start and end, this returns the same as for EaseType::linear.
  static float EaseValue(float start, float end, float value, EaseType type);

  // A curve is a function that maps a progress from 0 to 1, the parameter `value`, to a result between start and end.
  using Curve = float(float start, float end, float value);
  static Curve easeInQuad, easeOutQuad, easeInOutQuad;
  static Curve easeInCubic, easeOutCubic, easeInOutCubic;
  static Curve easeInQuart, easeOutQuart, easeInOutQuart;
  static Curve easeInQuint, easeOutQuint, easeInOutQuint;
  static Curve easeInSine, easeOutSine, easeInOutSine;
  static Curve easeInExpo, easeOutExpo, easeInOutExpo;
  static Curve easeInCirc, easeOutCirc, easeInOutCirc;
  static Curve easeInBounce, easeOutBounce, easeInOutBounce;
  static Curve easeInBack, easeOutBack, easeInOutBack;           // move beyond start and end
  static Curve easeInElastic, easeOutElastic, easeInOutElastic;  // swing around start and end
  static Curve linear;                                           // limits the progress to 0 … 1
  static Curve spring;  // swings around the end until it rests there; limits the progress to 0 … 1
  static Curve clerp;   // moves between two angles in degrees, along the shorter arc

  static float punch(float amplitude, float value);  // swings out and back to 0
};

}  // namespace Norv
