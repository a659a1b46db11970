#pragma once
#include "engine/core/Object.h"

namespace engine {
class Camera;
class RigidBody;
class SceneObject;
}  // namespace engine

// What flies through the chase camera, a car that was hit or its debris, isn't drawn until it is past: the near plane would cut it
// open, and one would look into it. While time is slow, splinters are left out that would linger before it.
class FlyingThrough {
 public:
  void LeaveOut(const engine::Camera& camera, const engine::SceneObject& subject);  // never the subject itself
  void ShowAgain();

 private:
  std::vector<engine::Ref<engine::RigidBody>> leftOut;
};
