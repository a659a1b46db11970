#pragma once
#include <vector>
#include "core/MonoSingleton.h"
#include "core/pooling/Pool.h"
#include "game/race/effects/Effect.h"

// Spawns effects, from the race's pool if it contains their template, and releases them when they have stopped. An effect that is
// part of the level is moved and played itself instead of being copied.
class EffectsManager : public MonoSingleton<EffectsManager> {
 public:
  // Returns null without a template.
  template <class T> engine::Ref<T> Spawn(engine::Ref<T> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal) {
    return SpawnEffect(effectTemplate, position, upNormal).template As<T>();
  }
  void Despawn(engine::Ref<Effect> instance);  // removes an active effect from the list, and releases it; ignores others
  void DespawnAll();

  void AtDisable() override { DespawnAll(); }

  // ---- not called by the game yet
  int HowManyActive() const { return int(mActiveEffects.size()); }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  engine::Ref<Effect> SpawnEffect(engine::Ref<Effect> effectTemplate, engine::Vector3 position, engine::Vector3 upNormal);
  void OnEffectStopped(engine::Ref<Effect> effect) { Despawn(effect); }
  engine::Ref<Effect> AcquireInstance(engine::Ref<Effect> effectTemplate);

  using Policy = Norv::Pooling::PooledInstance::DespawnFallbackPolicy;
  struct ActiveEffect {
    engine::Ref<Effect> effect;
    Policy despawnPolicy;
  };
  std::vector<ActiveEffect> mActiveEffects;  // in order of spawning
};
