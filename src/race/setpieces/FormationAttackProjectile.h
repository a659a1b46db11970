#pragma once
#include "core/pooling/Pool.h"
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Anything that an attacker fires. It is given its way, its time and its force, and then launched; at its end it despawns.
class FormationAttackProjectile : public engine::Component,
                                  public Norv::Pooling::IPooledInstanceSpawnedHandler,
                                  public Norv::Pooling::IPooledInstanceDespawnedHandler {
 public:
  engine::Event<engine::Ref<FormationAttackProjectile>> Despawned;

  virtual void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) = 0;
  virtual void SetTravelDuration(float duration) = 0;      // s
  virtual void SetDamage(float amount, float radius) = 0;  // of 100; m
  virtual void Launch() = 0;

  void OnPooledInstanceSpawned() override { spawned = true; }
  void OnPooledInstanceDespawned() override {
    if (!std::exchange(spawned, false)) return;
    OnDespawned();
    Despawned(this);
  }
  void AtCreation() override { spawned = true; }
  void AtDestruction() override { OnPooledInstanceDespawned(); }

 protected:
  virtual void OnDespawned() {}
  void Despawn() { Norv::Pooling::PooledInstance::TryDespawn(object); }

 private:
  bool spawned = false;
};

}  // namespace KovraEngine::Gameplay
