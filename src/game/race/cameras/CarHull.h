#pragma once
#include <optional>
#include "engine/core/Transform.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

// Returns the space that the car's body takes up in the world, or nothing if the car isn't visible. car: may be null
inline std::optional<engine::Bounds> VisibleHullOf(const engine::Ref<KovraEngine::DriftCar>& car) {
  const bool isVisible = car && car->object->IsActive() && car->vehicle && car->vehicle->MeshCollider;
  if (!isVisible) return {};
  return car->vehicle->MeshCollider->WorldBounds();
}
