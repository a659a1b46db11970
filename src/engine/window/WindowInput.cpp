#include "engine/window/WindowInput.h"
#include <utility>
#include "engine/input/Input.h"
#include "engine/window/Window.h"

namespace engine {

static Key KeyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT: return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL: return Key::Control;
    case SDLK_LALT:
    case SDLK_RALT: return Key::Alt;
    case SDLK_KP_ENTER: return Key::Return;
    case SDLK_AC_BACK: return Key::Escape;
    default: break;
  }
  if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + int(code - SDLK_F1));
  const bool isCharacter = code > 0 && code < 128;  // ASCII characters have the same codes in SDL and in Key
  return isCharacter ? Key(code) : Key::None;
}

// If the player releases the left mouse button over another window, SDL doesn't notice. It then drops the next press, since the
// button seems to be held already, and only reports the release that follows.
static bool willDropPress;

void WindowInput::DetectMissedRelease() {
  const auto isHeld = [](Uint32 buttons) { return (buttons & SDL_BUTTON_LMASK) != 0; };
  willDropPress |= isHeld(SDL_GetMouseState(nullptr, nullptr)) && !isHeld(SDL_GetGlobalMouseState(nullptr, nullptr));
}

static int ButtonNumber(Uint8 button) {  // see Input::IsMouseHeld
  switch (button) {
    case SDL_BUTTON_LEFT: return 0;
    case SDL_BUTTON_RIGHT: return 1;
    case SDL_BUTTON_MIDDLE: return 2;
    default: return 3;
  }
}

static void HandleMouseButton(const SDL_MouseButtonEvent& event) {
  SDL_ShowCursor(SDL_ENABLE);
  const int button = ButtonNumber(event.button);
  const bool isLeft = event.button == SDL_BUTTON_LEFT;
  const bool wasPressDropped = isLeft && std::exchange(willDropPress, false) && !Input::HasLostFocus();
  const bool isPress = event.type == SDL_MOUSEBUTTONDOWN;
  if (isPress || wasPressDropped) Input::MouseDown(button, Window::ToScreen({event.x, event.y}));
  if (!isPress) Input::MouseUp(button);
}

static void HandleFinger(const SDL_TouchFingerEvent& event) {
  const int id = 1 + int(event.fingerId);    // from 1 on, since touch 0 is the mouse
  const Vector2 fraction(event.x, event.y);  // position as a share of the window's size
  const Vector2 position = Window::ToScreen(fraction * Window::Size());
  if (event.type == SDL_FINGERDOWN) Input::TouchDown(id, position, event.pressure);
  if (event.type == SDL_FINGERMOTION) Input::TouchMove(id, position, event.pressure);
  if (event.type == SDL_FINGERUP) Input::TouchUp(id);
}

static void HandleKey(const SDL_KeyboardEvent& event) {
  if (event.repeat) return;
  const bool isPress = event.type == SDL_KEYDOWN;
  if (isPress) SDL_ShowCursor(SDL_DISABLE);  // hides the mouse pointer while the player drives with keys
  const Key key = KeyOf(event.keysym.sym);
  if (key == Key::None) return;
  if (isPress) Input::KeyDown(key);
  else Input::KeyUp(key);
}

void WindowInput::Handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: HandleMouseButton(event.button); break;
    case SDL_MOUSEMOTION:
      SDL_ShowCursor(SDL_ENABLE);
      Input::MouseMove(Window::ToScreen({event.motion.x, event.motion.y}));
      break;
    case SDL_MOUSEWHEEL: Input::Wheel({event.wheel.preciseX, event.wheel.preciseY}); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: HandleFinger(event.tfinger); break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: HandleKey(event.key); break;
    case SDL_TEXTINPUT: Input::Type(event.text.text); break;
    default: break;
  }
}

}  // namespace engine
