#pragma once
#include <functional>

namespace KovraEngine {

// Detects when the player passes traffic closely without touching it. A pass counts 0.2 s after it was detected, unless the cars
// have collided by then. Within a second, only one pass counts.
class CloseCalls {
 public:
  struct Times {
    // Race times in s.
    float now;
    float lastDamage;
    float lastCivilianHit;
  };
  // Returns false within 0.2 s of a pass, 0.25 s of damage and 1 s of a collision with traffic.
  bool IsUndisturbed(const Times& times) const;
  // Call it in each frame. Returns true in the frame in which a pass counts. isTrafficBeside is only called if a new pass could be
  // detected.
  bool Update(const Times& times, const std::function<bool()>& isTrafficBeside);

 private:
  enum class LastPass { Over, Detected, Counted };  // Over: more than a second ago, so another one can be detected
  LastPass lastPass = LastPass::Over;
  float lastPassTime = -1;  // race time in s; initially before the race
};

}  // namespace KovraEngine
