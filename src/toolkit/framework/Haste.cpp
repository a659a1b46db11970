/*
 * Polls input after each awaited frame until the time is up; presses between waits don't hurry
 * anything.
 */
#include "toolkit/framework/Haste.h"
#include "engine/core/Frame.h"
#include "engine/input/Input.h"

using namespace engine;

Routine Haste::Wait(float seconds) {
  for (const double end = Clock::realTime + seconds; Clock::realTime < end && !isHurried;) {
    co_await NextFrame();
    isHurried = Input::IsAnyPressed();
  }
}
