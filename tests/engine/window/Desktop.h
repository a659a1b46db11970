#pragma once
#include <SDL2/SDL.h>
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "tests/World.h"

// Sends the events of a desktop to the game's window, which has 800 x 450 pixels. SDL's driver "offscreen" needs no screen for it.
struct Desktop : testing::Test {
  Desktop() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    engine::Screen::SetDeviceSize(800, 450);
    engine::Window::Open(/*visible=*/true, "Test");
    world::Frames(2);
  }
  ~Desktop() override { engine::Window::Close(); }

  static void Send(SDL_Event event) {
    SDL_PushEvent(&event);
    world::Frames(2);  // events take effect in the next frame
  }
  static void SendKey(Uint32 type, SDL_Keycode code) {
    SDL_Event event{.type = type};
    event.key.keysym.sym = code;
    Send(event);
  }
  static void SendWindowEvent(Uint8 type) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = type;
    Send(event);
  }
};
