#pragma once
#include <algorithm>
#include "engine/core/Declaration.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Vehicles {

// An additional axle of trucks and tanks, between the front and the rear one.
class CosmeticWheel : public engine::Object {
 public:
  struct AssetOverride {
    engine::Ref<engine::SceneObject> asset;  // model; null to use the same as the main wheels
    bool hidden = false;
    engine::Ref<engine::SceneObject> Get(engine::Ref<engine::SceneObject> defaultAsset) const {
      return asset ? asset : defaultAsset;
    }
  };

  bool fixedRadius = false;      // true: the next value counts; false: the radius lies between those of front and rear wheels
  float radius = .3f;            // m
  float normalizedRadius = 1;    // factor of an interpolated radius
  bool fixedPosition = false;    // true: normalizedPosition counts; false: the axles are evenly spaced
  float normalizedPosition = 0;  // 0 at the front axle, 1 at the rear one
  bool grounded = false;         // stands on the road and has suspension
  engine::Vector3 offset{0};     // m; x points outwards
  float suspensionTravel = 1;    // relative to the main wheels
  AssetOverride rimOverride;
  AssetOverride tyreOverride;

  float GetRadius(float radiusF, float radiusB, float t) const {
    return fixedRadius ? radius : engine::Lerp(radiusF, radiusB, t) * normalizedRadius;
  }
  engine::Vector3 GetPosition(engine::Vector3 wheelF, engine::Vector3 wheelB, engine::Vector3 wheelOffset, float direction,
      float wheelRadius, float t) const {
    engine::Vector3 position = fixedPosition ? engine::Lerp(wheelF, wheelB, normalizedPosition)
                                             : engine::Lerp(wheelF - wheelOffset, wheelB + wheelOffset, t);
    if (grounded) position.y = wheelRadius;
    return position + engine::Vector3(offset.x * direction, offset.y, offset.z);
  }
  // direction: -1 for left, 1 for right; t: position in the row of axles, 0 to 1. The fourth component of the result is the radius.
  engine::Vector4 GetPositionAndRadius(engine::Vector3 wheelF, engine::Vector3 wheelB, engine::Vector3 wheelOffset, float direction,
      float radiusF, float radiusB, float t) const {
    const float wheelRadius = GetRadius(radiusF, radiusB, t);
    return engine::Vector4(GetPosition(wheelF, wheelB, wheelOffset, direction, wheelRadius, t), wheelRadius);
  }
};

// A built cosmetic wheel.
struct CosmeticWheelBind {
  engine::Ref<engine::Transform> transform;
  float radius = 0;  // m
  engine::Ref<CosmeticWheel> data;
};

}  // namespace KovraEngine::Vehicles
