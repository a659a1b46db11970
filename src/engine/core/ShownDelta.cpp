#include "engine/core/ShownDelta.h"
#include <algorithm>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

// Lengths of the physics steps, in s, in the last frame and in this one. Both are 0 while paused, when there are no steps.
struct StepLengths {
  float last = 0;
  float current = 0;
};
static Static<StepLengths> shown;
static Static<float> lastStep{0};

static const EveryFrame measure([] {
  shown = StepLengths();
  if (Clock::scale <= 0) return;
  const bool isFirst = lastStep == 0;
  shown.last = isFirst ? Clock::step : lastStep.value;
  shown.current = Clock::step;
  lastStep = Clock::step;
});

float ShownDelta() { return std::max(Clock::delta + (shown.last - shown.current), 0.f); }

}  // namespace engine
