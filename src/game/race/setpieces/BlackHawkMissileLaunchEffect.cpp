/*
 * Shows a flare at full size, then shrinks it linearly and hides it; the flare object's active
 * state alone marks a running flash.
 */
#include "game/race/setpieces/BlackHawkMissileLaunchEffect.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace KovraEngine {

REGISTER(BlackHawkMissileLaunchEffect);

void BlackHawkMissileLaunchEffect::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Flare);
  FIELD(m_FlareDuration);
}

void BlackHawkMissileLaunchEffect::AtCreation() {
  // Kept because EachFrame overwrites the flare's own scale.
  mDefaultFlareScale = m_Flare->LocalScale();
  Clear();
}

void BlackHawkMissileLaunchEffect::Play() {
  m_Flare->object->SetActive(true);
  m_Flare->SetLocalScale(mDefaultFlareScale);
  mPlayStartTime = Timers::GameTime();
}

void BlackHawkMissileLaunchEffect::EachFrame() {
  if (!m_Flare->object->IsActive()) return;
  const float progress = engine::Clamp01((Timers::GameTime() - mPlayStartTime) / m_FlareDuration);
  // Scales the stored size, not the current one, so frames don't compound: .125 s into a .5 s
  // flash leaves 75 %.
  m_Flare->SetLocalScale(mDefaultFlareScale * (1 - progress));
  if (progress >= 1) Clear();
}

}  // namespace KovraEngine
