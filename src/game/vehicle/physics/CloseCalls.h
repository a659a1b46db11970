#pragma once
#include <functional>

namespace KovraEngine {

// Detects when the player passes traffic closely without touching it. A pass counts 0.2 s after it was detected, unless the cars
// have collided by then. Within a second, only one pass counts.
class CloseCalls {
 public:
  struct Times {  // race times in s
    float now;
    float lastDamage;
    float lastCivilianHit;  // last collision with traffic
  };
  // Call it in each frame of the race. Returns true in the frame in which a pass counts. isTrafficBeside is only called if a new
  // pass could be detected.
  bool Update(const Times& times, const std::function<bool()>& isTrafficBeside);
  // Returns false within 0.2 s of a pass, 0.25 s of damage and 1 s of a collision with traffic. Update does nothing then.
  bool IsUndisturbed(const Times& times) const;

 private:
  enum class RecentPass { None, Detected, Counted };  // the pass in the last second
  RecentPass recentPass = RecentPass::None;
  float lastPassTime = -1;  // race time in s at which a pass was detected; initially before the race
};

}  // namespace KovraEngine
