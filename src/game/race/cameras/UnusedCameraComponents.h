#pragma once
#include "engine/core/Transform.h"

// Small components for cameras of scenes that don't exist yet.

namespace KovraEngine {

// Turns its object towards the race's camera.
class LookAtEngineCamera : public engine::Component {
 public:
  engine::Vector3 rotationOffset{0};  // additional rotation in degrees
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

// Wobbles the rotation of its object.
class CameraShake : public engine::Component {
 public:
  float m_Frequency = 1;           // about how many swings per second
  float m_Amplitude = 1;           // degrees
  engine::Vector3 m_AxisScale{1};  // share of the amplitude for each axis
  float m_Scale = 1;               // factor of the amplitude, for fading the shake in and out
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  engine::Quaternion mShakeRotation{1, 0, 0, 0};  // applied in the last frame
};

// In spite of its name, keeps its object out of sight, 500 m beside its parent.
class CarVictoryCameraShake : public engine::Component {
 public:
  void EachFrame() override { object->Transform()->SetLocalPosition({500, 0, 0}); }
};

// Has no effect. It exists because scenes may contain it.
class BackgroundFOVTranslate : public engine::Component {};

}  // namespace KovraEngine
