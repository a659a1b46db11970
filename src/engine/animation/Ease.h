#pragma once
#include "engine/core/Curve.h"
#include "engine/core/EnumNames.h"

namespace engine {

class Value;

// Easing functions: In accelerates, Out decelerates, InOut does both. Ease.cpp relies on this order: Linear, then these three of
// each family.
ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint,
    InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce);

// Strength of the Back functions. With this value, they go beyond the start or the end by a tenth of the distance; with 0, they
// don't.
inline constexpr float defaultOvershoot = 1.70158f;

// Returns the share of the movement that is done. t: share of the time, from 0 to 1. Back and Elastic go below 0 or above 1.
float Evaluate(Ease ease, float t, float overshoot = defaultOvershoot);
Curve CurveOf(Ease ease);  // the ease as a curve over a time of 1

// Reads a number, an ease's name, or a list of points: [time, value], or [time, value, ease] to reach the point from the previous
// one with that ease. Throws std::invalid_argument for an unknown ease.
Curve ReadCurve(const Value& from);

}  // namespace engine
