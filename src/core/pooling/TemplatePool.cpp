#include "core/pooling/TemplatePool.h"
#include <stdexcept>
#include "core/pooling/Pool.h"
#include "engine/core/Declaration.h"

using engine::LogError, engine::Ref, engine::SceneObject;

namespace Norv::Pooling {

void TemplatePoolDescriptor::Declare(engine::Declaration& d) {
  FIELD(Template);
  FIELD(Type);
  FIELD(Count);
  FIELD(GrowSize);
  FIELD(ErrorIfExhausted);
  FIELD(DispatchEvents);
}

// ---- creation

void TemplatePool::Initialize(const TemplatePoolDescriptor& newDescriptor) {
  if (newDescriptor.Template != mDescriptor.Template)
    throw std::logic_error("Cannot reinitialize a TemplatePool with a different template!");
  mInitialized = true;
  mDescriptor = newDescriptor;
  CreateInstances(newDescriptor.Count);
}

// Switches the template on meanwhile, so that each copy runs its first callbacks now. Otherwise they would delay the first time it
// is spawned.
void TemplatePool::CreateInstances(int totalCount) {
  if (totalCount <= mInstanceCount) return;
  SceneObject& original = *Template()->object;
  const bool wasActive = original.IsSwitchedOn();
  original.SetActive(true);
  while (mInstanceCount < totalCount) CreateInstance();
  original.SetActive(wasActive);
}

void TemplatePool::CreateInstance() {
  const Ref<SceneObject> copy = Template()->object->Copy(owner->object);
  copy->name = Template()->object->name;
  ++mInstanceCount;
  const Ref<PooledInstance> instance = copy->Add<PooledInstance>();
  instance->Bind(this, mAvailableInstances.insert(mAvailableInstances.end(), instance));
  copy->SetActive(false);
}

// ---- notifications

// Returns the handlers on the object or, if it has none, on its nearest ancestor that has some.
template <class Handler> static std::vector<Ref<Handler>> FindHandlers(SceneObject& object) {
  for (SceneObject* current = &object; current; current = current->Parent().Get())
    if (std::vector<Ref<Handler>> handlers = current->All<Handler>(); !handlers.empty()) return handlers;
  return {};
}

// Calls a function of all handlers. An exception in one of them is logged, and doesn't keep the others from being called.
template <class Handler> static void Notify(const std::vector<Ref<Handler>>& handlers, void (Handler::*function)()) {
  for (const Ref<Handler>& handler : handlers) {
    if (!handler) continue;  // destroyed by another handler
    try {
      (handler.Get()->*function)();
    } catch (...) {
      engine::ReportException(dynamic_cast<engine::Object*>(handler.Get()));
    }
  }
}

static void NotifySpawned(SceneObject& object) {
  Notify(FindHandlers<IPooledInstanceSpawnedHandler>(object), &IPooledInstanceSpawnedHandler::OnPooledInstanceSpawned);
}
static void NotifyDespawned(const std::vector<Ref<IPooledInstanceDespawnedHandler>>& handlers) {
  Notify(handlers, &IPooledInstanceDespawnedHandler::OnPooledInstanceDespawned);
}

// ---- spawning

Ref<engine::Transform> TemplatePool::Spawn() {
  const Ref<PooledInstance> instance = FirstAvailable();
  if (!instance) return nullptr;
  mActiveInstances.splice(mActiveInstances.end(), mAvailableInstances, instance->PoolNode);
  instance->IsSpawned = true;
  instance->object->SetActive(true);
  // Callbacks and handlers may destroy the instance.
  if (instance && mDescriptor.DispatchEvents) NotifySpawned(*instance->object);
  return instance ? instance->object->Transform() : nullptr;
}

Ref<PooledInstance> TemplatePool::FirstAvailable() {
  while (!mAvailableInstances.empty() && !mAvailableInstances.front()) mAvailableInstances.pop_front();  // destroyed instances
  if (mAvailableInstances.empty()) MakeAvailable();
  return mAvailableInstances.empty() ? nullptr : mAvailableInstances.front();
}

// Creates or despawns instances as the pool's type demands. Afterwards, there may still be none: a handler can spawn an instance
// again as soon as it is despawned.
void TemplatePool::MakeAvailable() {
  const std::string name = "(" + Template()->object->name + ")";
  switch (mDescriptor.Type) {
    case TemplatePoolType::FIFO:
      std::erase_if(mActiveInstances, [](const auto& instance) { return !instance; });
      if (mActiveInstances.empty()) LogError("Template pool type is FIFO, but there are no instances " + name, owner);
      else Despawn(mActiveInstances.front());
      break;
    case TemplatePoolType::Fixed:
      if (mDescriptor.ErrorIfExhausted) LogError("Fixed template pool is exhausted " + name, owner);
      break;
    case TemplatePoolType::Flexible:
      if (mDescriptor.GrowSize > 0) CreateInstances(mInstanceCount + mDescriptor.GrowSize);
      else LogError("Template pool type is Flexible, but does not allow growth " + name, owner);
      break;
  }
}

// ---- despawning

// SetParent and the handlers run code of other components, which may destroy the instance or spawn it again. So each step first
// checks that the instance still exists and, at the end, that it is still available.
void TemplatePool::Despawn(Ref<PooledInstance> instance) {
  if (!instance || instance->templatePool != this || !instance->IsSpawned) return;
  mAvailableInstances.splice(mAvailableInstances.end(), mActiveInstances, instance->PoolNode);
  instance->IsSpawned = false;
  instance->object->SetParent(owner->object);
  if (instance && mDescriptor.DispatchEvents) NotifyDespawned(FindHandlers<IPooledInstanceDespawnedHandler>(*instance->object));
  if (instance && !instance->IsSpawned) instance->object->SetActive(false);
}

void TemplatePool::Despawn(Ref<engine::Component> component) {
  const Ref<PooledInstance> instance = component->object->Get<PooledInstance>();
  if (!instance) return LogError("Tried to despawn an object that is not pooled", component.Get());
  Despawn(instance);
}

void TemplatePool::DespawnAll() {
  const Instances active = mActiveInstances;  // a copy, since Despawn changes the list
  for (const Ref<PooledInstance>& instance : active) Despawn(instance);
}

// Called when the pool is destroyed. Notifies only handlers on the instances themselves, since their ancestors may be half
// destroyed.
void TemplatePool::DestroyAll() {
  // Copies, since callbacks may change the lists.
  const Instances active = mActiveInstances;
  const Instances available = mAvailableInstances;
  for (const Ref<PooledInstance>& instance : active) {
    if (!instance) continue;
    instance->IsSpawned = false;
    instance->object->SetActive(false);
    // Callbacks and handlers may destroy the instance.
    if (instance && mDescriptor.DispatchEvents) NotifyDespawned(instance->object->All<IPooledInstanceDespawnedHandler>());
    if (instance) instance->object->Destroy();
  }
  for (const Ref<PooledInstance>& instance : available)
    if (instance) instance->object->Destroy();
}

}  // namespace Norv::Pooling
