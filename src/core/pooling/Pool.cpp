/*
 * Manages a TemplatePool for each template and makes Pool components available by the name of
 * their object. A Pool registers itself at creation and sets up its described templates then or at
 * a later call of Initialize. Spawning looks up the template's pool, whereas despawning goes
 * through the instance's own PooledInstance. Destruction removes the name and all pooled objects.
 */
#include "core/pooling/Pool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::LogError, engine::Ref, engine::Transform;

namespace Norv::Pooling {

REGISTER(Pool);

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
  // The name goes first, so that Pools no longer hands out this pool while its objects are
  // destroyed.
  Pools::Deregister(this);
  for (auto& [prefab, pool] : mPoolsByTemplate) pool->DestroyAll();
  mPoolsByTemplate.clear();
}

void Pool::Initialize() {
  if (mInitialized) return;
  mInitialized = true;
  // If a template occurs twice, the first descriptor counts. Templates added earlier through
  // CreateTemplatePool are skipped as well.
  for (const TemplatePoolDescriptor& descriptor : m_PoolDescriptors)
    if (descriptor.Template && !mPoolsByTemplate.contains(descriptor.Template)) AddTemplatePool(descriptor);
}

void Pool::CreateTemplatePool(const TemplatePoolDescriptor& descriptor) {
  if (!descriptor.Template) return;
  const auto existing = mPoolsByTemplate.find(descriptor.Template);
  // A template that already has a pool passes the new descriptor to it; m_PoolDescriptors doesn't
  // grow.
  if (existing != mPoolsByTemplate.end()) return existing->second->Initialize(descriptor);
  AddTemplatePool(descriptor);
  m_PoolDescriptors.push_back(descriptor);
}

void Pool::AddTemplatePool(const TemplatePoolDescriptor& descriptor) {
  // Callers must have checked that the template has no entry, since the assignment below would
  // destroy an existing pool.
  auto& pool = mPoolsByTemplate[descriptor.Template];
  pool = std::make_unique<TemplatePool>(this, descriptor);
  pool->Initialize();
}

bool Pool::Contains(Ref<engine::SceneObject> object) const {
  return object && (mPoolsByTemplate.contains(object->Transform()) || PooledInstance::IsPooled(object));
}

// Returns null after logging an error, so callers have to test the result.
TemplatePool* Pool::GetTemplatePool(Ref<Transform> prefab) {
  if (!prefab) {
    LogError("template cannot be null", this);
    return nullptr;
  }
  const auto found = mPoolsByTemplate.find(prefab);
  if (found == mPoolsByTemplate.end()) {
    LogError("No template pool exists for template: " + prefab->object->name, this);
    return nullptr;
  }
  return found->second.get();
}

void Pool::DespawnAll() {
  for (auto& [prefab, pool] : mPoolsByTemplate) pool->DespawnAll();
}

// ---- not called by the game yet

Ref<Transform> Pool::Spawn(Ref<Transform> prefab) {
  TemplatePool* pool = GetTemplatePool(prefab);
  return pool ? pool->Spawn() : nullptr;
}

void Pool::Despawn(Ref<Transform> instance) {
  const Ref<PooledInstance> pooled = instance ? instance->object->Get<PooledInstance>() : nullptr;
  if (pooled) pooled->Despawn();
}

void Pool::DespawnAll(Ref<Transform> prefab) {
  if (TemplatePool* pool = GetTemplatePool(prefab)) pool->DespawnAll();
}

// ---- pools by name

engine::Static<std::unordered_map<std::string, Ref<Pool>>> Pools::mPoolLookup;

Ref<Pool> Pools::Get(const std::string& name) {
  const auto found = mPoolLookup.find(name);
  return found == mPoolLookup.end() ? nullptr : found->second;
}

void Pools::Register(Ref<Pool> pool) {
  if (!pool) return;
  // A new name gets a null entry here, which is filled below. If another pool holds the name, that
  // one keeps it.
  Ref<Pool>& registered = mPoolLookup[pool->object->name];
  if (registered && registered != pool) return LogError("A pool with this name already exists", pool.Get());
  registered = pool;
}

void Pools::Deregister(Ref<Pool> pool) {
  // Compares pools instead of names, so it works even if the object was renamed, and a pool that
  // was refused its name removes nothing.
  std::erase_if(mPoolLookup, [&](const auto& entry) { return entry.second == pool; });
}

}  // namespace Norv::Pooling
