#include "engine/core/ShownDelta.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

namespace engine {

static float caughtUp = 0;  // s
static const EveryFrame measure([] {
  static float step = Clock::step;
  caughtUp = Clock::scale > 0 ? std::exchange(step, Clock::step) - Clock::step : 0;  // no step is taken in a pause
});

float ShownDelta() { return std::max(Clock::delta + caughtUp, 0.f); }

}  // namespace engine
