#include "engine/core/ShownDelta.h"
#include <algorithm>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

// Length in s of the physics steps in the last frame in which the game wasn't paused; 0 before the first one
static Static<float> lastStep{0};
// Time in s by which the physics steps of this frame are shorter than those before; negative if they are longer, 0 while paused
static Static<float> stepReduction{0};

static const EveryFrame compareSteps([] {
  stepReduction = 0;
  const bool isPaused = Clock::scale <= 0;
  if (isPaused) return;
  if (lastStep > 0) stepReduction = lastStep - Clock::step;
  lastStep = Clock::step;
});

// At time t, bodies are shown where they were at t - step. So if the step gets 1 ms shorter, they move on by another millisecond.
float ShownDelta() { return std::max(Clock::delta + stepReduction, 0.f); }

}  // namespace engine
