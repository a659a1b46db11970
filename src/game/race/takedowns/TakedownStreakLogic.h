#pragma once
#include <unordered_map>
#include "engine/core/Maths.h"
#include "game/race/takedowns/TakedownEvent.h"

// Counts takedowns in quick succession, separately for each car.
class TakedownStreakLogic {
 public:
  static constexpr float ResetDuration = 7.5f;  // a streak ends after this many s without a takedown
  struct StreakState {
    int Count = 0;                            // takedowns after the first one
    float LastEventTime = -engine::Infinity;  // s of game time

    float TimeRemaining() const;                                                       // s
    float TimeRemainingPercentage() const { return TimeRemaining() / ResetDuration; }  // 0 to 1
  };

  void ResetAll() { mStatesByCar.clear(); }
  void Reset(engine::Ref<KovraEngine::DriftCar> car) { mStatesByCar[car] = {}; }
  StreakState& GetStreakState(engine::Ref<KovraEngine::DriftCar> car) { return mStatesByCar[car]; }
  // Counts the takedown, and adds the points and cash of the streak to the event. In fury mode, ends the streak instead.
  void Evaluate(TakedownEvent& event, bool earnsCash);

 private:
  std::unordered_map<engine::Ref<KovraEngine::DriftCar>, StreakState> mStatesByCar;
};
