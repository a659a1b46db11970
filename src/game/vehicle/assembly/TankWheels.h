#pragma once
#include <algorithm>
#include <vector>
#include "engine/render/Renderer.h"
#include "game/vehicle/assembly/CarWheelsController.h"

namespace KovraEngine::Vehicles {

// One of the two chains of a tank. Its texture moves, and its bones follow the wheels. The game's own tanks have no bones yet.
class TankTread : public engine::Component {
 public:
  struct BoneBind {  // a bone of the chain's model, and the wheel that it follows
    engine::Ref<engine::Transform> bone;
    int wheelIndex = 0;
    float radius = 0;  // m by which the bone lies inside the chain
    float angle = 0;   // degrees around the axle: 0 below it, 90 behind it
    void Declare(engine::Declaration& d);
  };
  engine::Ref<engine::Renderer> treadRenderer;
  std::vector<BoneBind> bones;

  void AnimateTread(float distance);  // moves the texture; distance: m since the last call
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Initialize(); }

 private:
  void Initialize();
  float offset = 0;    // texture offset as a share of its height
  float radius = .5f;  // m after which the texture repeats: half the height of the chain
};

// Wheels of a tank: all turn at the same speed, none steers.
class TankWheels : public CarWheelsController {
 public:
  engine::Ref<TankTread> leftTread;
  engine::Ref<TankTread> rightTread;
  float springMultiplier = 2.33f;   // factor of the car sheet's spring length
  float compressionMultiplier = 1;  // factor of the car sheet's compression
  float treadThickness = .13f;      // m

  float TransformRadius(float wheelRadius) const override { return std::max(MIN_WHEEL_RADIUS, treadThickness + wheelRadius); }
  float TransformSpringLength(float springLength) const override {
    return std::max(minSpringLength, springMultiplier * springLength);
  }
  float TransformWheelCompression(float compression) const override {
    return std::max(minWheelCompression, compressionMultiplier * compression);
  }
  void Initialize(Vehicle& vehicle) override;
  void RotateWheels(
      DriftHandling& handling, engine::Vector3 velocity, engine::Vector3 angularVelocity, float speed, float speedRatio) override;
  void Declare(engine::Declaration& d) override;

 private:
  void Bind(TankTread& tread) const;
  std::vector<Wheel> tankWheels;  // begins with the four main wheels
};

}  // namespace KovraEngine::Vehicles
