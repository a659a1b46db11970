#include "game/race/effects/GlobalShadowModifier.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Quality.h"

namespace KovraEngine {

REGISTER(GlobalShadowModifier);

void GlobalShadowModifier::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_NearPlaneOffset);
  FIELD(m_Distance);
}
void GlobalShadowModifier::AtEnable() {
  engine::DrawingQuality& quality = engine::Quality();
  mRestoreNearPlane = std::exchange(quality.shadowNearOffset, m_NearPlaneOffset);
  mRestoreDistance = std::exchange(quality.shadowDistance, m_Distance);
}
void GlobalShadowModifier::AtDisable() {
  engine::Quality().shadowNearOffset = mRestoreNearPlane;
  engine::Quality().shadowDistance = mRestoreDistance;
}

}  // namespace KovraEngine
