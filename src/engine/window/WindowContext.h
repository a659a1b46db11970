#pragma once
#include <SDL2/SDL.h>
#include <string>
#include "engine/core/Maths.h"

namespace engine {

// SDL's window together with the OpenGL context that draws into it.
struct WindowContext {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::string softwareReason;  // why the processor draws instead of the graphics card; "" if it doesn't

  bool IsOpen() const { return context; }
  void Close();

  // Tries newer versions of OpenGL first, then what single-board computers offer, then software rendering. Throws if nothing works.
  // size: in the desktop's units, as Window::Size
  static WindowContext Open(const std::string& title, Vector2 size, bool isVisible);
};

}  // namespace engine
