#pragma once
#include <string>
#include "engine/core/Transform.h"

namespace KovraEngine {

// Lets a vehicle replace a stand-in, an object that an animation moves. Meanwhile the vehicle has the stand-in's place and its
// name, by which the animation finds the object that it moves.
class StandInReplacement {
 public:
  // Hides the stand-in. The vehicle becomes a child of newParent.
  void Begin(const engine::Ref<engine::SceneObject>& standIn, const engine::Ref<engine::SceneObject>& vehicle,
      engine::SceneObject& newParent);
  // Shows the stand-in again, and gives both objects their own names back. The caller moves the vehicle.
  void End();

 private:
  engine::Ref<engine::SceneObject> standIn;  // null while nothing is replaced
  engine::Ref<engine::SceneObject> vehicle;
  std::string standInName;
  std::string vehicleName;
};

}  // namespace KovraEngine
