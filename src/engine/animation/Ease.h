#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"

namespace engine {

// Easing functions: In accelerates, Out decelerates, InOut does both. Ease.cpp relies on this order: Linear, then these three of
// each family.
ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint,
    InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce);

inline constexpr float defaultOvershoot = 1.70158f;  // the Back functions go beyond the end by a tenth of the distance

// Returns the progress, from 0 to 1, at `t`, the fraction of the time. overshoot: how far the Back functions go beyond the end.
float Evaluate(Ease ease, float t, float overshoot = defaultOvershoot);
Curve CurveOf(Ease ease);  // over a time of 1; a template can write a curve as the name of an ease

class Value;
Curve ReadCurve(const Value& from);  // a number, an ease's name, a list of [time, value] or [time, value, ease]

}  // namespace engine
