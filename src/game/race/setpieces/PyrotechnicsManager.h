#pragma once
#include "core/MonoSingleton.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/effects/Explosion.h"

struct ExplosionData {
  float Damage = 300;                   // of 100
  float DamageRadius = 15;              // m
  bool Shockwave = true, Shake = true;  // Shake: the camera
  float Lifespan = 4;                   // hurts for a fifth of it, s; 0: .8 s
};

// What an explosion does in place of what would be usual there.
struct ExplosionOverride {
  bool enabled = false;
  ExplosionData data;
  explicit operator bool() const { return enabled; }
};

// Every explosion of a race that can hurt or push cars begins here.
class PyrotechnicsManager : public MonoSingleton<PyrotechnicsManager> {
 public:
  engine::Ref<Explosion> defaultExplosion;  // template, where a caller gives none
  engine::Ref<CameraImpulseAsset> explosionShake;

  engine::Ref<Explosion> CreateExplosion(engine::Ref<Explosion> explosionTemplate, engine::Vector3 position,
      const ExplosionData& data, engine::Vector3 up = engine::Vector3Up);
  engine::Ref<Explosion> CreateExplosion(
      engine::Ref<Explosion> explosionTemplate, engine::Vector3 position, bool harmPlayer, float damageRadius) {
    return CreateExplosion(explosionTemplate, position, {.Damage = harmPlayer ? 300.f : 0, .DamageRadius = damageRadius});
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
