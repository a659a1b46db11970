#pragma once
#include "core/MonoSingleton.h"
#include "core/pooling/Pool.h"
#include "race/effects/Effect.h"

// Puts effects into the world, from the race's pool where that holds their template, and takes them back once they have stopped.
class EffectsManager : public MonoSingleton<EffectsManager> {
 public:
  using Policy = Norv::Pooling::PooledInstance::DespawnFallbackPolicy;
  template <class T> engine::Ref<T> Spawn(engine::Ref<T> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal) {
    return SpawnEffect(effectTemplate, position, upNormal).template As<T>();
  }
  void Despawn(engine::Ref<Effect> instance, Policy policy = Policy::Destroy);
  void DespawnAll();
  int HowManyActive() const { return int(mActiveEffects.size()); }

  void AtDisable() override { DespawnAll(); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  engine::Ref<Effect> SpawnEffect(engine::Ref<Effect> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal);
  void OnEffectStopped(engine::Ref<Effect> effect) { Despawn(effect); }
  std::vector<engine::Ref<Effect>> mActiveEffects;     // in the order they came
};
