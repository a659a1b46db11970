#pragma once
#include <list>
#include <memory>
#include <unordered_map>
#include "core/MonoSingleton.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

// Ready-made copies of templates, for objects that come and go in a race: effects, projectiles, markers.
namespace Norv::Pooling {

ENUM(TemplatePoolType, Flexible, Fixed, FIFO)  // no copy is free: make more, give none, take back the oldest

struct TemplatePoolDescriptor {
  engine::Ref<engine::Transform> Template;
  TemplatePoolType Type = TemplatePoolType::Flexible;
  int Count = 1;                  // copies made at first, in all
  int GrowSize = 1;               // copies added whenever a flexible pool runs dry
  bool ErrorIfExhausted = false;  // a fixed pool says so when it runs dry
  bool DispatchEvents = false;    // copies hear that they were spawned and despawned
  void Declare(engine::Declaration& d);
};

class Pool;
class TemplatePool;

// Heard by the nearest object with such components, from the copy upwards.
struct IPooledInstanceSpawnedHandler {
  virtual ~IPooledInstanceSpawnedHandler() = default;
  virtual void OnPooledInstanceSpawned() = 0;
};
struct IPooledInstanceDespawnedHandler {
  virtual ~IPooledInstanceDespawnedHandler() = default;
  virtual void OnPooledInstanceDespawned() = 0;
};

// Binds a copy to its pool.
class PooledInstance : public engine::Component {
 public:
  ENUM_IN_CLASS(DespawnFallbackPolicy, None, Deactivate, Destroy, Default = 2)  // for an object of no pool

  bool IsSpawned = false;
  Norv::Pooling::Pool* Pool() const { return pool; }
  Norv::Pooling::TemplatePool* TemplatePool() const { return templatePool; }

  void Despawn();
  static bool IsPooled(engine::Ref<engine::SceneObject> object) { return object && object->Get<PooledInstance>(); }
  // Says whether it went back to a pool.
  static bool TryDespawn(engine::Ref<engine::SceneObject> object, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy);
  static bool TryDespawn(engine::Ref<engine::Component> part, DespawnFallbackPolicy fallback = DespawnFallbackPolicy::Destroy) {
    return part && TryDespawn(part->object, fallback);
  }

 private:
  friend class Norv::Pooling::TemplatePool;
  void Bind(Norv::Pooling::Pool* toPool, Norv::Pooling::TemplatePool* toTemplatePool,
      std::list<engine::Ref<PooledInstance>>::iterator node);

  bool mBound = false;
  Norv::Pooling::Pool* pool = nullptr;
  Norv::Pooling::TemplatePool* templatePool = nullptr;
  std::list<engine::Ref<PooledInstance>>::iterator PoolNode;  // moves between the two lists of its pool
};

// The copies of one template: free ones, longest free first, and spawned ones, oldest first.
class TemplatePool {
 public:
  TemplatePool(Norv::Pooling::Pool* pool, TemplatePoolDescriptor descriptor) : owner(pool), mDescriptor(std::move(descriptor)) {}
  engine::Ref<engine::Transform> Template() const { return mDescriptor.Template; }
  Norv::Pooling::Pool* Pool() const { return owner; }

  void Initialize() {
    if (!mInitialized) Initialize(mDescriptor);
  }
  void Initialize(const TemplatePoolDescriptor& newDescriptor);  // tops it up; the template stays
  engine::Ref<engine::Transform> Spawn();                        // where it lies; the caller places it
  template <class T> engine::Ref<T> Spawn() {
    if (!Template()->object->Get<T>()) return nullptr;
    engine::Ref<engine::Transform> spawned = Spawn();
    return spawned ? spawned->object->Get<T>() : nullptr;
  }
  void Despawn(engine::Ref<PooledInstance> instance);
  void Despawn(engine::Ref<engine::Component> part);
  void DespawnAll();
  void DestroyAll();

 private:
  using Instances = std::list<engine::Ref<PooledInstance>>;
  void CreateInstances(int totalCount);
  void CreateInstance();
  bool MakeRoom();  // by the pool's type; false: none can be had

  Instances mAvailableInstances, mActiveInstances;
  Norv::Pooling::Pool* owner;
  TemplatePoolDescriptor mDescriptor;
  int mInstanceCount = 0;  // copies made so far
  bool mInitialized = false;
};

// A pool for each of some templates; found by its object's name.
class Pool : public engine::Component {
 public:
  bool m_AutoInitialize = true;  // at creation
  std::vector<TemplatePoolDescriptor> m_PoolDescriptors;

  bool IsInitialized() const { return mInitialized; }
  void Initialize();
  void CreateTemplatePool(const TemplatePoolDescriptor& descriptor);  // adds a template, or changes its pool
  bool Contains(engine::Ref<engine::SceneObject> object) const;       // a template of this pool, or a copy of any
  engine::Ref<engine::Transform> Spawn(engine::Ref<engine::Transform> prefab);
  template <class T> engine::Ref<T> Spawn(engine::Ref<T> prefab) {
    TemplatePool* pool = GetTemplatePool(prefab ? prefab->object->Transform() : nullptr);
    return pool ? pool->template Spawn<T>() : nullptr;
  }
  void Despawn(engine::Ref<engine::Transform> instance);
  void DespawnAll(engine::Ref<engine::Transform> prefab);
  void DespawnAll();  // of every template

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  TemplatePool* GetTemplatePool(engine::Ref<engine::Transform> prefab);

  std::unordered_map<engine::Ref<engine::Transform>, std::unique_ptr<TemplatePool>> mPoolsByTemplate;
  bool mInitialized = false;
};

// All pools by name.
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
