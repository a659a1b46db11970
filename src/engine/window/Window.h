#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Maths.h"

namespace engine {

// The window with its OpenGL context, and the events that come from it. This header keeps SDL out of the files that include it.
struct Window {
  // ---- opening
  // Opens the window with the screen's size. An invisible one only serves to draw, for tests and scripted runs. Throws if neither
  // the graphics card nor the processor can draw.
  static void Open(bool visible, const std::string& title);
  static const std::string& SoftwareRenderingReason();  // why the processor draws instead of the graphics card; empty if it doesn't
  static void SetIcon(int width, int height, const uint32_t* pixels);  // red first, from the top left
  static void Close();

  // ---- state
  static bool IsOpen();
  static bool IsQuitRequested();
  static bool IsMinimized();
  static bool IsScreenMissing();       // true if a visible window was requested, but there is no screen to show it
  static bool IsTouchscreenMissing();  // true if there is a visible window, but no touchscreen
  static bool TakeExposure();          // true if the desktop may have lost the window's picture since the last call, as by resizing
  // true if the computer was suspended since the last call: graphics cards then lose rendered textures, but no uploaded ones
  static bool TakeSuspension();

  static void Poll();             // passes events to Input and Screen
  static Vector2 Size();          // size of the window in the desktop's units
  static Vector2 DrawableSize();  // in pixels
  // Converts a position in the window, in the desktop's units from its top left, to pixels of the picture from its bottom left.
  static Vector2 ToScreen(Vector2 position);
  static void KeepAwake(bool to);  // prevents the screen from turning off while there is no input
  static bool IsKeptAwake();       // otherwise the desktop dims the screen as usual

  // ---- frames
  static void SwapBuffers();            // shows the finished picture
  static void SetSwapInterval(int to);  // screen refreshes per frame; 0: without waiting
  static int RefreshRate();             // Hz, of the window's current screen; 0 if unknown

  // Returns the duration of a frame in s, for this frame rate or slightly more. It is a multiple of the screen's refresh time, so
  // that each frame is visible equally long.
  static double FrameTime(int rate, int refreshRate);

  // Shows a message in a window of its own, even if the game's window can't open.
  static void ShowMessage(const std::string& title, const std::string& text);
};

}  // namespace engine
