#pragma once
#include "game/vehicle/assembly/Vehicle.h"

namespace KovraEngine::Vehicles {

// Draws a car's body in few pieces: all meshes of a material become one.
struct VehicleOptimizer {
  static void Optimize(Vehicle& vehicle);
};

}  // namespace KovraEngine::Vehicles
