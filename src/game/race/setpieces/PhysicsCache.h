#pragma once
#include <array>
#include "engine/core/Static.h"
#include "engine/physics/PhysicsQueries.h"

// A buffer for raycasts that return all hits, so that it isn't allocated in each frame. Read the hits before the next raycast
// overwrites them.
struct PhysicsCache {
  static inline engine::Static<std::array<engine::RaycastHit, 100>> RaycastHits;
};

namespace KovraEngine {

// Returns the ground that is closest in height, since roads can cross each other. rayLength: m, from 10 m above the position
engine::RaycastHit FindNearestGround(engine::Vector3 position, float rayLength);

}  // namespace KovraEngine
