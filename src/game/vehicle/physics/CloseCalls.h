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
  bool CanCount(const Times& times) const;
  // Has to be called once per frame. Returns true if a close call counts.
  bool Update(const Times& times, const std::function<bool()>& isTrafficBeside);

 private:
  float lastPassTime = -1;  // race time in s
  bool isPassing = false;
  bool hasCounted = false;
};

}  // namespace KovraEngine
