#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Detects donuts: a player who spins round, or keeps facing against the driving direction, to evade an attack. Belongs to a
// FormationAttackController, which then fires at the car itself.
class PlayerCarDonutMonitor {
 public:
  static constexpr float DefaultCooldownDuration = 2;  // s
  engine::Event<> ReachedDonutThreshold;               // raised for each donut

  void Monitor();                      // call this in each frame
  void StartCooldown(float duration);  // detects nothing for this many s
  void Reset();                        // also ends a cooldown

  // ---- not called by the game yet
  bool IsDoingDonuts() const { return mDoingDonuts; }
  float TimeDoingDonuts() const { return mDoingDonuts ? mDonutTimer : 0; }  // s

 private:
  void StartMeasurement() { mResetTimer = mDonutTimer = 0; }

  float mResetTimer = 0;      // s since the current measurement began
  float mDonutTimer = 0;      // s of the current measurement in which the car faced backwards
  bool mDoingDonuts = false;  // the car faces backwards

  float mCooldownStartTime = 0;  // s of game time
  float mCooldownDuration = 0;   // s
};

}  // namespace KovraEngine::Gameplay
