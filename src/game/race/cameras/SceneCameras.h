#pragma once
#include "engine/core/Transform.h"

// Fields of view for narrow screens, and small components for cameras in scenes.
namespace KovraEngine {

// Cinematics are made for pictures with the reference aspect ratio or a larger one. For a narrower picture, returns a larger field
// of view in degrees, which shows the same width.
float NarrowScreenFieldOfView(float fieldOfView, float aspect, float referenceAspect = 1.07f);
// For rolling starts, whose cameras are closer: an upright picture would cut off the car's ends.
float RollingStartFieldOfView(float fieldOfView);

// Turns its object towards a target.
class CameraLook : public engine::Component {
 public:
  engine::Ref<engine::Transform> lookTarget;
  // x and y of its local position are the target's place in a wide picture: 0 is the centre, 1 the right or upper edge. It is a
  // transform, so that animations can move it.
  engine::Ref<engine::Transform> aside;
  void SetMirrored(bool to) { side = to ? -1.f : 1.f; }  // shows the target on the left instead of the right
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by the game yet
  float lookEase = 1;  // share of the remaining angle in a frame of 1/60 s

 private:
  void EaseSide();
  void TurnGradually(engine::Quaternion target);
  engine::Quaternion OffCenterRotation() const;  // rotation that moves the target off-centre
  float side = 1;
  float easedSide = 1;  // follows "side" smoothly
};

// Widens its camera's field of view in narrow pictures, so that a whole car fits in.
class LeastWidth : public engine::Component {
 public:
  float angle = 32;  // minimum horizontal field of view in degrees
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float wideFieldOfView = 0;  // degrees; the camera's field of view as set in the scene
};

}  // namespace KovraEngine
