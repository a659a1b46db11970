#pragma once
#include <string>
#include "engine/core/Maths.h"

namespace engine {

// The window with its OpenGL context, and the events that come from it. Only this file's source knows SDL.
struct Window {
  static void Open(bool visible, const std::string& title);            // with the screen's size; throws when nothing can draw
  static const std::string& CardFault();                               // why the processor draws in its place; empty: it needn't
  static void SetIcon(int width, int height, const uint32_t* pixels);  // red first, from the top left
  static void Close();
  static bool IsOpen();
  static bool IsQuitAsked();
  static bool IsMinimized();
  static bool IsUnseen();                  // there is no screen
  static bool WasTouched();                // uncovered, given another size or the like since the last call: its picture may be gone
  static bool WasAsleep();                 // the computer was, since the last call: cards lose what was drawn, not what was sent
  static bool IsWithoutTouch();            // a window is shown, and no screen there feels fingers
  static void Poll();                      // its events to Input and Screen
  static Vector2 Pixels();                 // its own size
  static Vector2 ToScreen(Vector2 pixel);  // from its top left to the game's screen
  static void Flip();                      // shows what was drawn
  static void SetFlipInterval(int to);     // pictures of the screen for each of the game's; 0: it waits for none
  static void KeepAwake(bool to);          // the screen stays lit, though nobody touches anything
  static bool IsKeptAwake();               // else the desktop darkens it as usual
  static int Refresh();                    // pictures a second of the screen that it is on; 0: not known

  // Seconds from one frame to the next, for so many a second or some more: each is to be seen as long as the others.
  static double FrameTime(int rate, int refresh);

  // A message in a window of its own, also where the game's can't open.
  static void Tell(const std::string& title, const std::string& text);
};

}  // namespace engine
