#pragma once
#include <algorithm>
#include <vector>
#include "core/MonoSingleton.h"
#include "core/pooling/PooledInstance.h"

namespace Norv::Pooling {

// Not used by the game yet: returns objects to their pools after a delay.
class DespawnManager : public MonoSingleton<DespawnManager>::Default {
 public:
  using Policy = PooledInstance::DespawnFallbackPolicy;
  // delay: s of game time; fallback: what happens to an object without a pool. Replaces an earlier call for the same object.
  void Register(engine::Ref<engine::SceneObject> object, float delay, Policy fallback);
  void Deregister(engine::Ref<engine::SceneObject> object);
  void EachFrame() override;

 protected:
  // Required by MonoSingleton
  void OnAwake() override {}
  void OnDestroyed() override {}

 private:
  struct DespawnItem {
    engine::Ref<engine::SceneObject> object;  // null: the item can be removed from the list
    float remainingTime;                      // s
    Policy fallback;
  };
  std::vector<DespawnItem> mDespawnList;  // in the order of registration
};

// Not used by the game yet: returns its object to the pool after a delay. It is added to a template, so that each copy has it.
class Despawner : public engine::Component {
 public:
  using Policy = PooledInstance::DespawnFallbackPolicy;
  float Delay() const { return m_Delay; }  // s
  void SetDelay(float seconds) { m_Delay = std::max(seconds, 0.f); }
  Policy FallbackPolicy() const { return m_FallbackPolicy; }
  void SetFallbackPolicy(Policy to) { m_FallbackPolicy = to; }
  bool StartTimerOnEnable() const { return m_StartTimerOnEnable; }  // has no effect if the delay is 0
  void SetStartTimerOnEnable(bool on) { m_StartTimerOnEnable = on; }

  void Despawn() { DespawnDelay(m_Delay); }  // despawns the object after Delay() seconds
  void DespawnDelay(float delay) { DespawnManager::Instance()->Register(object, delay, m_FallbackPolicy); }
  void DespawnImmediately() { PooledInstance::TryDespawn(object, m_FallbackPolicy); }

  void Declare(engine::Declaration& d) override;
  void AtLoaded() override { SetDelay(m_Delay); }  // a template may have set a negative delay
  void AtEnable() override {
    if (m_StartTimerOnEnable && m_Delay > 0) Despawn();
  }

 private:
  float m_Delay = 1;  // s
  bool m_StartTimerOnEnable = true;
  Policy m_FallbackPolicy = Policy::Destroy;
};

}  // namespace Norv::Pooling
