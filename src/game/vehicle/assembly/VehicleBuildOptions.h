#pragma once
#include "game/boot/DQuality.h"
#include "game/data/device/DPurpose.h"
#include "game/data/races/DLevel.h"

namespace KovraEngine::Vehicles {

// What a car is built for.
struct VehicleBuildOptions {
  DPurpose::ePurpose Purpose = DPurpose::ePurpose::ui;
  DLevel::eEnvironment Environment = DLevel::eEnvironment::Garage;
  Row<DQuality> Quality;         // none: the player's setting
  bool OptimizeVisuals = false;  // few large meshes in place of many small ones

  static VehicleBuildOptions Default();  // for the garage, at the player's quality
};

}  // namespace KovraEngine::Vehicles
