#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

bool CloseCalls::CanCount(const Times& t) const {
  return t.now - lastPassTime >= .2f && t.now - t.lastDamage >= .25f && t.now - t.lastCivilianHit >= 1;
}

bool CloseCalls::Update(const Times& t, const std::function<bool()>& isTrafficBeside) {
  if (!CanCount(t)) return false;
  if (!isPassing) {
    hasCounted = false;
    if (isTrafficBeside()) {
      isPassing = true;
      lastPassTime = t.now;
    }
    return false;
  }
  const bool counts = !hasCounted && t.lastCivilianHit < lastPassTime;
  hasCounted |= counts;
  if (t.now - lastPassTime > 1) isPassing = false;
  return counts;
}

}  // namespace KovraEngine
