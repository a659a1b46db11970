#pragma once
#include "core/Timers.h"
#include "core/pooling/Pool.h"
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Anything that an attacker fires. It is given its way, its time and its force, and then launched; at its end it despawns.
// To set any of them on its way is a std::logic_error.
class FormationAttackProjectile : public engine::Component,
                                  public Norv::Pooling::IPooledInstanceSpawnedHandler,
                                  public Norv::Pooling::IPooledInstanceDespawnedHandler {
 public:
  engine::Event<engine::Ref<FormationAttackProjectile>> Despawned;

  virtual void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) = 0;
  void SetTravelDuration(float duration) {  // s
    ThrowIfLaunched();
    mDuration = duration;
  }
  void SetDamage(float amount, float radius) {  // of 100; m
    ThrowIfLaunched();
    mDamage = amount;
    mDamageRadius = radius;
  }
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
  void ThrowIfLaunched() const {
    if (mLaunched)
      throw std::logic_error(
          engine::ClassName(typeid(*this)) + " has already launched. Parameters cannot be set after calling Launch()");
  }
  float ShareOfFlight() const {  // 1: it is over
    return mDuration <= 0 ? 1 : engine::Clamp01((Timers::GameTime() - mLaunchTime) / mDuration);
  }

  float mDamage = 0, mDamageRadius = 0;  // of 100; m
  float mLaunchTime = 0, mDuration = 0;  // s
  bool mLaunched = false;

 private:
  bool spawned = false;
};

}  // namespace KovraEngine::Gameplay
