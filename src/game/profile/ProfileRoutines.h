#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"

// What the profile does over time and between calls runs on it, through every scene.
class ProfileRoutines : public MonoSingleton<ProfileRoutines>::Default {
 public:
  // None when it has ended at once, or the game ends.
  static engine::Ref<engine::RunningRoutine> Start(engine::Routine routine) {
    const auto host = Instance();
    return host ? host->StartRoutine(std::move(routine)) : nullptr;
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}
};
