#pragma once
#include "core/pooling/Pool.h"
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Anything that an attacker fires. The attacker sets its trajectory, flight time and damage, and calls Launch(). When the flight is
// over, the projectile returns to its pool, or is destroyed if it has none.
class FormationAttackProjectile : public engine::Component,
                                  public Norv::Pooling::IPooledInstanceSpawnedHandler,
                                  public Norv::Pooling::IPooledInstanceDespawnedHandler {
 public:
  engine::Event<engine::Ref<FormationAttackProjectile>> Despawned;  // raised when the projectile disappears, for whatever reason

  // ---- settings; a change after the launch throws std::logic_error
  // forward: direction in which the projectile leaves its launcher
  virtual void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) = 0;
  void SetTravelDuration(float duration);      // s
  void SetDamage(float amount, float radius);  // amount: percent of a car's health, 0 is harmless; radius: m

  virtual void Launch() = 0;

  // ---- beginning and end: the pool calls the first two functions, the engine the others
  void OnPooledInstanceSpawned() override { mSpawned = true; }
  void OnPooledInstanceDespawned() override;
  void AtCreation() override { mSpawned = true; }
  void AtDestruction() override { OnPooledInstanceDespawned(); }

 protected:
  virtual void OnDespawned() {}
  void Despawn() { Norv::Pooling::PooledInstance::TryDespawn(object); }
  void ThrowIfLaunched() const;
  float GetFlightProgress() const;  // 0 at the launch, 1 when the flight is over

  float mDamage = 0;        // percent
  float mDamageRadius = 0;  // m
  float mDuration = 0;      // flight time in s

  // Set by subclasses when the flight begins.
  bool mLaunched = false;  // reset when the projectile disappears
  float mLaunchTime = 0;   // s of game time

 private:
  bool mSpawned = false;  // false once Despawned has been raised, which mustn't happen twice
};

}  // namespace KovraEngine::Gameplay
