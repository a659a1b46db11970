#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Core.h"
#include "engine/render/Renderer.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleBuilder.h"

// For tests of cars that a VehicleBuilder has made.

inline const KovraEngine::Vehicles::VehicleBuildOptions forRaces{
    .Purpose = DPurpose::ePurpose::player,
    .Environment = DLevel::eEnvironment::LosAngeles,
    .OptimizeVisuals = true,
};

// Returns the names of the vehicle's drawn pieces. marker: a part of these names, such as "[paintHood]".
inline std::vector<std::string> PieceNames(engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle, std::string_view marker = "") {
  std::vector<std::string> names;
  for (const auto& renderer : vehicle->object->All<engine::MeshRenderer>(engine::Scope::Descendants))
    if (renderer->object->name.find(marker) != std::string::npos) names.push_back(renderer->object->name);
  return names;
}
