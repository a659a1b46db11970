#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {

// Moves race cars into the animation of a set piece, adds copies of further objects, and returns the cars afterwards. The prefix
// "ca" stands for "cinematic asset", an object of the animation.
class CinematicAssetLinker : public engine::Component {
 public:
  // A race car that takes part in the animation.
  struct LiveObjectLink {
    engine::Ref<engine::Transform> caTransform;  // new parent
    std::string objectRef;                       // "player" or "opponent"
    engine::Ref<engine::SceneObject> target;
    engine::Ref<engine::SceneObject> originalParent;
    engine::Vector3 originalPosition{0};
    engine::Quaternion originalRotation{1, 0, 0, 0};
    void Declare(engine::Declaration& d);
  };
  // A copy of a template that is added to the animation.
  struct CALink {
    engine::Ref<engine::Transform> caTransform;  // parent of the copy
    engine::Ref<engine::Transform> caTemplate;
    engine::Vector3 localPositionOffset{0};  // m
    engine::Vector3 localRotationOffset{0};  // degrees
    float scaleMultiplier = 1;
    engine::Ref<engine::SceneObject> instantiatedObject;
    void Declare(engine::Declaration& d);
  };
  std::vector<LiveObjectLink> liveObjectList;
  std::vector<CALink> instatiatorList;

  void parseAssets();  // moves the cars, and creates the copies
  void relinquish();   // returns the cars, and destroys the copies
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine
