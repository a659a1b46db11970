#pragma once
#include <SDL2/SDL_events.h>

namespace engine {

// Passes SDL's events of keys, mouse and fingers on to Input.
struct WindowInput {
  static void Handle(const SDL_Event& event);
  static void DetectMissedRelease();  // to be called after the events of each frame in which another window has the focus
};

}  // namespace engine
