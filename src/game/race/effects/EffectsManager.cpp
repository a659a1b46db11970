#include "game/race/effects/EffectsManager.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"

using engine::Ref, Norv::Pooling::Pool, Norv::Pooling::PooledInstance;

REGISTER(EffectsManager);

Ref<Effect> EffectsManager::Take(Ref<Effect> wanted) {
  if (wanted->object->IsInScene()) {
    std::erase_if(mActiveEffects, [&](const Active& one) { return one.effect == wanted; });
    wanted->Stopped.Remove<&EffectsManager::OnEffectStopped>(this);
    wanted->object->SetActive(true);
    mActiveEffects.push_back({wanted, Policy::Deactivate});
    return wanted;
  }
  const Ref<Pool> pool = GameEngine::DynamicObjectPool();
  const Ref<Effect> effect = pool && pool->Contains(wanted->object) ? pool->Spawn(wanted) : wanted->object->Copy()->Get<Effect>();
  if (effect) mActiveEffects.push_back({effect, Policy::Destroy});
  return effect;
}

Ref<Effect> EffectsManager::SpawnEffect(Ref<Effect> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal) {
  const Ref<Effect> effect = effectTemplate ? Take(effectTemplate) : nullptr;
  if (!effect) return nullptr;
  effect->Stopped.Add<&EffectsManager::OnEffectStopped>(this);
  engine::Transform& place = *effect->object->Transform();
  place.SetPositionAndRotation(position, engine::FromToRotation(engine::Vector3Up, upNormal));
  place.SetLocalScale(effectTemplate->object->Transform()->LocalScale());  // a previous use may have changed the scale
  effect->Play();
  return effect;
}

void EffectsManager::Despawn(Ref<Effect> effect) {
  const auto found = std::ranges::find(mActiveEffects, effect, &Active::effect);
  if (!effect || found == mActiveEffects.end()) return;
  const Policy policy = found->afterwards;
  mActiveEffects.erase(found);
  effect->Stopped.Remove<&EffectsManager::OnEffectStopped>(this);
  PooledInstance::TryDespawn(effect, policy);
}
void EffectsManager::DespawnAll() {
  for (const Active& one : std::vector(mActiveEffects)) Despawn(one.effect);
  mActiveEffects.clear();  // removes destroyed effects
}
