#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Vehicles {

// An additional axle of trucks and tanks, between the front and the rear one. CosmeticWheelBind is one of its two wheels.
class CosmeticWheel : public engine::Object {
 public:
  struct AssetOverride {
    engine::Ref<engine::SceneObject> asset;  // model; null to use the same as the main wheels
    bool hidden = false;                     // true: the model is built but not visible
    engine::Ref<engine::SceneObject> Get(engine::Ref<engine::SceneObject> defaultAsset) const {
      return asset ? asset : defaultAsset;
    }
  };

  bool fixedRadius = false;      // true: `radius` counts; false: interpolated between front and rear wheels, times normalizedRadius
  float radius = .3f;            // m
  float normalizedRadius = 1;    // factor, if the radius isn't fixed
  bool fixedPosition = false;    // true: normalizedPosition counts; false: the axles are evenly spaced
  float normalizedPosition = 0;  // 0 at the front axle, 1 at the rear one
  bool grounded = false;         // stands on the road and has suspension
  engine::Vector3 offset{0};     // m; x points outwards
  float suspensionTravel = 1;    // vertical movement, relative to the main wheels
  AssetOverride rimOverride;
  AssetOverride tyreOverride;

  // The main wheels on one side of the car. The axle's wheel on that side is between them.
  struct MainWheels {
    engine::Vector3 front;
    engine::Vector3 rear;
    float frontRadius;
    float rearRadius;
  };
  // Axles without a fixed position are evenly spaced. These arguments describe the wheel's place among them:
  //   t            0 for the first of these axles, 1 for the last
  //   wheelOffset  from one of these axles to the one in front of it, in m
  //   direction    -1 for the left wheel, 1 for the right one
  //   wheelRadius  result of GetRadius
  float GetRadius(const MainWheels& main, float t) const;
  engine::Vector3 GetPosition(
      const MainWheels& main, engine::Vector3 wheelOffset, float direction, float wheelRadius, float t) const;
  // Returns the wheel's position (x, y, z) and its radius.
  engine::Vector4 GetPositionAndRadius(const MainWheels& main, engine::Vector3 wheelOffset, float direction, float t) const;
};

// One of the two wheels of a cosmetic axle, in a built car.
struct CosmeticWheelBind {
  engine::Ref<engine::Transform> transform;
  float radius = 0;  // m
  engine::Ref<CosmeticWheel> data;
};

}  // namespace KovraEngine::Vehicles
