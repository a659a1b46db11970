#include "toolkit/framework/SkippableWaits.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"

using namespace engine;

Routine SkippableWaits::Wait(float seconds) {
  for (const double end = Clock::realTime + seconds; Clock::realTime < end && !isSkipped;) {
    co_await NextFrame();
    isSkipped = Input::IsAnyPressed();
  }
}
