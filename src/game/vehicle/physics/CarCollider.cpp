#include "game/vehicle/physics/CarCollider.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(CarCollider);

engine::Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  // The collider is on the same object as its CarCollider, or on an object above, such as the car itself.
  const engine::Ref<CarCollider> marker = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return marker ? marker->car : nullptr;
}

}  // namespace KovraEngine
