/*
 * Feeds SDL events to the window code and checks what the game then reads from Input. Each test
 * builds an event, sends it through the Desktop fixture or SDL's queue, and compares the state of
 * keys, mouse or touches. Positions need the most care: SDL measures from the top left, Input from
 * the bottom left.
 */
#include "engine/input/Input.h"
#include "tests/engine/window/Desktop.h"
using namespace engine;

struct WindowInputs : Desktop {};

TEST_F(WindowInputs, KeysAreTranslated) {
  const struct {
    SDL_Keycode code;
    Key key;
  } keys[] = {
      {SDLK_UP, Key::Up},
      {SDLK_DOWN, Key::Down},
      {SDLK_LEFT, Key::Left},
      {SDLK_RIGHT, Key::Right},
      {SDLK_a, Key::A},
      {SDLK_SPACE, Key::Space},
      {SDLK_RETURN, Key::Return},
      {SDLK_KP_ENTER, Key::Return},
      {SDLK_ESCAPE, Key::Escape},
      {SDLK_AC_BACK, Key::Escape},
      {SDLK_RSHIFT, Key::Shift},
      {SDLK_LCTRL, Key::Control},
      {SDLK_F12, Key::F12},
  };
  // Some rows share a key, such as both Enter keys, so each key is released and checked before the
  // next row. Otherwise a key still held could hide a missing translation.
  for (const auto& [code, key] : keys) {
    SendKey(SDL_KEYDOWN, code);
    EXPECT_TRUE(Input::IsHeld(key)) << SDL_GetKeyName(code);
    SendKey(SDL_KEYUP, code);
    EXPECT_FALSE(Input::IsHeld(key)) << SDL_GetKeyName(code);
  }
}

// ---- mouse

static SDL_Event MouseButton(Uint32 type, Uint8 button) {
  SDL_Event event{.type = type};
  event.button.button = button;
  event.button.x = 100;
  event.button.y = 50;
  return event;
}

TEST_F(WindowInputs, MouseButtonsAreTranslated) {
  const struct {
    // SDL numbers the middle button before the right one, while Input has right as 1 and middle as
    // 2, so subtracting 1 wouldn't do.
    Uint8 code;
    int button;
  } buttons[] = {{SDL_BUTTON_LEFT, 0}, {SDL_BUTTON_RIGHT, 1}, {SDL_BUTTON_MIDDLE, 2}};
  for (const auto& [code, button] : buttons) {
    Send(MouseButton(SDL_MOUSEBUTTONDOWN, code));
    EXPECT_TRUE(Input::IsMouseHeld(button)) << button;
    Send(MouseButton(SDL_MOUSEBUTTONUP, code));
    EXPECT_FALSE(Input::IsMouseHeld(button)) << button;
  }
}

TEST_F(WindowInputs, TheMousePressesWhereItPoints) {
  Send(MouseButton(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT));
  EXPECT_EQ(Input::MousePosition(), Vector2(100, 450 - 50)) << "from the bottom left";
}

TEST_F(WindowInputs, TheWheelScrolls) {
  SDL_Event wheel{.type = SDL_MOUSEWHEEL};
  // The whole-number field y stays 0, so the scrolling must come from the precise field.
  wheel.wheel.preciseY = 2;
  SDL_PushEvent(&wheel);
  world::Frames();  // only one frame, since the next frame resets the wheel's movement
  EXPECT_EQ(Input::Scroll(), Vector2(0, 2));
}

// ---- fingers

// x, y: fractions of the window's size, from its top left
static SDL_Event Finger(Uint32 type, float x, float y) {
  SDL_Event event{.type = type};
  // Each event has the same id, so that the movement and the release belong to the touch that
  // began with SDL_FINGERDOWN.
  event.tfinger.fingerId = 3;
  event.tfinger.x = x;
  event.tfinger.y = y;
  return event;
}

TEST_F(WindowInputs, FingersAreTranslated) {
  Send(Finger(SDL_FINGERDOWN, .25f, .25f));
  ASSERT_EQ(Input::Touches().size(), 1u);
  // A quarter from the top is three quarters from the bottom: 450 * .75 = 337.5.
  EXPECT_EQ(Input::Touches()[0].position, Vector2(800 * .25f, 450 * .75f)) << "from the bottom left";
  Send(Finger(SDL_FINGERMOTION, .5f, .25f));
  EXPECT_EQ(Input::Touches()[0].position.x, 800 * .5f);
  Send(Finger(SDL_FINGERUP, .5f, .25f));
  EXPECT_TRUE(Input::Touches().empty());
}
