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
  bool CanCount(const Times& times) const;  // false for a moment after damage, a collision or a pass
  // Call it in each frame in which CanCount is true. Returns true if a close call counts.
  bool Update(const Times& times, const std::function<bool()>& isTrafficBeside);

 private:
  float lastPassTime = -1;  // race time in s
  bool isPassOpen = false;
  bool hasCounted = false;
};

}  // namespace KovraEngine
