#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// Not a ramp of the road, but a factor that rises evenly from 0 at "from" to 1 at "from" + "length".
struct Ramp {
  float from;
  float length;
  float Evaluate(float value) const { return engine::Clamp01((value - from) / length); }
};

}  // namespace KovraEngine
