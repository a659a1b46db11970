/*
 * Overrides two global shadow settings from a shared list of enabled modifiers: each enable or
 * disable rewrites both, from the newest entry or, once the list is empty, from the saved
 * settings.
 */
#include "game/race/effects/GlobalShadowModifier.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace KovraEngine {

REGISTER(GlobalShadowModifier);

engine::Static<std::vector<engine::Ref<GlobalShadowModifier>>> GlobalShadowModifier::running;
engine::Static<engine::DrawingQuality> GlobalShadowModifier::originalQuality;

void GlobalShadowModifier::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_NearPlaneOffset);
  FIELD(m_Distance);
}
void GlobalShadowModifier::AtEnable() {
  // Must run before Apply, or the copy would hold a modifier's values.
  if (running.empty()) originalQuality = engine::Quality();
  running.push_back(this);
  Apply();
}
void GlobalShadowModifier::AtDisable() {
  // Modifiers may be disabled in any order: with A, then B enabled, removing A keeps B's values.
  std::erase(running, engine::Ref<GlobalShadowModifier>(this));
  Apply();
}
void GlobalShadowModifier::Apply() {
  engine::DrawingQuality& quality = engine::Quality();
  quality.shadowNearOffset = running.empty() ? originalQuality.shadowNearOffset : running.back()->m_NearPlaneOffset;
  quality.shadowDistance = running.empty() ? originalQuality.shadowDistance : running.back()->m_Distance;
}

}  // namespace KovraEngine
