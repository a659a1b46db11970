#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

// A close call counts only after these times, in s:
static constexpr float confirmationDelay = .2f;  // since the player passed the other car
static constexpr float sinceDamage = .25f;
static constexpr float sinceCollision = 1;

static constexpr float timeBetweenPasses = 1;  // s from the detection of a pass until the next one can be detected

bool CloseCalls::CanCount(const Times& times) const {
  return times.now - lastPassTime >= confirmationDelay && times.now - times.lastDamage >= sinceDamage &&
      times.now - times.lastCivilianHit >= sinceCollision;
}

// A pass is detected, counts after the confirmation delay, and stays open until the next one can be detected.
bool CloseCalls::Update(const Times& times, const std::function<bool()>& isTrafficBeside) {
  if (!CanCount(times)) return false;
  if (!isPassOpen) {
    hasCounted = false;
    if (isTrafficBeside()) {
      isPassOpen = true;
      lastPassTime = times.now;
    }
    return false;
  }
  const bool counts = !hasCounted && times.lastCivilianHit < lastPassTime;
  hasCounted |= counts;
  if (times.now - lastPassTime > timeBetweenPasses) isPassOpen = false;
  return counts;
}

}  // namespace KovraEngine
