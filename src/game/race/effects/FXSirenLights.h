#pragma once
#include <optional>
#include <vector>
#include "engine/core/Transform.h"

// A flashing lamp of the two classes below. It is drawn up to projectionDist nearer to the viewer, so that the body on which it is
// mounted doesn't hide it.
class FlashingLamp {
 public:
  explicit FlashingLamp(engine::Ref<engine::SceneObject> lamp);
  // easing: share of the change in size that happens in this frame. projectionDist: m towards the viewer
  void Update(bool isLit, float easing, engine::Vector3 sirenPosition, engine::Vector3 viewerPosition, float projectionDist);

 private:
  engine::Ref<engine::SceneObject> lamp;
  engine::Ref<engine::Transform> lightParent;  // stays where the lamp is mounted
  engine::Vector3 scale;                       // scale while lit
};

// The lamps of a police car: red and blue, each lit for a quarter of a second in turn.
class FXSirenLights : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> redLights;
  std::vector<engine::Ref<engine::SceneObject>> blueLights;
  float projectionDist = 2.5f;  // distance in m by which the lamps are drawn nearer to the viewer
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AfterFrame() override;

 private:
  std::vector<FlashingLamp> red;
  std::vector<FlashingLamp> blue;
  float _sirenTimer = 0;  // s
};

// A warning light: half a second on, half a second off.
class FXWarningLight : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> light;
  float projectionDist = 2.5f;  // distance in m by which the lamp is drawn nearer to the viewer
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
  void AfterFrame() override;

 private:
  std::optional<FlashingLamp> lamp;  // created in the first frame
  float _sirenTimer = 0;             // s
};
