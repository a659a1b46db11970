#pragma once
#include <array>
#include "engine/core/Static.h"
#include "engine/physics/PhysicsQueries.h"

// A shared buffer for raycasts that return all hits. Read the results before the next raycast overwrites them.
struct PhysicsCache {
  static inline engine::Static<std::array<engine::RaycastHit, 100>> RaycastHits;
};
