#include "game/race/cinematics/StandInReplacement.h"
#include "engine/core/Scene.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine {

void StandInReplacement::Begin(const Ref<SceneObject>& newStandIn, const Ref<SceneObject>& newVehicle, SceneObject& newParent) {
  End();  // ends the previous replacement, if there is one
  standIn = newStandIn;
  standInName = standIn->name;
  vehicle = newVehicle;
  vehicleName = vehicle->name;

  standIn->SetActive(false);
  standIn->name = "_CAR_";  // two objects of the same name would confuse the animation
  vehicle->name = standInName;

  const engine::Transform& place = *standIn->Transform();
  engine::Transform& transform = *vehicle->Transform();
  vehicle->SetParent(&newParent, engine::KeptPose::Local);
  transform.SetLocalPosition(place.LocalPosition());
  transform.SetLocalRotation(place.LocalRotation());
  transform.SetLocalScale(place.LocalScale());
}

void StandInReplacement::End() {
  if (standIn) {
    standIn->name = standInName;
    standIn->SetActive(true);
  }
  if (vehicle) vehicle->name = vehicleName;
  standIn = nullptr;
  vehicle = nullptr;
}

}  // namespace KovraEngine
