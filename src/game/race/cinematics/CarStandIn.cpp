#include "game/race/cinematics/CarStandIn.h"
#include "engine/core/Scene.h"

using engine::Ref;

namespace KovraEngine {

void CarStandIn::Replace(Ref<engine::Transform> standIn, Ref<engine::SceneObject> newVehicle, engine::SceneObject& newParent) {
  Restore();  // ends an earlier replacement by another vehicle
  standInObject = standIn->object;
  standInName = standInObject->name;
  vehicle = newVehicle;
  vehicleName = vehicle->name;

  standInObject->SetActive(false);
  standInObject->name = "_CAR_";  // two objects of the same name would confuse the animation
  vehicle->name = standInName;
  vehicle->SetParent(&newParent, engine::KeptPose::Local);
  engine::Transform& transform = *vehicle->Transform();
  transform.SetLocalPosition(standIn->LocalPosition());
  transform.SetLocalRotation(standIn->LocalRotation());
  transform.SetLocalScale(standIn->LocalScale());
}

void CarStandIn::Restore() {
  if (standInObject) {
    standInObject->name = standInName;
    standInObject->SetActive(true);
  }
  if (vehicle) vehicle->name = vehicleName;
  standInObject = nullptr;
  vehicle = nullptr;
}

}  // namespace KovraEngine
