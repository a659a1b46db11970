#pragma once
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {
class Camera;
class RigidBody;
class SceneObject;
}  // namespace engine

// Hides objects that fly through the chase camera, such as a car that was hit or its debris, until they have passed. Otherwise the
// near plane would cut them open and show their inside. In slow motion it also hides splinters, which would linger in front of the
// camera.
class NearObjectHider {
 public:
  // Never hides the subject. Also shows the objects again that have passed, so call it in each frame.
  void HideNearObjects(const engine::Camera& camera, const engine::SceneObject& subject);
  void ShowAll();

 private:
  void ShowObjectsBeyond(float distance, engine::Vector3 eye);
  std::vector<engine::Ref<engine::RigidBody>> hiddenBodies;
};
