/*
 * Spawns effects and tracks them until they stop. SpawnEffect subscribes to Stopped before
 * playing, and that event leads back to Despawn, which undoes the subscription and the tracking
 * before giving the instance up.
 */
#include "race/effects/EffectsManager.h"
#include "engine/core/Register.h"
#include "race/session/GameEngine.h"

using engine::Ref, Norv::Pooling::Pool, Norv::Pooling::PooledInstance;

REGISTER(EffectsManager);

Ref<Effect> EffectsManager::SpawnEffect(Ref<Effect> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal) {
  if (!effectTemplate) return nullptr;
  const Ref<Pool> pool = GameEngine::DynamicObjectPool();
  Ref<Effect> effect = pool && pool->Contains(effectTemplate->object) ? pool->Spawn(effectTemplate) : effectTemplate->object->Copy()->Get<Effect>();
  if (!effect) return nullptr;
  mActiveEffects.push_back(effect);
  effect->Stopped.Add<&EffectsManager::OnEffectStopped>(this);
  effect->object->Transform()->SetPositionAndRotation(position, engine::FromToRotation(engine::Vector3Up, upNormal));
  effect->Play();
  return effect;
}

void EffectsManager::Despawn(Ref<Effect> effect, Policy policy) {
  if (!effect) return;
  // An instance may be spawned again from the pool, and a handler left on it would then be added
  // twice.
  effect->Stopped.Remove<&EffectsManager::OnEffectStopped>(this);
  std::erase(mActiveEffects, effect);
  PooledInstance::TryDespawn(effect, policy);
}
// Walks a copy, because Despawn erases from mActiveEffects.
void EffectsManager::DespawnAll() { for (const Ref<Effect>& effect : std::vector(mActiveEffects)) Despawn(effect); }
