#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Detects donuts: a player who spins round, or keeps facing against the driving direction, to evade an attack.
class PlayerCarDonutMonitor {
 public:
  static constexpr float DefaultCooldownDuration = 2;  // s
  engine::Event<> ReachedDonutThreshold;               // raised when the car has faced backwards for 2 s
  void Monitor();                                      // call this in each frame
  void Reset() {                                       // forgets the measurement, and ends a cooldown
    mResetTimer = mDonutTimer = mCooldownStartTime = mCooldownDuration = 0;
    mDoingDonuts = false;
  }
  void StartCooldown(float duration);  // detects nothing for this many s

  // ---- not called by the game yet
  bool IsDoingDonuts() const { return mDoingDonuts; }
  float TimeDoingDonuts() const { return mDoingDonuts ? mDonutTimer : 0; }  // s

 private:
  float mResetTimer = 0;         // s since the current measurement began
  float mDonutTimer = 0;         // s during this measurement in which the player's car faced backwards
  float mCooldownStartTime = 0;  // s
  float mCooldownDuration = 0;   // s
  bool mDoingDonuts = false;
};

}  // namespace KovraEngine::Gameplay
