#pragma once
#include <vector>
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/render/Quality.h"

namespace KovraEngine {

// While this component is enabled, only near objects cast shadows, and the shadows are sharper. Meant for cameras close to a car.
// The last enabled modifier applies.
class GlobalShadowModifier : public engine::Component {
 public:
  float m_NearPlaneOffset = .4f;  // distance in m towards the sun within which objects cast shadows
  float m_Distance = 100;         // distance in m from the camera within which there are shadows
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  static void Apply();
  static engine::Static<std::vector<engine::Ref<GlobalShadowModifier>>> running;
  static engine::Static<engine::DrawingQuality> originalQuality;
};

}  // namespace KovraEngine
