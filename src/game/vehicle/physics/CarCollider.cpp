#include "game/vehicle/physics/CarCollider.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(CarCollider);

engine::Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  // The collider that was touched can also belong to the whole car, whose body with the mark is below it.
  const engine::Ref<CarCollider> body = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return body ? body->car : nullptr;
}

}  // namespace KovraEngine
