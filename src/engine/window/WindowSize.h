#pragma once
#include <SDL2/SDL_video.h>
#include "engine/core/Maths.h"

namespace engine {

// Keeps the window and the game's Screen at the same size: the player resizes the window, while the game turns the screen and
// switches to full screen. Sizes are in the desktop's units: see Window.
class WindowSize {
 public:
  // To be called when the window has opened with the screen's size. Moves a visible window so that all of it can be seen, and makes
  // it smaller if necessary.
  void Begin(SDL_Window* openedWindow, bool isVisible);
  void HandleResize(Vector2 newSize);  // the player or the desktop has resized the window
  void FollowScreen();                 // called each frame: applies the size and the mode that the game has set for the screen
  Vector2 Current() const { return current; }

 private:
  Vector2 MoveOntoScreen() const;
  void Resize(Vector2 newSize);
  void FollowScreenSize(Vector2 screenSize);
  void UpdatePixelsPerUnit();
  Vector2 InPixels() const { return glm::round(current * pixelsPerUnit); }  // the desktop may have 1.5 pixels per unit
  void ReportToScreen() const;

  SDL_Window* window = nullptr;
  bool isVisible = false;
  Vector2 current{0};
  Vector2 preferred{0};     // chosen by the player; a turned window may be smaller, to fit on the screen
  Vector2 windowed{0};      // the last size that wasn't full screen
  float pixelsPerUnit = 1;  // 2 on a screen with double density, if the desktop scales windows
};

}  // namespace engine
