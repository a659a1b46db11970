/*
 * Takes a pass through three states: None until traffic is beside the car, Detected until the pass
 * is settled, and Counted so that it isn't reported twice.
 */
#include "game/vehicle/physics/CloseCalls.h"

namespace KovraEngine {

bool CloseCalls::IsUndisturbed(const Times& times) const {
  constexpr float sincePass = .2f, sinceDamage = .25f, sinceCivilianHit = 1;  // s
  return times.now - lastPassTime >= sincePass && times.now - times.lastDamage >= sinceDamage &&
      times.now - times.lastCivilianHit >= sinceCivilianHit;
}

bool CloseCalls::Update(const Times& times, const std::function<bool()>& isTrafficBeside) {
  if (!IsUndisturbed(times)) return false;
  if (recentPass == RecentPass::None) {
    if (isTrafficBeside()) {
      recentPass = RecentPass::Detected;
      lastPassTime = times.now;
    }
    return false;
  }

  // Example: a pass at 10 s and a hit at 10.1 s. Update returns early until 11.1 s, then rejects
  // the pass and goes back to None.
  const bool hasCollidedSince = times.lastCivilianHit >= lastPassTime;
  const bool counts = recentPass == RecentPass::Detected && !hasCollidedSince;
  if (counts) recentPass = RecentPass::Counted;

  constexpr float timeBetweenPasses = 1;  // s
  if (times.now - lastPassTime > timeBetweenPasses) recentPass = RecentPass::None;
  return counts;
}

}  // namespace KovraEngine
