#pragma once
#include <vector>
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/render/Quality.h"

namespace KovraEngine {

// While this component is enabled, shadows end closer to the camera and are sharper. Meant for cameras close to a car. The last
// enabled modifier applies.
class GlobalShadowModifier : public engine::Component {
 public:
  float m_NearPlaneOffset = .4f;  // objects that are more than this distance in m above the picture cast no shadows into it
  float m_Distance = 100;         // shadows end at this distance in m from the camera
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

 private:
  static void Apply();
  static engine::Static<std::vector<engine::Ref<GlobalShadowModifier>>> running;  // enabled modifiers; only the last applies
  static engine::Static<engine::DrawingQuality> originalQuality;                  // settings before the first modifier was enabled
};

}  // namespace KovraEngine
