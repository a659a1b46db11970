/*
 * Spawns one randomly chosen explosion per trigger, places it among the track's dynamic objects,
 * scales it and plays its sound. SpawnExplosion decides which manager creates it. The first
 * trigger records the templates' scales, and later ones reuse them. Explosions stay listed until
 * Reset stops them all.
 */
#include "game/race/track/TriggerExplosion.h"
#include "core/RandomNorv.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/track/TrackManager.h"

using engine::Ref, engine::Vector3;

REGISTER(TriggerExplosion);

void TriggerExplosion::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  OPTIONAL(m_OriginProxy);
  FIELD(m_ExplosionScale);
  FIELD(explosionOverride);
  FIELD(m_ExplosionTemplates);
}

void TriggerExplosion::Trigger() {
  if (m_ExplosionTemplates.empty()) return;
  if (mScales.empty()) RememberScales();
  // The index is used for the templates and for mScales, so the template list must keep its order
  // and length after the first trigger.
  const size_t chosen = size_t(RandomNorv::Range(0, int(m_ExplosionTemplates.size())));
  const engine::Transform& origin = *(m_OriginProxy ? m_OriginProxy : object->Transform());
  const Ref<Explosion> explosion = SpawnExplosion(m_ExplosionTemplates[chosen], origin.Position(), origin.Up());
  if (!explosion) return;

  const Ref<engine::SceneObject> parent = KovraEngine::TrackManager::DynamicObjects();
  if (parent) explosion->object->SetParent(parent);
  // Set after the parent, since the scale is relative to it. A recorded scale of 2 with a factor
  // of 1.5 gives 3 on every trigger.
  explosion->object->Transform()->SetLocalScale(mScales[chosen] * m_ExplosionScale);
  mActiveExplosions.push_back(explosion);
  Data_Audio::sounds().HelicopterMissileExplode()->Play(explosion->object);
}

// If a template is an object of the level, the explosion scales the template itself. With its current scale instead of the original
// one, it would grow with each explosion.
void TriggerExplosion::RememberScales() {
  // Empty entries get a scale too, which keeps the indices of both lists aligned.
  for (const Ref<Explosion>& prefab : m_ExplosionTemplates)
    mScales.push_back(prefab ? prefab->object->Transform()->LocalScale() : engine::Vector3One);
}

Ref<Explosion> TriggerExplosion::SpawnExplosion(Ref<Explosion> prefab, Vector3 position, Vector3 up) const {
  if (!prefab) return nullptr;
  // If the override is enabled but its manager doesn't exist, the explosion is still shown, just
  // without the override's data.
  if (explosionOverride && PyrotechnicsManager::IsInstantiated())
    return PyrotechnicsManager::Instance()->CreateExplosion(prefab, position, explosionOverride.data, up);
  return EffectsManager::IsInstantiated() ? EffectsManager::Instance()->Spawn(prefab, position, up) : nullptr;
}

void TriggerExplosion::Reset() {
  // The list is emptied before the loop, so a second reset finds nothing to stop.
  for (const Ref<Explosion>& explosion : std::exchange(mActiveExplosions, {}))
    if (explosion) explosion->Stop();
}
