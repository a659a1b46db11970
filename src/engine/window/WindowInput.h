#pragma once
#include <SDL2/SDL_events.h>

namespace engine {

// Passes SDL's events of keys, mouse and fingers on to Input.
struct WindowInput {
  static void Handle(const SDL_Event& event);
  // Detects that the mouse button was released over another window, which SDL doesn't report. To be called after the events of each
  // frame in which another window has the focus.
  static void DetectMissedRelease();
};

}  // namespace engine
