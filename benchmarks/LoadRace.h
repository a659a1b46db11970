#pragma once
#include <stdexcept>
#include "engine/core/Core.h"
#include "tools/tester/EngineTestController.h"

// Loads the race that the profile describes, and returns when it begins. frameTime: duration of a frame, in s
inline void LoadRace(const engine::Shared<KovraEngine::EngineTestProfile>& profile, double frameTime = 1 / 60.) {
  using KovraEngine::EngineTestController;
  const engine::Ref<EngineTestController> tester = engine::SceneObject::Create("tester")->Add<EngineTestController>();
  const engine::Ref<engine::RunningRoutine> loading = tester->StartRoutine(tester->StartRaceAsync(profile));
  while (!tester->RaceLoaded()) {
    if (!loading) throw std::runtime_error("the race can't be loaded");
    engine::RunFrame(frameTime);
  }
}
