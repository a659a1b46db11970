#pragma once
#include <stdexcept>
#include "engine/core/Core.h"
#include "tools/tester/EngineTestController.h"

// Loads a race from a profile in assets/races/, and returns when it begins. frame: s that each frame takes
inline void LoadRace(const engine::Shared<KovraEngine::EngineTestProfile>& profile, double frame = 1 / 60.) {
  using KovraEngine::EngineTestController;
  const engine::Ref<EngineTestController> tester = engine::SceneObject::Create("tester")->Add<EngineTestController>();
  const engine::Ref<engine::RunningRoutine> loading = tester->StartRoutine(tester->StartRaceAsync(profile));
  while (!tester->RaceLoaded()) {
    if (!loading) throw std::runtime_error("the race can't be loaded");
    engine::RunFrame(frame);
  }
}
