#pragma once
#include <list>
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"

namespace Norv::Pooling {

class Pool;
class TemplatePool;

// Links an instance, which is a copy of a template, to its pool. The pool adds this component to each copy that it creates.
class PooledInstance : public engine::Component {
 public:
  // What happens to an object that belongs to no pool. The default is to destroy it.
  ENUM_IN_CLASS(DespawnFallbackPolicy, None, Deactivate, Destroy, Default = 2)

  bool IsSpawned = false;  // in use

  void Despawn();  // returns the instance to its pool
  // Returns an object to its pool. If it has none, applies the fallback and returns false.
  static bool TryDespawn(engine::Ref<engine::SceneObject> object, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy);
  static bool TryDespawn(
      engine::Ref<engine::Component> component, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy) {
    return component && TryDespawn(component->object, fallback);
  }
  static bool IsPooled(engine::Ref<engine::SceneObject> object) { return object && object->Get<PooledInstance>(); }

  // ---- not called by the game yet
  Norv::Pooling::Pool* Pool() const;
  Norv::Pooling::TemplatePool* TemplatePool() const { return templatePool; }

 private:
  friend class Norv::Pooling::TemplatePool;
  using Node = std::list<engine::Ref<PooledInstance>>::iterator;
  void Bind(Norv::Pooling::TemplatePool* to, Node node);

  bool mBound = false;  // true: the following two fields are valid
  Norv::Pooling::TemplatePool* templatePool = nullptr;
  Node PoolNode;  // its node in the pool's list of available or active instances
};

// Interfaces for components that react when an instance is spawned or despawned. If the instance has no such component, those of
// its nearest ancestor that has some are notified.
struct IPooledInstanceSpawnedHandler {
  virtual ~IPooledInstanceSpawnedHandler() = default;
  virtual void OnPooledInstanceSpawned() = 0;
};
struct IPooledInstanceDespawnedHandler {
  virtual ~IPooledInstanceDespawnedHandler() = default;
  virtual void OnPooledInstanceDespawned() = 0;
};

}  // namespace Norv::Pooling
