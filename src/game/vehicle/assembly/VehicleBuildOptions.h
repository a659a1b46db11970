#pragma once
#include "game/boot/DQuality.h"
#include "game/data/device/DPurpose.h"
#include "game/data/races/DLevel.h"

namespace KovraEngine::Vehicles {

// What a car is built for, and in which quality.
struct VehicleBuildOptions {
  DPurpose::ePurpose Purpose = DPurpose::ePurpose::ui;
  DLevel::eEnvironment Environment = DLevel::eEnvironment::Garage;  // place where the car is shown
  Row<DQuality> Quality;                                            // null: the player's setting when the car is built
  bool OptimizeVisuals = false;                                     // merges small meshes into few large ones

  static VehicleBuildOptions Default();  // for the garage, with the player's present quality setting
};

}  // namespace KovraEngine::Vehicles
