#include "game/vehicle/physics/CarCollider.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(CarCollider);

engine::Ref<DriftCar> CarCollider::CarOf(const engine::Collider& collider) {
  // The touched collider belongs to the body, which has the mark, or to the car's object above it. So the search includes the
  // objects below the collider.
  const engine::Ref<CarCollider> body = collider.object->Get<CarCollider>(engine::Scope::Descendants);
  return body ? body->car : nullptr;
}

}  // namespace KovraEngine
