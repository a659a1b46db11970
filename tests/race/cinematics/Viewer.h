#pragma once
#include <cmath>
#include "engine/input/Input.h"
#include "tests/race/WholeRace.h"

constexpr double displayFrame = 1 / 60.;  // s
inline void PlayDisplayFrame() { world::Frames(1, displayFrame); }

enum class Skipping { Never, ByTouch, ByKey };

// A player who watches a cinematic, and may try to skip it twice per second.
struct Viewer {
  Skipping skipping;
  double frameTime;  // s

  // Returns the time in s until the race runs, or maxTime if it never does.
  float WatchOpening(const WholeRace& whole) const {
    constexpr float maxTime = 60, pressInterval = .5f;  // s
    float time = 0;
    for (; whole.race->EngineState() != ENGINESTATE::running && time < maxTime; time += float(frameTime)) {
      SetPressed(std::fmod(time, pressInterval) < frameTime);
      world::Frames(1, frameTime);
    }
    engine::Input::ReleaseAll();
    return time;
  }

 private:
  void SetPressed(bool isPressed) const {
    if (skipping == Skipping::ByTouch && isPressed) engine::Input::TouchDown(1, {5, 5});
    else if (skipping == Skipping::ByTouch) engine::Input::TouchUp(1);
    else if (skipping == Skipping::ByKey && isPressed) engine::Input::KeyDown(engine::Key::Return);
    else if (skipping == Skipping::ByKey) engine::Input::KeyUp(engine::Key::Return);
  }
};
