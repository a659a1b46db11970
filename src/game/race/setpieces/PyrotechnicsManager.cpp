/*
 * Spawns an explosion, sets up its damage and shockwave, and shakes the camera. The template
 * determines which explosion appears, and ExplosionData how strong it is. Without an
 * EffectsManager, nothing happens and the caller gets null.
 */
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/ExplosionDamage.h"

REGISTER(PyrotechnicsManager);

void PyrotechnicsManager::Declare(engine::Declaration& d) {
  Component::Declare(d);
  OPTIONAL(defaultExplosion);
  OPTIONAL(explosionShake);
}

static void ConfigureDamage(ExplosionDamage& damage, const ExplosionData& data) {
  constexpr float harmfulShare = .2f;  // share of the explosion's lifespan in which it causes damage
  const float lifespan = data.Lifespan > 0 ? data.Lifespan : ExplosionData().Lifespan;
  damage.radius = data.DamageRadius;
  damage.damage = data.Damage;
  // With a lifespan of 4 s, the explosion causes damage for 0.8 s.
  damage.lifespan = lifespan * harmfulShare;
}

engine::Ref<Explosion> PyrotechnicsManager::CreateExplosion(
    engine::Ref<Explosion> explosionTemplate, engine::Vector3 position, const ExplosionData& data, engine::Vector3 up) {
  if (!EffectsManager::IsInstantiated()) return nullptr;
  const engine::Ref<Explosion> explosion =
      EffectsManager::Instance()->Spawn(explosionTemplate ? explosionTemplate : defaultExplosion, position, up);
  const engine::Ref<ExplosionDamage> damage = explosion ? explosion->Damage() : nullptr;
  if (damage) {
    // The radius has to be set before the shockwave starts, since the shockwave's reach depends on
    // it.
    ConfigureDamage(*damage, data);
    if (data.Shockwave) damage->Shockwave();
  }
  // Doesn't depend on the spawned explosion, so the camera shakes even if none was created.
  if (data.Shake && explosionShake) explosionShake->GenerateImpulse(position);
  return explosion;
}
