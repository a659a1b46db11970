#include "game/vehicle/physics/CarCollider.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(CarCollider);

engine::Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  // The marked collider of the car's body can also be on an object below the one that was touched.
  const engine::Ref<CarCollider> body = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return body ? body->car : nullptr;
}

}  // namespace KovraEngine
