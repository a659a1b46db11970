#pragma once
#include "engine/physics/Collider.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Effects {

// Adds a second, wider hull to a car, with which it rams more easily. The hull is inactive at first; null for a car without a hull.
engine::Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale);

}  // namespace KovraEngine::Effects
