#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

bool CloseCalls::CanCount(const Times& t) const {
  return t.now - lastPass >= .2f && t.now - t.damage >= .25f && t.now - t.civilianHit >= 1;
}

bool CloseCalls::Watch(const Times& t, const std::function<bool()>& isTrafficBeside) {
  if (!CanCount(t)) return false;
  if (!isPassing) {
    hasCounted = false;
    if (isTrafficBeside()) {
      isPassing = true;
      lastPass = t.now;
    }
    return false;
  }
  const bool counts = !hasCounted && t.civilianHit < lastPass;
  hasCounted |= counts;
  if (t.now - lastPass > 1) isPassing = false;
  return counts;
}

}  // namespace KovraEngine
