#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Maths.h"

namespace engine {

// The game's window with its OpenGL context, and the events that come from it. This header keeps SDL out of the files that include
// it.
//
// The desktop measures windows in its own units. On screens with a high density, a unit can have several pixels.
struct Window {
  // ---- opening
  // Opens the window with the screen's size. An invisible one only serves to draw, for tests and scripted runs. Throws if neither
  // the graphics card nor the processor can draw.
  static void Open(bool visible, const std::string& title);
  static void Close();
  static bool IsOpen();
  static void SetIcon(int width, int height, const uint32_t* pixels);  // red first, from the top left
  static const std::string& SoftwareRenderingReason();  // why the processor draws instead of the graphics card; empty if it doesn't
  static bool IsScreenMissing();                        // true if a visible window was requested, but there is no screen to show it
  static bool IsTouchscreenMissing();                   // true if there is a visible window, but no touchscreen

  // ---- events
  static void Poll();  // called by Input in each frame: passes the latest events to Input and Screen
  static bool IsQuitRequested();
  static bool IsMinimized();
  // True if the desktop may have lost the window's picture since the last call, as by resizing.
  static bool TakeExposure();
  // True if the computer was suspended since the last call. Graphics cards then lose rendered textures, but keep uploaded textures.
  static bool TakeSuspension();

  // ---- size
  static Vector2 Size();          // in the desktop's units
  static Vector2 DrawableSize();  // in pixels
  // Converts a position in the window, in the desktop's units from its top left, to pixels of the picture from its bottom left.
  static Vector2 ToScreen(Vector2 position);

  // ---- frames
  static void SwapBuffers();            // shows the finished picture
  static void SetSwapInterval(int to);  // screen refreshes per frame; 0: without waiting
  static int RefreshRate();             // Hz, of the window's current screen; 0 if unknown
  // Returns the duration of a frame in s, for this frame rate or slightly more. It is a multiple of the screen's refresh time, so
  // that each frame is visible equally long. refreshRate: as RefreshRate returns it
  static double FrameTime(int rate, int refreshRate);

  // ---- desktop
  static void KeepAwake(bool to);  // prevents the screen from turning off while there is no input
  static bool IsKeptAwake();
  // Shows an error in a window of its own, even if the game's window can't open. Returns when the player has closed it.
  static void ShowMessage(const std::string& title, const std::string& text);
};

}  // namespace engine
