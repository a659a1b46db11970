#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

// Passes are neither detected nor counted until these times have passed, in s:
static constexpr float confirmationDelay = .2f;  // since a pass was detected
static constexpr float sinceDamage = .25f;
static constexpr float sinceCivilianHit = 1;

static constexpr float timeBetweenPasses = 1;  // s from the detection of a pass until the next one can be detected

bool CloseCalls::IsUndisturbed(const Times& times) const {
  return times.now - lastPassTime >= confirmationDelay && times.now - times.lastDamage >= sinceDamage &&
      times.now - times.lastCivilianHit >= sinceCivilianHit;
}

// After a pass is detected, it counts once, and no other pass is detected for a second.
bool CloseCalls::Update(const Times& times, const std::function<bool()>& isTrafficBeside) {
  if (!IsUndisturbed(times)) return false;  // also waits for the confirmation delay after a pass was detected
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
