#pragma once
#include "engine/core/Transform.h"

// Small components for cameras in scenes.
namespace KovraEngine {

// Wobbles the rotation of its object.
class CameraShake : public engine::Component {
 public:
  float m_Frequency = 1;           // per second
  float m_Amplitude = 1;           // degrees
  engine::Vector3 m_AxisScale{1};  // share of the amplitude for each axis
  float m_Scale = 1;               // further factor of the amplitude
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  engine::Quaternion mShakeRotation{1, 0, 0, 0};  // applied in the last frame
};

// Turns its object towards a target.
class CameraLook : public engine::Component {
 public:
  engine::Ref<engine::Transform> lookTarget;
  engine::Ref<engine::Transform> aside;  // its position is the target's place in a wide picture: 1 is the right or upper edge
  void SetMirrored(bool to) { side = to ? -1.f : 1.f; }  // shows the target on the left instead of the right
  float lookEase = 1;                                    // share of the remaining angle per frame
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  void EaseSide();
  engine::Quaternion OffCentreRotation() const;  // rotation that moves the target off-centre
  float side = 1;
  float easedSide = 1;  // follows "side" smoothly
};

// Cinematics are made for a wide picture. For a narrow one, returns a larger field of view in degrees, so that about half the width
// stays visible.
float NarrowScreenFieldOfView(float fieldOfView, float aspect, float referenceAspect = 1.07f);
// For rolling starts, whose cameras are closer: an upright picture would cut off the car's ends.
float RollingStartFieldOfView(float fieldOfView);

// Widens its camera's field of view in narrow pictures, so that a whole car fits in.
class LeastWidth : public engine::Component {
 public:
  float angle = 32;  // minimum horizontal field of view in degrees
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float fieldOfView = 0;  // for a wide picture
};

// ---- not used by any scene yet

// Keeps its object 500 m beside its parent.
class CarVictoryCameraShake : public engine::Component {
 public:
  void EachFrame() override { object->Transform()->SetLocalPosition({500, 0, 0}); }
};

class BackgroundFOVTranslate : public engine::Component {};  // has no effect

}  // namespace KovraEngine
