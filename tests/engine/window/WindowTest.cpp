#include "engine/input/Input.h"
#include "engine/window/Window.h"
#include "tests/engine/window/Desktop.h"
using namespace engine;

TEST_F(Desktop, LosingTheFocusReleasesAllKeys) {
  SendKey(SDL_KEYDOWN, SDLK_UP);
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
  EXPECT_TRUE(Input::HasLostFocus());
  EXPECT_FALSE(Input::IsHeld(Key::Up));
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
  EXPECT_FALSE(Input::HasLostFocus());
}

TEST_F(Desktop, ComponentsHearOfTheFocus) {
  struct Listener : Component {
    std::vector<bool> heard;
    void AtFocus(bool hasFocus) override { heard.push_back(hasFocus); }
  };
  const Ref<Listener> listener = world::Make<Listener>();
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
  SendWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
  EXPECT_EQ(listener->heard, (std::vector{false, true}));
}

// ---- frame times. rate: frames per second that the game wants; refreshRate: how often the screen shows a new picture, in Hz

TEST(Window, AFrameLastsAsManyRefreshesAsFitIntoItsDuration) {
  const struct {
    int rate;
    int refreshRate;
    int refreshes;
  } cases[] = {
      {.rate = 60, .refreshRate = 120, .refreshes = 2},
      {.rate = 60, .refreshRate = 144, .refreshes = 2},
      {.rate = 60, .refreshRate = 240, .refreshes = 4},
      {.rate = 30, .refreshRate = 60, .refreshes = 2},
      {.rate = 30, .refreshRate = 75, .refreshes = 2},
  };
  for (const auto& [rate, refreshRate, refreshes] : cases)
    EXPECT_DOUBLE_EQ(Window::FrameTime(rate, refreshRate), double(refreshes) / refreshRate) << rate << " at " << refreshRate;
}

// The frame time is slightly shorter than a refresh, so that waiting for the screen sets the pace.
TEST(Window, AFrameLastsAtLeastOneRefresh) {
  for (const int refreshRate : {30, 59, 60, 75})
    EXPECT_DOUBLE_EQ(Window::FrameTime(/*rate=*/60, refreshRate), .98 / refreshRate) << refreshRate;
}

TEST(Window, AnUnknownRefreshRateDoesntAffectTheFrameTime) {
  EXPECT_DOUBLE_EQ(Window::FrameTime(/*rate=*/60, /*refreshRate=*/0), 1 / 60.);
}
