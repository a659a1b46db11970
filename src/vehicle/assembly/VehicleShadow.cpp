#include "vehicle/assembly/VehicleShadow.h"
#include "engine/core/Register.h"
#include "engine/render/Projector.h"
#include "vehicle/assembly/Vehicle.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Vehicles {

REGISTER(VehicleShadow);

static constexpr float least = .1f;                    // m

void VehicleShadow::AtFirstFrame() { reach = object->Get<engine::Projector>()->farClipPlane; }

void VehicleShadow::EachFrame() {
  const Ref<Vehicle> vehicle = object->Get<Vehicle>(engine::Reach::Above, true);
  if (!vehicle || !vehicle->TransformCollider) return;
  const Vector3 up = vehicle->TransformCollider->Up();
  object->Transform()->SetLocalEulerAngles({up.y > 0 ? 90.f : -90.f, 0, 0});
  object->Get<engine::Projector>()->farClipPlane = engine::Lerp(least, reach, 1 - std::max(std::abs(up.x), std::abs(up.z)));
}

}  // namespace KovraEngine::Vehicles
