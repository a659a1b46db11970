#pragma once
#include "engine/core/Transform.h"

// Small components for the cameras of scenes.
namespace KovraEngine {

// A wobble of its object's rotation.
class CameraShake : public engine::Component {
 public:
  float m_Frequency = 1, m_Amplitude = 1;  // a second; degrees
  engine::Vector3 m_AxisScale{1};
  float m_Scale = 1;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  engine::Quaternion mShakeRotation{1, 0, 0, 0};  // of the last frame
};

// Turns its object towards another.
class CameraLook : public engine::Component {
 public:
  engine::Ref<engine::Transform> lookTarget;
  engine::Ref<engine::Transform> aside;  // its place: where the target stands in a wide picture; 1 is its right or upper edge
  void SetMirrored(bool to) { side = to ? -1.f : 1.f; }  // aside to the left instead of the right
  float lookEase = 1;                                    // share of the way in a frame
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

 private:
  engine::Quaternion Past();   // the turn that leaves the target aside
  float side = 1, turned = 1;  // the second one follows smoothly
};

// Films are made for a wide picture. In a narrow one their lenses open, in degrees, until about half as much is seen from side to side.
float FieldOfViewInNarrow(float fieldOfView, float aspect, float wide = 1.07f);
// For a rolling start, which comes nearer: an upright screen would cut off the car's ends.
float FieldOfViewAtStart(float fieldOfView);

// Opens its camera's lens when the picture is narrow, so that a whole car still fits in.
class LeastWidth : public engine::Component {
 public:
  float angle = 32;  // degrees that are always seen from side to side
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  float fieldOfView = 0;  // of a wide picture
};

class CarVictoryCameraShake : public engine::Component {
 public:
  void EachFrame() override { object->Transform()->SetLocalPosition({500, 0, 0}); }
};

class BackgroundFOVTranslate : public engine::Component {};  // has no effect; scenes name it

}  // namespace KovraEngine
