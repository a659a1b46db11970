#pragma once
#include <string>
#include "engine/core/Transform.h"

namespace KovraEngine {

// A car in an animated scene that a real vehicle can replace. Meanwhile the vehicle has the stand-in's place and its name, by which
// the animation finds the object that it moves.
class CarStandIn {
 public:
  // newParent: the vehicle's parent from now on
  void Replace(engine::Ref<engine::Transform> standIn, engine::Ref<engine::SceneObject> vehicle, engine::SceneObject& newParent);
  void Restore();  // shows the stand-in again, and gives both their old names back; the caller moves the vehicle

 private:
  engine::Ref<engine::SceneObject> standInObject;  // null if it isn't replaced
  engine::Ref<engine::SceneObject> vehicle;
  std::string standInName;
  std::string vehicleName;
};

}  // namespace KovraEngine
