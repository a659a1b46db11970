#pragma once
#include <array>
#include "engine/core/Static.h"
#include "engine/physics/PhysicsQueries.h"

// Room for the hits of rays that ask for all of them. Everybody uses the same, and reads what he got before the next ray.
struct PhysicsCache {
  static inline engine::Static<std::array<engine::RaycastHit, 100>> RaycastHits;
};
