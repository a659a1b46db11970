#pragma once
#include <optional>
#include <vector>
#include "engine/input/Input.h"
#include "game/data/cars/CarUpgradeData.h"
#include "tests/race/WholeRace.h"

// A race that begins with the rev-counter game. The test plays the game: it holds the needle of the rev counter at a given value.
struct TachoRace : WholeRace {
  static constexpr float maxCountdown = 15;  // s; more than any countdown takes

  std::vector<HUD_EVENT_TYPE> heard;  // events for the HUD so far, except for the needle's movements
  float needle = 0;                   // position on the dial, from 0 to 1
  engine::Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([this](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::raceTachoUpdate) needle = event.eventParam;
    else if (!Heard(event.eventType)) heard.push_back(event.eventType);
  });

  TachoRace() : WholeRace({.rivals = 1}) { race->useAIPlayer = false; }
  ~TachoRace() { engine::Input::ReleaseAll(); }
  bool Heard(HUD_EVENT_TYPE type) const { return std::ranges::find(heard, type) != heard.end(); }
  const KovraEngine::CarUpgradeData& Dial() const { return *Player().carUpgradeData; }

  void LoadAndStart() {
    Load();
    race->StartRace();
    EXPECT_EQ(race->EngineState(), ENGINESTATE::raceIntro);
  }
  // Presses the screen for the first time; the countdown waits for that.
  static void StartCountdown() { engine::Input::TouchDown(1, {100, 100}); }

  // Presses a key, or the screen, whenever the needle is below the target. Returns the time in s until the race runs.
  float HoldNeedleAt(float target, std::optional<engine::Key> key = {}) {
    float time = 0;
    for (; race->EngineState() == ENGINESTATE::raceIntro && time < maxCountdown; time += 1 / 60.f) {
      SetPressed(key, needle < target);
      world::Frames(1, 1 / 60.);
    }
    SetPressed(key, false);  // otherwise the finger would steer
    return time;
  }

 private:
  void SetPressed(std::optional<engine::Key> key, bool isDown) {
    if (isDown == std::exchange(isPressed, isDown)) return;
    if (key && isDown) engine::Input::KeyDown(*key);
    else if (key) engine::Input::KeyUp(*key);
    else if (isDown) engine::Input::TouchDown(1, {100, 100});
    else engine::Input::TouchUp(1);
  }
  bool isPressed = false;
};
