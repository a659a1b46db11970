#pragma once
#include <string>
#include "engine/core/Transform.h"

namespace KovraEngine {

// A car in an animated scene that a real vehicle replaces. The vehicle takes over its name, by which the animation finds it, and
// its position.
class CarStandIn {
 public:
  void Replace(engine::Ref<engine::Transform> standIn, engine::Ref<engine::SceneObject> vehicle, engine::SceneObject& newParent);
  void Restore();  // shows the stand-in again, and returns the names; the caller moves the vehicle

 private:
  engine::Ref<engine::SceneObject> standInObject;  // null if it isn't replaced
  engine::Ref<engine::SceneObject> vehicle;
  std::string standInName;
  std::string vehicleName;
};

}  // namespace KovraEngine
