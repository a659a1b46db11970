#pragma once
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/vehicle/physics/SteeringDriver.h"
#include "tests/World.h"

inline constexpr float steeringFrameTime = 1 / 60.f;  // s

// Runs a steering driver, and moves a finger for it.
template <class Driver> struct SteeringRig {
  engine::Ref<Driver> driver = engine::SceneObject::Create("player")->Add<Driver>();
  float step = steeringFrameTime;  // s
  bool hasBoosted = false;
  bool hasBraked = false;
  SteeringRig() {
    engine::SceneObject::Create("timers")->Add<Timers>();
    driver->Initialize();
  }
  float Steering() const { return driver->Steering(); }
  void Run(int frames = 1) {
    while (frames-- > 0) {
      engine::RunFrame(step);
      driver->Input()->Process();
      driver->UpdateSteering();
      hasBoosted |= driver->Input()->IsBoosting();
      hasBraked |= driver->Input()->IsBraking();
    }
  }
  // Moves the first finger evenly. As on a device, each movement arrives after a frame, and counts in the next one.
  void Drag(engine::Vector2 start, engine::Vector2 movement, int frames) {
    for (int i = 1; i <= frames; ++i) {
      Run();
      engine::Input::TouchMove(1, start + movement * (float(i) / float(frames)));
    }
  }
  void Swipe(engine::Vector2 start, engine::Vector2 movement, int frames) {
    engine::Input::TouchDown(1, start);
    Drag(start, movement, frames);
    engine::Input::TouchUp(1);
    Run(3);  // waits until the driver has noticed the swipe
  }
};

// Converts a position from fractions of the screen to pixels, both from the lower left corner.
inline engine::Vector2 At(float x, float y) { return {x * float(engine::Screen::Width()), y * float(engine::Screen::Height())}; }
