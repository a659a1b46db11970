#include "engine/core/ShownDelta.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"

namespace engine {

static float caughtUp = 0;  // s
static const EveryFrame measure([] {
  static float step = Clock::step;
  caughtUp = std::exchange(step, Clock::step) - Clock::step;
});

float ShownDelta() { return std::max(Clock::delta + caughtUp, 0.f); }

}  // namespace engine
