#include "engine/window/WindowInput.h"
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
  return code > 0 && code < 128 ? Key(code) : Key::None;  // the other keys have the code of their character in Key, too
}

// If the player releases the mouse button while another window has the focus, SDL doesn't notice, and drops the next press. The
// release that follows then has to count as a press, too.
static bool isNextPressDropped;

void WindowInput::DetectMissedRelease() {
  const auto isHeld = [](Uint32 buttons) { return (buttons & SDL_BUTTON_LMASK) != 0; };
  isNextPressDropped |= isHeld(SDL_GetMouseState(nullptr, nullptr)) && !isHeld(SDL_GetGlobalMouseState(nullptr, nullptr));
}

static int ButtonNumber(Uint8 button) {
  switch (button) {
    case SDL_BUTTON_LEFT: return 0;
    case SDL_BUTTON_RIGHT: return 1;
    case SDL_BUTTON_MIDDLE: return 2;
    default: return 3;
  }
}

static void HandleMouseButton(const SDL_MouseButtonEvent& event) {
  const int button = ButtonNumber(event.button);
  SDL_ShowCursor(SDL_ENABLE);
  const bool isPressMissing = button == 0 && isNextPressDropped && !Input::HasLostFocus();
  if (button == 0) isNextPressDropped = false;
  if (event.type == SDL_MOUSEBUTTONDOWN || isPressMissing) Input::MouseDown(button, Window::ToScreen({event.x, event.y}));
  if (event.type == SDL_MOUSEBUTTONUP) Input::MouseUp(button);
}

static void HandleFinger(const SDL_TouchFingerEvent& event) {
  const int id = 1 + int(event.fingerId);  // from 1 on, since touch 0 is the mouse
  const Vector2 position = Window::ToScreen(Vector2(event.x, event.y) * Window::Size());
  if (event.type == SDL_FINGERDOWN) Input::TouchDown(id, position, event.pressure);
  if (event.type == SDL_FINGERMOTION) Input::TouchMove(id, position, event.pressure);
  if (event.type == SDL_FINGERUP) Input::TouchUp(id);
}

static void HandleKey(const SDL_KeyboardEvent& event) {
  if (event.repeat) return;
  const Key key = KeyOf(event.keysym.sym);
  if (event.type == SDL_KEYDOWN) SDL_ShowCursor(SDL_DISABLE);  // hides the mouse pointer while the player drives with keys
  if (key == Key::None) return;
  if (event.type == SDL_KEYDOWN) Input::KeyDown(key);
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
