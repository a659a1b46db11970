#pragma once
#include <list>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"

// Object pools: prepared copies of templates, for short-lived objects in a race such as effects, projectiles and markers. A Pool
// has one TemplatePool for each template; Pools finds a Pool by its name. Elements of the interface use a VerySimpleObjectPool
// instead.
namespace Norv::Pooling {

ENUM(TemplatePoolType, Flexible, Fixed, FIFO)  // If no copy is free, a pool creates more, returns none, or reuses the oldest copy.

struct TemplatePoolDescriptor {
  engine::Ref<engine::Transform> Template;
  TemplatePoolType Type = TemplatePoolType::Flexible;
  int Count = 1;                  // total number of copies created at first
  int GrowSize = 1;               // number of copies that a flexible pool adds when it is exhausted
  bool ErrorIfExhausted = false;  // a fixed pool logs an error when it has no free copy
  bool DispatchEvents = false;    // notifies copies when they are spawned and despawned
  void Declare(engine::Declaration& d);
};

class Pool;
class TemplatePool;

// Interfaces for components that react when a copy is spawned or despawned. If the copy has no such component, the components of
// its nearest ancestor that has some are notified.
struct IPooledInstanceSpawnedHandler {
  virtual ~IPooledInstanceSpawnedHandler() = default;
  virtual void OnPooledInstanceSpawned() = 0;
};
struct IPooledInstanceDespawnedHandler {
  virtual ~IPooledInstanceDespawnedHandler() = default;
  virtual void OnPooledInstanceDespawned() = 0;
};

// Links a copy to its pool.
class PooledInstance : public engine::Component {
 public:
  // What happens to an object that belongs to no pool; the default is to destroy it.
  ENUM_IN_CLASS(DespawnFallbackPolicy, None, Deactivate, Destroy, Default = 2)

  bool IsSpawned = false;
  Norv::Pooling::Pool* Pool() const { return pool; }
  Norv::Pooling::TemplatePool* TemplatePool() const { return templatePool; }

  void Despawn();
  static bool IsPooled(engine::Ref<engine::SceneObject> object) { return object && object->Get<PooledInstance>(); }
  // Returns true if the object went back to a pool.
  static bool TryDespawn(engine::Ref<engine::SceneObject> object, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy);
  static bool TryDespawn(
      engine::Ref<engine::Component> component, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy) {
    return component && TryDespawn(component->object, fallback);
  }

 private:
  friend class Norv::Pooling::TemplatePool;
  void Bind(Norv::Pooling::Pool* newPool, Norv::Pooling::TemplatePool* newTemplatePool,
      std::list<engine::Ref<PooledInstance>>::iterator node);

  bool mBound = false;
  Norv::Pooling::Pool* pool = nullptr;
  Norv::Pooling::TemplatePool* templatePool = nullptr;
  std::list<engine::Ref<PooledInstance>>::iterator PoolNode;  // its node in the template pool's list of available or active copies
};

// The copies of one template. Available copies are sorted by when they became free, active ones by when they were spawned.
class TemplatePool {
 public:
  TemplatePool(Norv::Pooling::Pool* pool, TemplatePoolDescriptor descriptor) : owner(pool), mDescriptor(std::move(descriptor)) {}
  engine::Ref<engine::Transform> Template() const { return mDescriptor.Template; }
  Norv::Pooling::Pool* Pool() const { return owner; }

  void Initialize() {
    if (!mInitialized) Initialize(mDescriptor);
  }
  void Initialize(const TemplatePoolDescriptor& newDescriptor);  // adds copies up to the new count; the template can't change
  // Returns a copy at its last position, for the caller to move; null if no copy is free.
  engine::Ref<engine::Transform> Spawn();
  // Returns null if no copy is free, or if the template has no T.
  template <class T> engine::Ref<T> Spawn() {
    if (!Template()->object->Get<T>()) return nullptr;
    engine::Ref<engine::Transform> spawned = Spawn();
    return spawned ? spawned->object->Get<T>() : nullptr;
  }
  void Despawn(engine::Ref<PooledInstance> instance);
  void Despawn(engine::Ref<engine::Component> component);
  void DespawnAll();
  void DestroyAll();

 private:
  using Instances = std::list<engine::Ref<PooledInstance>>;
  void CreateInstances(int totalCount);
  void CreateInstance();
  engine::Ref<PooledInstance> FirstAvailable();  // null if the pool is exhausted
  void MakeAvailable();                          // creates or despawns copies as the pool's type demands, if that is possible

  Instances mAvailableInstances;
  Instances mActiveInstances;
  Norv::Pooling::Pool* owner;
  TemplatePoolDescriptor mDescriptor;
  int mInstanceCount = 0;  // copies that were created, even if other code has destroyed them
  bool mInitialized = false;
};

// The pools of several templates.
class Pool : public engine::Component {
 public:
  bool m_AutoInitialize = true;  // calls Initialize when the object is created
  std::vector<TemplatePoolDescriptor> m_PoolDescriptors;

  bool IsInitialized() const { return mInitialized; }
  void Initialize();
  void CreateTemplatePool(const TemplatePoolDescriptor& descriptor);  // adds a template, or changes its pool
  bool Contains(engine::Ref<engine::SceneObject> object) const;  // true for a template of this pool, and for a copy of any pool
  engine::Ref<engine::Transform> Spawn(engine::Ref<engine::Transform> prefab);
  template <class T> engine::Ref<T> Spawn(engine::Ref<T> prefab) {
    TemplatePool* pool = GetTemplatePool(prefab ? prefab->object->Transform() : nullptr);
    return pool ? pool->template Spawn<T>() : nullptr;
  }
  void Despawn(engine::Ref<engine::Transform> instance);
  void DespawnAll(engine::Ref<engine::Transform> prefab);
  void DespawnAll();  // despawns the instances of all templates

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  TemplatePool* GetTemplatePool(engine::Ref<engine::Transform> prefab);

  std::unordered_map<engine::Ref<engine::Transform>, std::unique_ptr<TemplatePool>> mPoolsByTemplate;
  bool mInitialized = false;
};

// Registry of all pools by name.
class Pools {
 public:
  static engine::Ref<Pool> Get(const std::string& name);
  static bool Exists(const std::string& name) { return bool(Get(name)); }
  static void Register(engine::Ref<Pool> pool);
  static void Deregister(engine::Ref<Pool> pool);

 private:
  static engine::Static<std::unordered_map<std::string, engine::Ref<Pool>>> mPoolLookup;
};

}  // namespace Norv::Pooling
