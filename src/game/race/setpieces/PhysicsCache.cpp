/*
 * Picks, among the ground surfaces that a downward ray hits, the one closest in height to a given
 * position.
 */
#include "game/race/setpieces/PhysicsCache.h"
#include <algorithm>
#include "core/Layers.h"

namespace KovraEngine {

engine::RaycastHit FindNearestGround(engine::Vector3 position, float rayLength) {
  constexpr float rayStart = 10;  // m above the position
  auto& hits = PhysicsCache::RaycastHits;
  // The ray starts 10 m up, so a rayLength of 30 reaches 20 m below the position.
  const int count = engine::Physics::RaycastAll(hits, position + engine::Vector3(0, rayStart, 0), -engine::Vector3Up, rayLength,
      LayerMasks::EngineGround, engine::Triggers::Ignore);
  // Only the first count entries belong to this raycast.
  const auto nearest = std::min_element(hits.begin(), hits.begin() + count,
      [&](auto& a, auto& b) { return std::abs(a.point.y - position.y) < std::abs(b.point.y - position.y); });
  return count ? *nearest : engine::RaycastHit();
}

}  // namespace KovraEngine
