#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

// As long as it is on, only what is near throws shadows: sharper ones, for cameras close to a car.
class GlobalShadowModifier : public engine::Component {
 public:
  float m_NearPlaneOffset = .4f;  // m towards the sun from which things throw shadows
  float m_Distance = 100;         // m
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  float mRestoreNearPlane = 0, mRestoreDistance = 0;  // m
};

}  // namespace KovraEngine
