#pragma once
#include "engine/physics/Collider.h"

namespace KovraEngine {

class DriftCar;

// Marks the collider of a car's body, so that triggers can find the car.
class CarCollider : public engine::Component {
 public:
  engine::Ref<DriftCar> car;
  static engine::Ref<DriftCar> CarOf(const engine::Collider& collider);  // null if it doesn't belong to a car
};

}  // namespace KovraEngine
