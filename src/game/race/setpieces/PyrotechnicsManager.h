#pragma once
#include "core/MonoSingleton.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/effects/Explosion.h"

struct ExplosionData {
  float Damage = 300;       // in percent
  float DamageRadius = 15;  // m
  bool Shockwave = true;
  bool Shake = true;   // shakes the camera
  float Lifespan = 4;  // s; causes damage for a fifth of it; 0: the usual lifespan
};

// Replaces the usual parameters of an explosion.
struct ExplosionOverride {
  bool enabled = false;
  ExplosionData data;
  explicit operator bool() const { return enabled; }
};

// Creates all explosions of a race that can damage or push cars.
class PyrotechnicsManager : public MonoSingleton<PyrotechnicsManager> {
 public:
  engine::Ref<Explosion> defaultExplosion;  // template used if the caller passes none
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
