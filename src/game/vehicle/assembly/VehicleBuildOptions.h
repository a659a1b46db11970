#pragma once
#include "game/boot/DQuality.h"
#include "game/data/device/DPurpose.h"
#include "game/data/races/DLevel.h"

namespace KovraEngine::Vehicles {

// Purpose and quality of a car that is to be built.
struct VehicleBuildOptions {
  DPurpose::ePurpose Purpose = DPurpose::ePurpose::ui;
  DLevel::eEnvironment Environment = DLevel::eEnvironment::Garage;
  Row<DQuality> Quality;         // null for the player's setting
  bool OptimizeVisuals = false;  // merges small meshes into few large ones

  static VehicleBuildOptions Default();  // garage, player's quality setting
};

}  // namespace KovraEngine::Vehicles
