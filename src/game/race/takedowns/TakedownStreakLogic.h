#pragma once
#include "engine/core/Maths.h"
#include "game/race/takedowns/TakedownEvent.h"

// Counts the takedowns that follow close upon each other, for each car that makes them.
class TakedownStreakLogic {
 public:
  static constexpr float ResetDuration = 7.5f;  // s after which a streak ends
  struct StreakState {
    int Count = 0;                                                                     // after the first
    float LastEventTime = -engine::Infinity;                                           // s of game time
    float TimeRemaining() const;                                                       // s
    float TimeRemainingPercentage() const { return TimeRemaining() / ResetDuration; }  // 0 to 1
  };

  void ResetAll() { mStatesByCar.clear(); }
  void Reset(engine::Ref<KovraEngine::DriftCar> car) { mStatesByCar[car] = {}; }
  StreakState& GetStreakState(engine::Ref<KovraEngine::DriftCar> car) { return mStatesByCar[car]; }
  void Evaluate(TakedownEvent& event, bool earnsCash);

 private:
  std::unordered_map<engine::Ref<KovraEngine::DriftCar>, StreakState> mStatesByCar;
};
