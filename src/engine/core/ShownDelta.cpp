#include "engine/core/ShownDelta.h"
#include <algorithm>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

static Static<float> lastStep{0};   // s; length of the physics steps in the last frame that wasn't paused; 0 before the first one
static Static<float> shrinkage{0};  // s by which the physics steps of this frame are shorter than lastStep; 0 while paused

static const EveryFrame compareSteps([] {
  shrinkage = 0;
  if (Clock::scale <= 0) return;
  if (lastStep > 0) shrinkage = lastStep - Clock::step;
  lastStep = Clock::step;
});

// At time t, bodies are shown where they were at t - step. So if the step gets 1 ms shorter, they move on by another millisecond.
float ShownDelta() { return std::max(Clock::delta + shrinkage, 0.f); }

}  // namespace engine
