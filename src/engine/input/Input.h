#pragma once
#include <string_view>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"

namespace engine {

ENUM(TouchPhase, Began, Moved, Stationary, Ended, Canceled);

struct Touch {
  int id = 0;  // identifies the finger while it stays down; 0 is the mouse
  TouchPhase phase = TouchPhase::Began;
  Vector2 position{0};  // pixels of the screen, from its bottom left
  Vector2 delta{0};     // pixels; movement since the last frame
  float pressure = 1;   // 0 to maxPressure
  float maxPressure = 1;
  double time = 0;  // real time at which it began, in s
};

// Keys that type a character have its code; letters have that of the lower case. The other keys have codes above 255.
ENUM(Key, None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, A = 'a', B, C, D, E, F, G, H, I, J, K, L, M, N, O,
    P, Q, R, S, T, U, V, W, X, Y, Z, Delete = 127, Up = 273, Down, Right, Left, F1 = 282, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11,
    F12, Shift = 304, Control = 306, Alt = 308);

// The state of touches, mouse and keys in this frame. A press and its release are never reported in the same frame, however quick
// they were.
struct Input {
  static const std::vector<Touch>& Touches();  // all current touches, the earliest first
  static const Touch* FindTouch(int id);
  static void SetMultiTouch(bool on);  // false: while a finger is down, further touches are ignored

  static bool IsHeld(Key key);
  static bool IsPressed(Key key);  // went down in this frame
  static bool IsReleased(Key key);
  static bool IsAnyPressed();  // key, finger or mouse button, except Alt and function keys, which control the window
  static bool UsesKeyboard();  // the player used a key last, or has no touch screen: hints should name keys
  static bool HasLostFocus();  // another window has the focus

  // Button 0 is the left one or the first finger; 1: right, 2: middle
  static bool IsMouseHeld(int button = 0);
  static bool IsMousePressed(int button = 0);
  static bool IsMouseReleased(int button = 0);
  static Vector2 MousePosition();   // of the mouse or the first finger; stays when the finger is lifted
  static Vector2 Scroll();          // wheel notches in this frame; up and right are positive
  static std::string_view Typed();  // characters typed in this frame

  // Events from the window, tests and scripted runs. They take effect in the next frame.
  static void TouchDown(int id, Vector2 position, float pressure = 1);
  static void TouchMove(int id, Vector2 to, float pressure = 1);
  static void TouchUp(int id);
  static void TouchCancel(int id);  // ends the touch without a tap
  static void KeyDown(Key key);
  static void KeyUp(Key key);
  static void MouseDown(int button, Vector2 position);  // button 0 begins touch 0
  static void MouseMove(Vector2 to);
  static void MouseUp(int button);
  static void Wheel(Vector2 notches);
  static void Type(std::string_view text);
  static void ReleaseAll();           // ends all touches, and releases all keys and mouse buttons
  static void SetFocusLost(bool to);  // true: another window has got the focus, which calls ReleaseAll; false: the focus is back

  // Set by the interface, which handles its pointer events in it. Called in each frame, once the state above is up to date.
  static inline void (*dispatchToInterface)() = nullptr;
};

}  // namespace engine
