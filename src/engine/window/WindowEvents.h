#pragma once
#include <SDL2/SDL_video.h>
#include "engine/window/WindowSize.h"

namespace engine {

// Receives the events of the window: closing, focus, size. Those of keys, mouse and fingers go to WindowInput.
class WindowEvents {
 public:
  void Receive(SDL_Window* window, WindowSize& size);  // handles all events since the last call

  bool isQuitRequested = false;
  bool wasExposed = false;    // see Window::TakeExposure
  bool wasSuspended = false;  // see Window::TakeSuspension
};

}  // namespace engine
