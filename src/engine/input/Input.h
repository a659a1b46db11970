#pragma once
#include <string_view>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

namespace engine {

ENUM(TouchPhase, Began, Moved, Stationary, Ended, Canceled);

struct Touch {
  int id = 0;  // of the finger, while it stays down; the mouse is 0
  TouchPhase phase = TouchPhase::Began;
  Vector2 position{0}, delta{0};  // pixels of the screen from the bottom left; since the last frame
  float pressure = 1, mostPressure = 1;
  double time = 0;  // real seconds at which it began
};

// Letters and digits by their lower-case character.
ENUM(Key, None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, A = 'a', B, C, D, E, F, G, H, I, J, K, L, M, N, O,
    P, Q, R, S, T, U, V, W, X, Y, Z, Delete = 127, Up = 273, Down, Right, Left, F1 = 282, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11,
    F12, Shift = 304, Control = 306, Alt = 308);

// What the player does, as it stands in this frame: fingers, mouse and keys. A press and its release are never seen in
// the same frame, however quick they were.
struct Input {
  static const std::vector<Touch>& Touches();  // in the order in which they came
  static const Touch* FindTouch(int id);
  static void SetMultiTouch(bool on);

  static bool IsHeld(Key key);
  static bool IsPressed(Key key);  // went down in this frame
  static bool IsReleased(Key key);
  static bool IsAnyPressed();  // key, finger or mouse button; but not F11 or Alt+Tab, which are for the window
  static bool IsWithKeys();    // the player used a key last, or has no touch screen: name keys rather than fingers
  static bool IsAway();        // the player has turned to another window

  // Button 0 is the first finger too. 1: right, 2: middle
  static bool IsMouseHeld(int button = 0);
  static bool IsMousePressed(int button = 0);
  static bool IsMouseReleased(int button = 0);
  static Vector2 MousePosition();   // or where the first finger is, or was last
  static Vector2 Scroll();          // notches of the wheel in this frame, up and right are positive
  static std::string_view Typed();  // characters typed in this frame

  // The window's events come in here, and those of tests and scripted runs. They count from the next frame on.
  static void TouchDown(int id, Vector2 at, float pressure = 1);
  static void TouchMove(int id, Vector2 to, float pressure = 1);
  static void TouchUp(int id, bool canceled = false);
  static void KeyDown(Key key);
  static void KeyUp(Key key);
  static void MouseDown(int button, Vector2 at);  // of button 0: touch 0
  static void MouseMove(Vector2 to);
  static void MouseUp(int button);
  static void Wheel(Vector2 notches);
  static void Type(std::string_view text);
  static void ReleaseAll();
  static void SetAway(bool to);  // the window lost its focus, or has it again: nobody holds anything meanwhile

  static inline void (*toInterface)() = nullptr;  // pointer events of the interface: called once all this is known
};

}  // namespace engine
