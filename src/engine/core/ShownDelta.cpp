#include "engine/core/ShownDelta.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

namespace engine {

static float stepShrinkage = 0;  // s by which physics steps are shorter than in the last frame; negative if longer
static const EveryFrame measure([] {
  static float step = Clock::step;
  stepShrinkage = Clock::scale > 0 ? std::exchange(step, Clock::step) - Clock::step : 0;  // no physics steps while paused
});

float ShownDelta() { return std::max(Clock::delta + stepShrinkage, 0.f); }

}  // namespace engine
