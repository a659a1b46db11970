/*
 * Plays effects at a given place and keeps a list of those that are active. SpawnEffect gets an
 * instance from AcquireInstance, subscribes to its Stopped event, places it and plays it. When it
 * stops, the event leads to Despawn, which removes the entry and releases the instance according
 * to the policy stored with it.
 */
#include "game/race/effects/EffectsManager.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, Norv::Pooling::Pool, Norv::Pooling::PooledInstance;

REGISTER(EffectsManager);

Ref<Effect> EffectsManager::AcquireInstance(Ref<Effect> effectTemplate) {
  const bool isPartOfLevel = effectTemplate->object->IsInScene();
  if (isPartOfLevel) {
    // The effect may still be playing since an earlier call, so its old entry and subscription are removed.
    std::erase_if(mActiveEffects, [&](const ActiveEffect& active) { return active.effect == effectTemplate; });
    // SpawnEffect subscribes again, so a subscription left from an earlier call would make two.
    effectTemplate->Stopped.Remove<&EffectsManager::OnEffectStopped>(this);
    effectTemplate->object->SetActive(true);
    mActiveEffects.push_back({effectTemplate, Policy::Deactivate});
    return effectTemplate;
  }
  const Ref<Pool> pool = GameEngine::DynamicObjectPool();
  const bool isPooled = pool && pool->Contains(effectTemplate->object);
  const Ref<Effect> effect = isPooled ? pool->Spawn(effectTemplate) : effectTemplate->object->Copy()->Get<Effect>();
  if (effect) mActiveEffects.push_back({effect, Policy::Destroy});  // Destroy only applies if the effect isn't pooled
  return effect;
}

Ref<Effect> EffectsManager::SpawnEffect(Ref<Effect> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal) {
  const Ref<Effect> effect = effectTemplate ? AcquireInstance(effectTemplate) : nullptr;
  if (!effect) return nullptr;
  // Subscribed before Play, so that even an effect that stops at once is released.
  effect->Stopped.Add<&EffectsManager::OnEffectStopped>(this);
  engine::Transform& transform = *effect->object->Transform();
  // Turns the effect so that its upward axis points along the surface normal.
  transform.SetPositionAndRotation(position, engine::FromToRotation(engine::Vector3Up, upNormal));
  transform.SetLocalScale(effectTemplate->object->Transform()->LocalScale());  // a previous use may have changed the scale
  effect->Play();
  return effect;
}

void EffectsManager::Despawn(Ref<Effect> effect) {
  const auto found = std::ranges::find(mActiveEffects, effect, &ActiveEffect::effect);
  if (!effect || found == mActiveEffects.end()) return;
  const Policy policy = found->despawnPolicy;
  // The entry and the subscription go before the release: disabling an effect that still plays
  // stops it, and its Stopped event would otherwise lead back here for the same instance.
  mActiveEffects.erase(found);
  effect->Stopped.Remove<&EffectsManager::OnEffectStopped>(this);
  PooledInstance::TryDespawn(effect, policy);
}
void EffectsManager::DespawnAll() {
  for (const ActiveEffect& active : std::vector(mActiveEffects)) Despawn(active.effect);  // a copy, since Despawn removes entries
  mActiveEffects.clear();                                                                 // removes destroyed effects
}
