#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"

namespace engine {

// How a change gathers speed (In), loses it (Out), or both.
ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint,
    InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce);

// The share of the way after a share of the time. Overshoot: how far Back goes beyond the end.
float Evaluate(Ease ease, float share, float overshoot = 1.70158f);
Curve CurveOf(Ease ease);  // over a time of 1. Templates read a curve from an ease's name too

class Value;
Curve ReadCurve(const Value& from);  // a number, an ease's name, a list of [time, value] or [time, value, ease]

}  // namespace engine
