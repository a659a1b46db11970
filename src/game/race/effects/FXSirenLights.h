#pragma once
#include "engine/core/Transform.h"

// A lamp that flashes. It is held a little towards the viewer, so that the body it stands on doesn't hide it.
class FlashingLamp {
 public:
  explicit FlashingLamp(engine::Ref<engine::SceneObject> lamp);
  // share: of the way to its new size that it goes in this frame
  void Show(bool isLit, float share, engine::Vector3 siren, engine::Vector3 viewer, float projectionDist);

 private:
  engine::Ref<engine::SceneObject> lamp;
  engine::Ref<engine::Transform> lightParent;  // where it belongs
  engine::Vector3 scale;                       // lit
};

// The lamps on a police car: red and blue, each on for a quarter of a second, one after the other.
class FXSirenLights : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> redLights, blueLights;
  float projectionDist = 2.5f;  // m
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AfterFrame() override;

 private:
  std::vector<FlashingLamp> red, blue;
  float _sirenTimer = 0;  // s
};

// A beacon: on for half a second, off for half a second.
class FXWarningLight : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> light;
  float projectionDist = 2.5f;  // m
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AfterFrame() override;

 private:
  std::vector<FlashingLamp> lamp;  // none until the first frame
  float _sirenTimer = 0;           // s
};
