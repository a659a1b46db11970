#include "game/vehicle/physics/CarCollider.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(CarCollider);

engine::Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  // The marked collider can also lie below the one that was touched.
  const engine::Ref<CarCollider> body = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return body ? body->car : nullptr;
}

}  // namespace KovraEngine
