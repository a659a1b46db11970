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
  // Call in each frame: hides the objects that are too near now, and shows those again that have passed. subject: the car that the
  // camera follows, which always stays visible.
  void HideNearObjects(const engine::Camera& camera, const engine::SceneObject& subject);
  void ShowAll();

 private:
  void Hide(const engine::Ref<engine::RigidBody>& body);
  void ShowObjectsBeyond(float distance, engine::Vector3 eye);  // distance: m from the eye
  std::vector<engine::Ref<engine::RigidBody>> hiddenBodies;
};
