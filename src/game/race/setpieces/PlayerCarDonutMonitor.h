#pragma once
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Notices a player who keeps facing against the track, spinning round to dodge an attack.
class PlayerCarDonutMonitor {
 public:
  static constexpr float DefaultCooldownDuration = 2;  // s
  engine::Event<> ReachedDonutThreshold;
  void Monitor();  // each frame
  void Reset() {
    mResetTimer = mDonutTimer = mCooldownStartTime = 0;
    mDoingDonuts = false;
  }
  bool IsDoingDonuts() const { return mDoingDonuts; }
  float TimeDoingDonuts() const { return mDoingDonuts ? mDonutTimer : 0; }  // s
  void StartCooldown(float duration);                                       // s without notice

 private:
  float mResetTimer = 0, mDonutTimer = 0;  // s
  float mCooldownStartTime = 0, mCooldownDuration = 0;
  bool mDoingDonuts = false;
};

}  // namespace KovraEngine::Gameplay
