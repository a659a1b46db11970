#include <SDL2/SDL.h>
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "tests/World.h"
using namespace engine;

// A frame lasts as many refreshes of the screen as fit into the wanted duration, but at least one.
TEST(Window, FramesHaveEqualDurations) {
  const struct {
    int rate;          // frames per second that the game wants
    int refreshRate;   // how often the screen shows a new picture, in Hz
    double refreshes;  // duration in screen refreshes; slightly less than 1, so that the screen's vertical sync sets the pace
  } cases[]{{60, 60, .98}, {60, 59, .98}, {60, 75, .98}, {60, 120, 2}, {60, 144, 2}, {60, 240, 4}, {30, 60, 2}, {30, 75, 2},
      {60, 30, .98}};
  for (const auto& [rate, refreshRate, refreshes] : cases)
    EXPECT_DOUBLE_EQ(Window::FrameTime(rate, refreshRate), refreshes / refreshRate) << rate << " at " << refreshRate;
  EXPECT_DOUBLE_EQ(Window::FrameTime(60, /*refreshRate=*/0), 1 / 60.) << "an unknown refresh rate";
}

// Sends the events of a desktop to the game's window. SDL's driver "offscreen" needs no screen for it.
struct Desktop : testing::Test {
  Desktop() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    Screen::SetDeviceSize(800, 450);
    Window::Open(/*visible=*/true, "Test");
    world::Frames(2);
  }
  ~Desktop() override { Window::Close(); }
  static void Send(SDL_Event event) {
    SDL_PushEvent(&event);
    world::Frames(2);  // events take effect in the next frame
  }
  static void SendKey(Uint32 type, SDL_Keycode code) {
    SDL_Event event{.type = type};
    event.key.keysym.sym = code;
    Send(event);
  }
  static void SendButton(Uint32 type, Uint8 button, int x, int y) {
    SDL_Event event{.type = type};
    event.button.button = button;
    event.button.x = x;
    event.button.y = y;
    Send(event);
  }
  static void SendWindowEvent(Uint8 what) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = what;
    Send(event);
  }
};

TEST_F(Desktop, KeysAreTranslated) {
  const std::pair<SDL_Keycode, Key> keys[] = {{SDLK_UP, Key::Up}, {SDLK_DOWN, Key::Down}, {SDLK_LEFT, Key::Left},
      {SDLK_RIGHT, Key::Right}, {SDLK_a, Key::A}, {SDLK_SPACE, Key::Space}, {SDLK_RETURN, Key::Return},
      {SDLK_KP_ENTER, Key::Return}, {SDLK_ESCAPE, Key::Escape}, {SDLK_AC_BACK, Key::Escape}, {SDLK_RSHIFT, Key::Shift},
      {SDLK_LCTRL, Key::Control}, {SDLK_F12, Key::F12}};
  for (const auto& [code, key] : keys) {
    SendKey(SDL_KEYDOWN, code);
    EXPECT_TRUE(Input::IsHeld(key)) << int(key);
    SendKey(SDL_KEYUP, code);
    EXPECT_FALSE(Input::IsHeld(key)) << int(key);
  }
}

TEST_F(Desktop, TheMousePressesWhereItPoints) {
  const std::pair<Uint8, int> buttons[] = {{SDL_BUTTON_LEFT, 0}, {SDL_BUTTON_RIGHT, 1}, {SDL_BUTTON_MIDDLE, 2}};
  for (const auto& [code, button] : buttons) {
    SendButton(SDL_MOUSEBUTTONDOWN, code, 100, 50);
    EXPECT_TRUE(Input::IsMouseHeld(button)) << button;
    SendButton(SDL_MOUSEBUTTONUP, code, 100, 50);
    EXPECT_FALSE(Input::IsMouseHeld(button)) << button;
  }
  EXPECT_EQ(Input::MousePosition(), Vector2(100, 400)) << "from below";
}

TEST_F(Desktop, FingersAndTheWheelAreTranslated) {
  SDL_Event finger{.type = SDL_FINGERDOWN};
  finger.tfinger.fingerId = 3;
  finger.tfinger.x = finger.tfinger.y = .25f;  // fraction of the window's size
  Send(finger);
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].position, Vector2(200, 337.5f));
  finger.type = SDL_FINGERMOTION;
  finger.tfinger.x = .5f;
  Send(finger);
  EXPECT_EQ(Input::Touches()[0].position.x, 400);
  finger.type = SDL_FINGERUP;
  Send(finger);
  EXPECT_TRUE(Input::Touches().empty());

  SDL_Event wheel{.type = SDL_MOUSEWHEEL};
  wheel.wheel.preciseY = 2;
  SDL_PushEvent(&wheel);
  world::Frames();  // only one frame, since the next frame resets the wheel's movement
  EXPECT_EQ(Input::Scroll(), Vector2(0, 2));
}

TEST_F(Desktop, LosingTheFocusReleasesAllKeys) {
  struct Listening : Component {
    std::string heard;
    void AtFocus(bool has) override { heard += has ? "back " : "away "; }
  };
  const Ref<Listening> game = world::Make<Listening>();
  SendKey(SDL_KEYDOWN, SDLK_UP);
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
  EXPECT_TRUE(Input::HasLostFocus());
  EXPECT_FALSE(Input::IsHeld(Key::Up));
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
  EXPECT_FALSE(Input::HasLostFocus());
  EXPECT_EQ(game->heard, "away back ");
}

// Without a desktop, SDL leaves the window at full-screen size. So its own size events are ignored, and the test sends others.
struct ResizableDesktop : Desktop {
  ResizableDesktop() { SDL_SetEventFilter(&IsAccepted, nullptr); }
  ~ResizableDesktop() override { SDL_SetEventFilter(nullptr, nullptr); }
  static void Resize(Vector2 size) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED;
    event.window.data1 = int(size.x);
    event.window.data2 = int(size.y);
    isSentByTest = true;
    Send(event);
    isSentByTest = false;
  }

 private:
  static int IsAccepted(void*, SDL_Event* event) {
    const bool isResize = event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED;
    return isSentByTest || !isResize;
  }
  static inline bool isSentByTest = false;
};

TEST_F(ResizableDesktop, TheWindowRestoresItsSizeAfterFullScreenAndRotation) {
  const auto switchToFullScreenAndBack = [&] {
    const Vector2 before = Screen::DeviceSize();
    for (const Vector2& size : {Vector2(1024, 768), before}) {
      SendKey(SDL_KEYDOWN, SDLK_F11);
      EXPECT_EQ(Screen::IsFullScreen(), size != before);
      Resize(size);
    }
  };
  // In portrait format, the second window would be higher than the screen, so it is made smaller.
  for (const Vector2& own : {Vector2(800, 450), Vector2(1000, 600)}) {
    Resize(own);  // as if the player had resized the window
    switchToFullScreenAndBack();
    EXPECT_EQ(Screen::DeviceSize(), own);
    SendKey(SDL_KEYDOWN, SDLK_F10);
    EXPECT_TRUE(Screen::IsPortrait());
    switchToFullScreenAndBack();
    SendKey(SDL_KEYDOWN, SDLK_F10);
    EXPECT_EQ(Screen::DeviceSize(), own);
  }
}
