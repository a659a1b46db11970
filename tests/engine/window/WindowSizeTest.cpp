#include "tests/engine/window/Desktop.h"
using namespace engine;

namespace {

// A desktop on which the player can resize the window. Without a screen, SDL leaves the window at full-screen size. So SDL's own
// size events are ignored, and the tests send others.
struct WindowSizes : Desktop {
  static constexpr Vector2 desktopSize{1024, 768};  // that of SDL's driver "offscreen"

  WindowSizes() { SDL_SetEventFilter(&IsAccepted, nullptr); }
  ~WindowSizes() override { SDL_SetEventFilter(nullptr, nullptr); }

  static void Resize(Vector2 size) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED;
    event.window.data1 = int(size.x);
    event.window.data2 = int(size.y);
    isSentByTest = true;
    Send(event);
    isSentByTest = false;
  }

  static void SwitchToFullScreenAndBack() {
    const Vector2 before = Screen::DeviceSize();
    SendKey(SDL_KEYDOWN, SDLK_F11);
    EXPECT_TRUE(Screen::IsFullScreen());
    Resize(desktopSize);
    SendKey(SDL_KEYDOWN, SDLK_F11);
    EXPECT_FALSE(Screen::IsFullScreen());
    Resize(before);
  }

  static void Turn() { SendKey(SDL_KEYDOWN, SDLK_F10); }

 private:
  static int IsAccepted(void*, SDL_Event* event) {
    const bool isResize = event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED;
    return isSentByTest || !isResize;
  }
  static inline bool isSentByTest = false;
};

}  // namespace

TEST_F(WindowSizes, AWindowKeepsItsSizeAfterFullScreen) {
  Resize({900, 500});
  SwitchToFullScreenAndBack();
  EXPECT_EQ(Screen::DeviceSize(), Vector2(900, 500));
}

TEST_F(WindowSizes, AWindowTurnsWithTheGamesScreen) {
  Resize({600, 400});
  Turn();
  EXPECT_TRUE(Screen::IsPortrait());
  EXPECT_EQ(Screen::DeviceSize(), Vector2(400, 600));
}

TEST_F(WindowSizes, AWindowThatWouldBeTooHighIsMadeSmallerUntilItIsTurnedBack) {
  Resize({1000, 600});
  Turn();
  EXPECT_LE(Screen::DeviceSize().y, desktopSize.y);
  SwitchToFullScreenAndBack();  // this must not make the smaller size permanent
  Turn();
  EXPECT_EQ(Screen::DeviceSize(), Vector2(1000, 600));
}
