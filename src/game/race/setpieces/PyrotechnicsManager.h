#pragma once
#include "core/MonoSingleton.h"
#include "game/race/cameras/CameraImpulseAsset.h"
#include "game/race/effects/Explosion.h"

struct ExplosionData {
  float Damage = 300;       // % of a car's health
  float DamageRadius = 15;  // m
  bool Shockwave = true;    // pushes cars; its reach depends on DamageRadius
  bool Shake = true;        // shakes the camera
  float Lifespan = 4;       // s; the explosion causes damage in the first fifth of this time. 0: the default of 4 s
};

// Creates all explosions of a race that can damage or push cars.
class PyrotechnicsManager : public MonoSingleton<PyrotechnicsManager> {
 public:
  engine::Ref<Explosion> defaultExplosion;         // template used if the caller passes none
  engine::Ref<CameraImpulseAsset> explosionShake;  // camera shake; null: none

  engine::Ref<Explosion> CreateExplosion(engine::Ref<Explosion> explosionTemplate, engine::Vector3 position,
      const ExplosionData& data, engine::Vector3 up = engine::Vector3Up);
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  // Creates an explosion with the default ExplosionData, except for its radius. harmPlayer: false makes it harmless
  engine::Ref<Explosion> CreateExplosion(
      engine::Ref<Explosion> explosionTemplate, engine::Vector3 position, bool harmPlayer, float damageRadius) {
    const float damage = harmPlayer ? ExplosionData().Damage : 0;
    return CreateExplosion(explosionTemplate, position, {.Damage = damage, .DamageRadius = damageRadius});
  }

 protected:
  void OnAwake() override {}
  void OnDestroyed() override {}
};
