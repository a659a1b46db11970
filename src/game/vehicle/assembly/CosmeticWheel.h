#pragma once
#include <algorithm>
#include "engine/core/Declaration.h"
#include "engine/core/Transform.h"

namespace KovraEngine::Vehicles {

// One more axle, of trucks and tanks, between the front and the rear one.
class CosmeticWheel : public engine::Object {
 public:
  struct AssetOverride {
    engine::Ref<engine::SceneObject> asset;  // a model; none: as on the other wheels
    bool hidden = false;
    engine::Ref<engine::SceneObject> Get(engine::Ref<engine::SceneObject> defaultAsset) const {
      return asset ? asset : defaultAsset;
    }
  };

  bool fixedRadius = false;      // else between those of front and rear
  float radius = .3f;            // m
  float normalizedRadius = 1;    // factor on a radius that is not fixed
  bool fixedPosition = false;    // else spaced evenly
  float normalizedPosition = 0;  // 0 at the front axle, 1 at the rear one
  bool grounded = false;         // stands on the road, and has a spring
  engine::Vector3 offset{0};     // m; x outwards
  float suspensionTravel = 1;    // share of the main wheels'
  AssetOverride rimOverride, tyreOverride;

  float GetRadius(float radiusF, float radiusB, float t) const {
    return fixedRadius ? radius : engine::Lerp(radiusF, radiusB, t) * normalizedRadius;
  }
  engine::Vector3 GetPosition(engine::Vector3 wheelF, engine::Vector3 wheelB, engine::Vector3 wheelOffset, float direction,
      float wheelRadius, float t) const {
    engine::Vector3 place = fixedPosition ? engine::Lerp(wheelF, wheelB, normalizedPosition)
                                          : engine::Lerp(wheelF - wheelOffset, wheelB + wheelOffset, t);
    if (grounded) place.y = wheelRadius;
    return place + engine::Vector3(offset.x * direction, offset.y, offset.z);
  }
  // direction: -1 left, 1 right; t: how far along the row of axles. The fourth value is the radius.
  engine::Vector4 GetPositionAndRadius(engine::Vector3 wheelF, engine::Vector3 wheelB, engine::Vector3 wheelOffset, float direction,
      float radiusF, float radiusB, float t) const {
    const float wheelRadius = GetRadius(radiusF, radiusB, t);
    return engine::Vector4(GetPosition(wheelF, wheelB, wheelOffset, direction, wheelRadius, t), wheelRadius);
  }
};

// A wheel of such an axle, as built.
struct CosmeticWheelBind {
  engine::Ref<engine::Transform> transform;
  float radius = 0;  // m
  engine::Ref<CosmeticWheel> data;
};

}  // namespace KovraEngine::Vehicles
