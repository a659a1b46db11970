#pragma once
#include <stdexcept>
#include <typeinfo>
#include "core/Timers.h"
#include "core/pooling/Pool.h"
#include "engine/core/Event.h"

namespace KovraEngine::Gameplay {

// Anything that an attacker fires. Set its trajectory, flight time and damage before Launch(); later changes throw
// std::logic_error. The projectile disappears when its flight is over. Without a damage, it is harmless.
class FormationAttackProjectile : public engine::Component,
                                  public Norv::Pooling::IPooledInstanceSpawnedHandler,
                                  public Norv::Pooling::IPooledInstanceDespawnedHandler {
 public:
  engine::Event<engine::Ref<FormationAttackProjectile>> Despawned;  // raised once for each flight, also if it is destroyed

  virtual void SetTrajectory(engine::Vector3 origin, engine::Vector3 destination, engine::Vector3 forward) = 0;
  void SetTravelDuration(float duration) {  // s
    ThrowIfLaunched();
    mDuration = duration;
  }
  void SetDamage(float amount, float radius) {  // amount in percent, radius in m
    ThrowIfLaunched();
    mDamage = amount;
    mDamageRadius = radius;
  }
  virtual void Launch() = 0;

  // Called for projectiles from a pool. AtCreation and AtDestruction do the same for other projectiles.
  void OnPooledInstanceSpawned() override { spawned = true; }
  void OnPooledInstanceDespawned() override {
    if (!spawned) return;
    spawned = false;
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
  float GetFlightProgress() const {  // 1: the flight is over
    return mDuration <= 0 ? 1 : engine::Clamp01((Timers::GameTime() - mLaunchTime) / mDuration);
  }

  float mDamage = 0;        // percent
  float mDamageRadius = 0;  // m
  float mLaunchTime = 0;    // s
  float mDuration = 0;      // s
  bool mLaunched = false;   // subclasses set it in Launch, and reset it for the next use

 private:
  bool spawned = false;  // true until the end of the flight, which is reported only once
};

}  // namespace KovraEngine::Gameplay
