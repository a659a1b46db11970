/*
 * Links an instance to the TemplatePool that created it, so that other code can return it without
 * knowing the pool.
 */
#include "core/pooling/PooledInstance.h"
#include "core/pooling/TemplatePool.h"
#include "engine/core/Register.h"

using engine::Ref;

namespace Norv::Pooling {

REGISTER(PooledInstance);

void PooledInstance::Despawn() {
  if (mBound) templatePool->Despawn(Ref<PooledInstance>(this));
}

bool PooledInstance::TryDespawn(Ref<engine::SceneObject> object, DespawnFallbackPolicy fallback) {
  if (!object) return false;
  const Ref<PooledInstance> instance = object->Get<PooledInstance>();
  // An instance that was never bound is treated like an object without a pool, so it gets the
  // fallback.
  if (instance && instance->mBound) {
    instance->Despawn();
    return true;
  }
  if (fallback == DespawnFallbackPolicy::Destroy) object->Destroy();
  if (fallback == DespawnFallbackPolicy::Deactivate) object->SetActive(false);
  return false;
}

void PooledInstance::Bind(Norv::Pooling::TemplatePool* to, Node node) {
  if (mBound) return engine::LogError("Instance is already bound!", this);
  mBound = true;
  templatePool = to;
  // Stays valid while TemplatePool splices the node between its lists, so one Bind is enough.
  PoolNode = node;
}

Pool* PooledInstance::Pool() const { return mBound ? templatePool->Pool() : nullptr; }

}  // namespace Norv::Pooling
