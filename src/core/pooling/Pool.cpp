#include "core/pooling/Pool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::LogError, engine::Ref, engine::SceneObject, engine::Transform;

namespace Norv::Pooling {

REGISTER(Pool);
REGISTER(PooledInstance);

void TemplatePoolDescriptor::Declare(engine::Declaration& d) {
  FIELD(Template);
  FIELD(Type);
  FIELD(Count);
  FIELD(GrowSize);
  FIELD(ErrorIfExhausted);
  FIELD(DispatchEvents);
}

enum class Receivers : uint8_t { OfObject, Nearest };  // Nearest: handlers of the object, or of its nearest ancestor that has any

// Calls a function of all handlers. An exception in one of them is logged, and doesn't keep the others from being called.
template <class Handler, auto Operation> static void Notify(SceneObject* object, Receivers receivers) {
  for (SceneObject* current = object; current; current = current->Parent().Get()) {
    auto handlers = current->All<Handler>();
    for (Ref<Handler>& handler : handlers)
      if (handler) {
        try {
          (handler.Get()->*Operation)();
        } catch (...) {
          engine::ReportException(dynamic_cast<engine::Object*>(handler.Get()));
        }
      }
    if (!handlers.empty() || receivers == Receivers::OfObject) return;
  }
}
static constexpr auto NotifySpawned =
    Notify<IPooledInstanceSpawnedHandler, &IPooledInstanceSpawnedHandler::OnPooledInstanceSpawned>;
static constexpr auto NotifyDespawned =
    Notify<IPooledInstanceDespawnedHandler, &IPooledInstanceDespawnedHandler::OnPooledInstanceDespawned>;

// ---- the copy

void PooledInstance::Despawn() {
  if (mBound) templatePool->Despawn(Ref<PooledInstance>(this));
}

bool PooledInstance::TryDespawn(Ref<SceneObject> object, DespawnFallbackPolicy fallback) {
  if (!object) return false;
  if (Ref<PooledInstance> instance = object->Get<PooledInstance>(); instance && instance->mBound) {
    instance->Despawn();
    return true;
  }
  if (fallback == DespawnFallbackPolicy::Destroy) object->Destroy();
  else if (fallback == DespawnFallbackPolicy::Deactivate) object->SetActive(false);
  return false;
}

void PooledInstance::Bind(
    Norv::Pooling::Pool* newPool, Norv::Pooling::TemplatePool* newTemplatePool, std::list<Ref<PooledInstance>>::iterator node) {
  if (mBound) return LogError("Instance is already bound!", this);
  pool = newPool;
  templatePool = newTemplatePool;
  PoolNode = node;
  mBound = true;
}

// ---- the pool of one template

void TemplatePool::Initialize(const TemplatePoolDescriptor& newDescriptor) {
  if (newDescriptor.Template != mDescriptor.Template)
    throw std::logic_error("Cannot reinitialize a TemplatePool with a different template!");
  mInitialized = true;
  mDescriptor = newDescriptor;
  CreateInstances(newDescriptor.Count);
}

// Copies an active template, so that each copy runs its first callbacks now. Otherwise they would delay the first time it is
// spawned.
void TemplatePool::CreateInstances(int totalCount) {
  if (totalCount <= mInstanceCount) return;
  SceneObject& original = *Template()->object;
  const bool wasActive = original.IsSwitchedOn();
  original.SetActive(true);
  while (mInstanceCount < totalCount) CreateInstance();
  original.SetActive(wasActive);
}

void TemplatePool::CreateInstance() {
  Ref<SceneObject> copy = Template()->object->Copy(owner->object);
  copy->name = Template()->object->name;
  ++mInstanceCount;
  Ref<PooledInstance> instance = copy->Add<PooledInstance>();
  const auto node = mAvailableInstances.insert(mAvailableInstances.end(), instance);
  instance->Bind(owner, this, node);
  copy->SetActive(false);
}

Ref<PooledInstance> TemplatePool::FirstAvailable() {
  while (!mAvailableInstances.empty() && !mAvailableInstances.front()) mAvailableInstances.pop_front();  // destroyed copies
  if (mAvailableInstances.empty()) MakeAvailable();
  // The list may still be empty: a handler can spawn a copy again as soon as it is despawned.
  return mAvailableInstances.empty() ? nullptr : mAvailableInstances.front();
}

// Returns null if no copy is free, or if a handler has destroyed the copy.
Ref<Transform> TemplatePool::Spawn() {
  Ref<PooledInstance> instance = FirstAvailable();
  if (!instance) return nullptr;
  mActiveInstances.splice(mActiveInstances.end(), mAvailableInstances, instance->PoolNode);
  instance->IsSpawned = true;
  instance->object->SetActive(true);
  // Callbacks and handlers may destroy the copy.
  if (instance && mDescriptor.DispatchEvents) NotifySpawned(instance->object, Receivers::Nearest);
  return instance ? instance->object->Transform() : nullptr;
}

// Afterwards, the list of available copies may still be empty.
void TemplatePool::MakeAvailable() {
  const std::string name = "(" + Template()->object->name + ")";
  switch (mDescriptor.Type) {
    case TemplatePoolType::FIFO:
      std::erase_if(mActiveInstances, [](auto& instance) { return !instance; });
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

// Returns a copy to the pool. SetParent and the handlers run code of other components, which may destroy the copy or spawn it
// again. So each step first checks that the copy still exists and, at the end, that it is still free.
void TemplatePool::Despawn(Ref<PooledInstance> instance) {
  if (!instance || instance->templatePool != this || !instance->IsSpawned) return;
  mAvailableInstances.splice(mAvailableInstances.end(), mActiveInstances, instance->PoolNode);
  instance->IsSpawned = false;
  instance->object->SetParent(owner->object);
  if (!instance) return;
  if (mDescriptor.DispatchEvents) NotifyDespawned(instance->object, Receivers::Nearest);
  if (instance && !instance->IsSpawned) instance->object->SetActive(false);
}

void TemplatePool::Despawn(Ref<engine::Component> component) {
  Ref<PooledInstance> instance = component->object->Get<PooledInstance>();
  if (!instance) return LogError("Tried to despawn an object that is not pooled", component.Get());
  Despawn(instance);
}

void TemplatePool::DespawnAll() {
  for (Ref<PooledInstance> instance : std::vector(mActiveInstances.begin(), mActiveInstances.end())) Despawn(instance);
}

// Called when the pool is destroyed. Notifies only handlers on the copies themselves, since their ancestors may be half destroyed.
void TemplatePool::DestroyAll() {
  for (Ref<PooledInstance> instance : std::vector(mActiveInstances.begin(), mActiveInstances.end())) {
    if (!instance) continue;
    instance->IsSpawned = false;
    instance->object->SetActive(false);
    // Callbacks and handlers may destroy the copy.
    if (instance && mDescriptor.DispatchEvents) NotifyDespawned(instance->object, Receivers::OfObject);
    if (instance) instance->object->Destroy();
  }
  for (Ref<PooledInstance> instance : std::vector(mAvailableInstances.begin(), mAvailableInstances.end()))
    if (instance) instance->object->Destroy();
}

// ---- pools of several templates

void Pool::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_AutoInitialize);
  FIELD(m_PoolDescriptors);
}

void Pool::AtCreation() {
  Pools::Register(this);
  if (m_AutoInitialize) Initialize();
}

void Pool::AtDestruction() {
  Pools::Deregister(this);
  for (auto& [prefab, pool] : mPoolsByTemplate) pool->DestroyAll();
  mPoolsByTemplate.clear();
}

void Pool::Initialize() {
  if (mInitialized) return;
  mInitialized = true;
  for (const TemplatePoolDescriptor& descriptor : m_PoolDescriptors) {
    if (!descriptor.Template || mPoolsByTemplate.contains(descriptor.Template)) continue;
    auto& pool = mPoolsByTemplate[descriptor.Template];
    pool = std::make_unique<TemplatePool>(this, descriptor);
    pool->Initialize();
  }
}

void Pool::CreateTemplatePool(const TemplatePoolDescriptor& descriptor) {
  if (!descriptor.Template) return;
  auto& pool = mPoolsByTemplate[descriptor.Template];
  if (pool) return pool->Initialize(descriptor);
  pool = std::make_unique<TemplatePool>(this, descriptor);
  pool->Initialize();
  m_PoolDescriptors.push_back(descriptor);
}

bool Pool::Contains(Ref<SceneObject> object) const {
  return object && (mPoolsByTemplate.contains(object->Transform()) || PooledInstance::IsPooled(object));
}

TemplatePool* Pool::GetTemplatePool(Ref<Transform> prefab) {
  if (!prefab) {
    LogError("template cannot be null", this);
    return nullptr;
  }
  auto found = mPoolsByTemplate.find(prefab);
  if (found == mPoolsByTemplate.end()) {
    LogError("No template pool exists for template: " + prefab->object->name, this);
    return nullptr;
  }
  return found->second.get();
}

Ref<Transform> Pool::Spawn(Ref<Transform> prefab) {
  TemplatePool* pool = GetTemplatePool(prefab);
  return pool ? pool->Spawn() : nullptr;
}

void Pool::Despawn(Ref<Transform> instance) {
  if (!instance) return;
  if (Ref<PooledInstance> pooled = instance->object->Get<PooledInstance>()) pooled->Despawn();
}

void Pool::DespawnAll(Ref<Transform> prefab) {
  if (TemplatePool* pool = GetTemplatePool(prefab)) pool->DespawnAll();
}
void Pool::DespawnAll() {
  for (auto& [prefab, pool] : mPoolsByTemplate) pool->DespawnAll();
}

// ---- pools by name

engine::Static<std::unordered_map<std::string, Ref<Pool>>> Pools::mPoolLookup;

Ref<Pool> Pools::Get(const std::string& name) {
  auto found = mPoolLookup.find(name);
  return found == mPoolLookup.end() ? nullptr : found->second;
}

void Pools::Register(Ref<Pool> pool) {
  if (!pool) return;
  Ref<Pool>& entry = mPoolLookup[pool->object->name];
  if (entry && entry != pool) return LogError("A pool with this name already exists", pool.Get());
  entry = pool;
}

void Pools::Deregister(Ref<Pool> pool) {
  std::erase_if(mPoolLookup, [&](auto& entry) { return entry.second == pool; });
}

}  // namespace Norv::Pooling
