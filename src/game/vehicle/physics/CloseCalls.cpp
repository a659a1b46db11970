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

bool CloseCalls::Update(const Times& times, const std::function<bool()>& isTrafficBeside) {
  if (!IsUndisturbed(times)) return false;
  if (lastPass == LastPass::Over) {
    if (isTrafficBeside()) {
      lastPass = LastPass::Detected;
      lastPassTime = times.now;
    }
    return false;
  }

  // The confirmation delay is over, since IsUndisturbed includes it.
  const bool counts = lastPass == LastPass::Detected && times.lastCivilianHit < lastPassTime;
  if (counts) lastPass = LastPass::Counted;
  if (times.now - lastPassTime > timeBetweenPasses) lastPass = LastPass::Over;
  return counts;
}

}  // namespace KovraEngine
