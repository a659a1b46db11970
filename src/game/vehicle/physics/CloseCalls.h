#pragma once
#include <functional>

namespace KovraEngine {

// Notices when the player passes traffic closely without a scratch. A pass counts a moment after it was seen, unless the two
// have touched by then; one second belongs to one pass.
class CloseCalls {
 public:
  struct Times {
    float now, damage, civilianHit;  // s of the race: now, and when those happened last
  };
  bool CanCount(const Times& times) const;
  bool Watch(const Times& times, const std::function<bool()>& isTrafficBeside);  // once a frame; true: one counts

 private:
  float lastPass = -1;  // s of the race
  bool isPassing = false, hasCounted = false;
};

}  // namespace KovraEngine
