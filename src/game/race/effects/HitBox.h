#pragma once
#include "engine/physics/Collider.h"

namespace KovraEngine {
class DriftCar;
}

namespace KovraEngine::Effects {

// Adds a second, wider collision hull to a car, so that it rams others more easily. The new hull is inactive at first. Returns null
// if the car has no hull. scale: size relative to the car's own hull
engine::Ref<engine::MeshCollider> AddHitBox(DriftCar& car, const char* name, engine::Vector3 scale);

}  // namespace KovraEngine::Effects
