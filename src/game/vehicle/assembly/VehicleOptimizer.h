#pragma once
#include "game/vehicle/assembly/Vehicle.h"

namespace KovraEngine::Vehicles {

// Reduces draw calls by merging all meshes of a body that share a material, except for doors and other loose pieces.
struct VehicleOptimizer {
  static void Optimize(Vehicle& vehicle);
};

}  // namespace KovraEngine::Vehicles
