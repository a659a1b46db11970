#pragma once
#include "engine/physics/Collider.h"

namespace KovraEngine {

class DriftCar;

// Marks the collider of a car's body, so that triggers can find the car that has entered them.
class CarCollider : public engine::Component {
 public:
  engine::Ref<DriftCar> car;                                             // set by the car itself
  static engine::Ref<DriftCar> CarOf(const engine::Collider& collider);  // null if the collider doesn't belong to a car
};

}  // namespace KovraEngine
