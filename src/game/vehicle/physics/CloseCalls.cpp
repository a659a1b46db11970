#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

// A close call counts only after these times, in s.
static constexpr float confirmationDelay = .2f;  // time since the player passed the other car
static constexpr float sinceDamage = .25f;
static constexpr float sinceCollision = 1;
static constexpr float betweenPasses = 1;

bool CloseCalls::CanCount(const Times& times) const {
  return times.now - lastPassTime >= confirmationDelay && times.now - times.lastDamage >= sinceDamage &&
      times.now - times.lastCivilianHit >= sinceCollision;
}

bool CloseCalls::Update(const Times& times, const std::function<bool()>& isTrafficBeside) {
  if (!CanCount(times)) return false;
  if (!isPassing) {
    hasCounted = false;
    if (isTrafficBeside()) {
      isPassing = true;
      lastPassTime = times.now;
    }
    return false;
  }
  const bool counts = !hasCounted && times.lastCivilianHit < lastPassTime;
  hasCounted |= counts;
  if (times.now - lastPassTime > betweenPasses) isPassing = false;
  return counts;
}

}  // namespace KovraEngine
