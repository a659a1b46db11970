/*
 * Polls for input once per frame; after a press, further waits return without yielding a frame
 * until Reset.
 */
#include "toolkit/framework/SkippableWaits.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"

using namespace engine;

Routine SkippableWaits::Wait(float seconds) {
  const double end = Clock::realTime + seconds;
  while (Clock::realTime < end && !isSkipped) {
    co_await NextFrame();
    isSkipped = Input::IsAnyPressed();
  }
}
