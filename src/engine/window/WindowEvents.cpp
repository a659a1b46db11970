#include "engine/window/WindowEvents.h"
#include <SDL2/SDL.h>
#include <ctime>
#include <utility>
#include "engine/core/Scene.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "engine/window/WindowInput.h"

namespace engine {

static void SetFocus(bool hasFocus) {
  Input::SetFocusLost(!hasFocus);
  InvokeAll<&Component::AtFocus>(hasFocus);
}

// Makes the game behave as if the window had lost the focus for a moment.
static void InterruptFocus(SDL_Window* window) {
  const bool hasFocus = SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS;
  if (!hasFocus) return;
  SetFocus(false);
  SetFocus(true);
}

// Returns true if the computer was suspended since the last call.
static bool WasComputerSuspended() {
  constexpr time_t minSleep = 5;  // s
  timespec sinceBoot{}, awakeSinceBoot{};
  clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
  clock_gettime(CLOCK_MONOTONIC, &awakeSinceBoot);  // stops during suspension; both clocks advance during a slow frame
  const time_t timeAsleep = sinceBoot.tv_sec - awakeSinceBoot.tv_sec;
  static time_t lastTimeAsleep = timeAsleep;
  return timeAsleep - std::exchange(lastTimeAsleep, timeAsleep) >= minSleep;
}

static void HandleWindowEvent(const SDL_WindowEvent& event, WindowSize& size) {
  switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_LOST: SetFocus(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: SetFocus(true); break;
    case SDL_WINDOWEVENT_MINIMIZED: InvokeAll<&Component::AtPause>(true); break;
    case SDL_WINDOWEVENT_RESTORED: InvokeAll<&Component::AtPause>(false); break;
    case SDL_WINDOWEVENT_SIZE_CHANGED: size.HandleResize({event.data1, event.data2}); break;
    default: break;
  }
}

// Handles the keys that control the window.
static void HandleFunctionKey(SDL_Keycode key) {
  if (key == SDLK_F10) Screen::RotateDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
  if (key == SDLK_F11) Screen::SetFullScreen(!Screen::IsFullScreen());
}

void WindowEvents::Receive(SDL_Window* window, WindowSize& size) {
  if (WasComputerSuspended()) {
    wasSuspended = true;
    InterruptFocus(window);  // pauses a race
  }

  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    if (event.type == SDL_QUIT) isQuitRequested = true;
    if (event.type == SDL_WINDOWEVENT) {
      wasExposed = true;  // any of these events may mean that the picture is lost
      HandleWindowEvent(event.window, size);
    }
    if (event.type == SDL_KEYDOWN && !event.key.repeat) HandleFunctionKey(event.key.keysym.sym);
    WindowInput::Handle(event);
  }
  // Checks the focus after the events, since a click into the window may have returned it.
  if (Input::HasLostFocus()) WindowInput::DetectMissedRelease();
}

}  // namespace engine
