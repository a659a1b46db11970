#pragma once
#include <algorithm>
#include <array>
#include <vector>
#include "engine/core/Transform.h"

namespace KovraEngine {
class DriftHandling;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// Rotates and moves the visible wheels of a car, and sets how large the physical wheels and springs are. DriftHandling requests
// these sizes once, at set-up, and calls RotateWheels in each physics step.
class CarWheelsController : public engine::Component {
 public:
  static constexpr float MIN_WHEEL_RADIUS = .001f;    // m
  static constexpr float minSpringLength = .15f;      // m
  static constexpr float minWheelCompression = .06f;  // m
  bool isWheelsParent = false;                        // if true, wheels are children of this object instead of the car's

  // These functions convert dimensions of the car, in m, to those of its physical wheels.
  virtual float TransformRadius(float wheelRadius) const { return wheelRadius; }
  virtual float TransformSpringLength(float springLength) const { return springLength; }
  virtual float TransformWheelCompression(float compression) const { return compression; }
  virtual void Initialize(Vehicle& vehicle) = 0;
  // velocity and speed are in m/s, angularVelocity in rad/s; speedRatio is relative to the top speed.
  virtual void RotateWheels(
      DriftHandling& handling, engine::Vector3 velocity, engine::Vector3 angularVelocity, float speed, float speedRatio) = 0;

  // Call it in each physics step for a wheel that doesn't reach the ground. The wheel sinks to half the spring's length.
  static void LowerHangingWheel(engine::Transform& wheel, float springLength, float step);
  void Declare(engine::Declaration& d) override;

 protected:
  // A wheel of a cosmetic axle. Tanks also use it for their main wheels.
  struct Wheel {
    engine::Ref<engine::Transform> transform;  // moves with the suspension
    engine::Ref<engine::Transform> spin;       // rotates
    float radius = 0;                          // m
    float suspensionRange = 0;                 // share of the main wheels' MaxWheelCompression; 0 without suspension
  };
  static engine::Ref<engine::Transform> SpinNodeOf(engine::Ref<engine::Transform> wheel);
  std::vector<Wheel> CosmeticWheelsOf(Vehicle& vehicle) const;
  static void ApplyWheelSuspension(const Wheel& wheel, const DriftHandling& handling);
  static void Spin(engine::Ref<engine::Transform> spinNode, float degrees);
};

// Four wheels with tyres, and optional cosmetic axles. The front wheels steer.
class StandardCarWheels : public CarWheelsController {
 public:
  // The physical wheels are a fifth larger than the visible wheels. DriftHandling::UpdateSpring compensates for the difference.
  static constexpr float radiusFactor = 1.2f, springFactor = 1.33f;
  float TransformRadius(float wheelRadius) const override { return std::max(MIN_WHEEL_RADIUS, radiusFactor * wheelRadius); }
  float TransformSpringLength(float springLength) const override { return std::max(minSpringLength, springFactor * springLength); }
  float TransformWheelCompression(float compression) const override { return std::max(minWheelCompression, compression); }
  void Initialize(Vehicle& vehicle) override;
  void RotateWheels(
      DriftHandling& handling, engine::Vector3 velocity, engine::Vector3 angularVelocity, float speed, float speedRatio) override;

 private:
  float frontWheelSpin = 0;                                 // total rotation in degrees
  std::array<engine::Ref<engine::Transform>, 4> tyreSpins;  // rotating parts of the wheels
  std::array<engine::Ref<engine::Transform>, 2> tyreTurns;  // front wheels, which steer
  std::vector<Wheel> cosmeticWheels;
};

}  // namespace KovraEngine::Vehicles
