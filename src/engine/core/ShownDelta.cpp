#include "engine/core/ShownDelta.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

namespace engine {

static float stepShrinkage = 0;  // s by which physics steps are shorter than in the last frame; negative if longer

static const EveryFrame measure([] {
  static float lastStep = Clock::step;
  stepShrinkage = 0;
  if (Clock::scale <= 0) return;  // no physics steps while paused
  stepShrinkage = lastStep - Clock::step;
  lastStep = Clock::step;
});

float ShownDelta() { return std::max(Clock::delta + stepShrinkage, 0.f); }

}  // namespace engine
