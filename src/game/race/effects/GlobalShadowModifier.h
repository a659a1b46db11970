#pragma once
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/render/Quality.h"

namespace KovraEngine {

// As long as it is on, only what is near throws shadows: sharper ones, for cameras close to a car. Of several the last one counts.
class GlobalShadowModifier : public engine::Component {
 public:
  float m_NearPlaneOffset = .4f;  // m towards the sun from which things throw shadows
  float m_Distance = 100;         // m
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  static void Apply();
  static engine::Static<std::vector<engine::Ref<GlobalShadowModifier>>> running;
  static engine::Static<engine::DrawingQuality> usual;
};

}  // namespace KovraEngine
