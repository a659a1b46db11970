#pragma once
#include <list>
#include <utility>
#include "core/pooling/PooledInstance.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Transform.h"

namespace Norv::Pooling {

// What a pool does if no instance is available: it creates more, returns none, or reuses the one that was spawned first.
ENUM(TemplatePoolType, Flexible, Fixed, FIFO)

struct TemplatePoolDescriptor {
  engine::Ref<engine::Transform> Template;
  TemplatePoolType Type = TemplatePoolType::Flexible;
  int Count = 1;                  // number of instances created at first
  int GrowSize = 1;               // number of instances that a flexible pool adds when it is exhausted
  bool ErrorIfExhausted = false;  // a fixed pool logs an error when it is exhausted
  bool DispatchEvents = false;    // notifies the handlers of an instance when it is spawned and despawned
  void Declare(engine::Declaration& d);
};

// The instances of one template. A Pool has a TemplatePool for each of its templates. Available instances are sorted by when they
// became free, active ones by when they were spawned.
class TemplatePool {
 public:
  TemplatePool(Norv::Pooling::Pool* owner, TemplatePoolDescriptor descriptor) : owner(owner), mDescriptor(std::move(descriptor)) {}

  void Initialize() {
    if (!mInitialized) Initialize(mDescriptor);
  }
  // Replaces the descriptor, and adds instances up to the new count. Throws std::logic_error for another template.
  void Initialize(const TemplatePoolDescriptor& newDescriptor);

  // Returns an instance, or null if none is available. The instance keeps its last position until the caller moves it.
  engine::Ref<engine::Transform> Spawn();
  // Returns null if no instance is available, or if the template has no T.
  template <class T> engine::Ref<T> Spawn() {
    if (!Template()->object->Get<T>()) return nullptr;
    engine::Ref<engine::Transform> spawned = Spawn();
    return spawned ? spawned->object->Get<T>() : nullptr;
  }
  void Despawn(engine::Ref<PooledInstance> instance);
  void DespawnAll();
  void DestroyAll();  // destroys the available instances, too

  engine::Ref<engine::Transform> Template() const { return mDescriptor.Template; }
  Norv::Pooling::Pool* Pool() const { return owner; }

  // ---- not called by the game yet
  void Despawn(engine::Ref<engine::Component> component);

 private:
  using Instances = std::list<engine::Ref<PooledInstance>>;
  void CreateInstances(int totalCount);
  void CreateInstance();
  engine::Ref<PooledInstance> FirstAvailable();  // null if the pool is exhausted
  void MakeAvailable();

  Norv::Pooling::Pool* owner;
  TemplatePoolDescriptor mDescriptor;
  bool mInitialized = false;
  Instances mAvailableInstances;
  Instances mActiveInstances;
  int mInstanceCount = 0;  // instances that were created, even if other code has destroyed them
};

}  // namespace Norv::Pooling
