#pragma once
#include <algorithm>
#include <array>
#include "engine/core/Transform.h"

namespace KovraEngine {
class DriftHandling;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// Turns and moves a car's drawn wheels, and says how the car sheet's lengths are meant for them. The handling asks it once
// for the lengths, and drives it in every step.
class CarWheelsController : public engine::Component {
 public:
  static constexpr float MIN_WHEEL_RADIUS = .001f;  // m
  bool isWheelsParent = false;                      // they stand below it, not below the car

  virtual float TransformRadius(float wheelRadius) const { return wheelRadius; }
  virtual float TransformSpringLength(float springLength) const { return springLength; }
  virtual float TransformWheelCompression(float compression) const { return compression; }
  virtual void Initialize(Vehicle& vehicle) = 0;
  // velocity m/s, angularVelocity rad/s, speed m/s, speedRatio of the top speed
  virtual void RotateWheels(
      DriftHandling& handling, engine::Vector3 velocity, engine::Vector3 angularVelocity, float speed, float speedRatio) = 0;

  void Declare(engine::Declaration& d) override;

 protected:
  struct Wheel {
    engine::Ref<engine::Transform> transform, spin;  // moves with the spring; turns
    float radius = 0, suspensionRange = 0;           // m; share of the main wheels', 0: it never moves
  };
  static engine::Ref<engine::Transform> SpinOf(engine::Ref<engine::Transform> wheel);
  std::vector<Wheel> CosmeticWheelsOf(Vehicle& vehicle) const;
  static void ApplyWheelSuspension(const Wheel& wheel, const DriftHandling& handling);
  static void Spin(engine::Ref<engine::Transform> wheel, float degrees);
};

// Four wheels on tyres, of which the front ones steer; and what further axles there are.
class StandardCarWheels : public CarWheelsController {
 public:
  float TransformRadius(float wheelRadius) const override { return std::max(MIN_WHEEL_RADIUS, 1.2f * wheelRadius); }
  float TransformSpringLength(float springLength) const override { return std::max(.15f, 1.33f * springLength); }
  float TransformWheelCompression(float compression) const override { return std::max(.06f, compression); }
  void Initialize(Vehicle& vehicle) override;
  void RotateWheels(
      DriftHandling& handling, engine::Vector3 velocity, engine::Vector3 angularVelocity, float speed, float speedRatio) override;

 private:
  float frontWheelSpin = 0;  // degrees, all so far
  std::array<engine::Ref<engine::Transform>, 4> tyreSpins;
  std::array<engine::Ref<engine::Transform>, 2> tyreTurns;
  std::vector<Wheel> cosmeticWheels;
};

}  // namespace KovraEngine::Vehicles
