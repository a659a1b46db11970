#pragma once
#include <utility>
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"

// Hosts the profile's routines, which run across scene changes: periodic checks and deferred server calls.
class ProfileRoutines : public MonoSingleton<ProfileRoutines>::Default {
 public:
  // Returns null if the routine ended at once or if the game is shutting down.
  static engine::Ref<engine::RunningRoutine> Start(engine::Routine routine) {
    const auto host = Instance();
    return host ? host->StartRoutine(std::move(routine)) : nullptr;
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}
};
