#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {

// Adds props to the animation of a set piece: copies of templates. The prefix "ca" stands for "cinematic asset", an object of the
// animation.
class CinematicAssetLinker : public engine::Component {
 public:
  // A template, and the animated object that carries its copy.
  struct CALink {
    engine::Ref<engine::Transform> caTransform;  // the animated object
    engine::Ref<engine::Transform> caTemplate;
    engine::Vector3 localPositionOffset{0};  // m
    engine::Vector3 localRotationOffset{0};  // degrees
    float scaleMultiplier = 1;
    void Declare(engine::Declaration& d);

    engine::Ref<engine::SceneObject> instantiatedObject;  // the copy; null before parseAssets and after relinquish
  };
  std::vector<CALink> instatiatorList;
  void parseAssets();  // creates the copies; called when the set piece is triggered
  void relinquish();   // destroys the copies; called when the set piece is reset
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet: moves race cars into the animation, too
  struct LiveObjectLink {
    engine::Ref<engine::Transform> caTransform;  // new parent
    std::string objectRef;                       // "player" or "opponent"
    void Declare(engine::Declaration& d);

    // Only set while the animation runs:
    engine::Ref<engine::SceneObject> target;
    engine::Ref<engine::SceneObject> originalParent;
    engine::Vector3 originalPosition{0};
    engine::Quaternion originalRotation{1, 0, 0, 0};
  };
  std::vector<LiveObjectLink> liveObjectList;

 private:
  void MoveLiveObjects();
  void ReturnLiveObjects();
};

}  // namespace KovraEngine
