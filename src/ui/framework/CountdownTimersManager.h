#pragma once
#include <memory>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"

// What is left until a moment of the server's clock.
class CountdownTimer {
 public:
  using Updated = engine::Callback<float, int64_t>;    // seconds, ticks of 100 ns
};

// Refreshes all countdowns three times a second.
class CountdownTimersManager : public MonoSingleton<CountdownTimersManager>::Default {
 public:
  using Timer = std::shared_ptr<CountdownTimer>;
  static void SetTimer(Timer&, int64_t, CountdownTimer::Updated, engine::Callback<>) { engine::NotBuilt("CountdownTimersManager::SetTimer"); }
  static void RemoveTimer(const Timer& timer) { if (timer) engine::NotBuilt("CountdownTimersManager::RemoveTimer"); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
