/*
 * Hands out copies of one object and uses their active state as the only record of which are free.
 * A caller returns a copy by switching it off. The first request creates the copies if that hasn't
 * happened yet.
 */
#include "core/pooling/VerySimpleObjectPool.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::Ref, engine::SceneObject;

REGISTER(VerySimpleObjectPool);

void VerySimpleObjectPool::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(pooledObject);
  FIELD(pooledAmount);
  FIELD(willGrow);
}

void VerySimpleObjectPool::InstantiatePooledObjects() {
  // Without a template the flag stays false, so a later call can still create the copies.
  if (!pooledObject || isInstantiated) return;
  isInstantiated = true;
  for (int i = 0; i < pooledAmount; ++i) {
    pooledObjects.push_back(pooledObject->Copy(object));
    pooledObjects.back()->SetActive(false);
  }
  pooledObject->SetActive(false);
}

Ref<SceneObject> VerySimpleObjectPool::GetPooledObject() {
  if (!pooledObject) return nullptr;
  InstantiatePooledObjects();
  for (Ref<SceneObject>& copy : pooledObjects) {
    if (!copy) copy = pooledObject->Copy(object);  // replaces a copy that other code has destroyed
    else if (copy->IsSwitchedOn()) continue;
    copy->SetActive(true);
    return copy;
  }
  if (!willGrow) return nullptr;
  // The new copy stays in the pool: if pooledAmount is 2 and both are in use, a third request
  // leaves 3 copies for later ones.
  pooledObjects.push_back(pooledObject->Copy(object));
  pooledObjects.back()->SetActive(true);
  return pooledObjects.back();
}

void VerySimpleObjectPool::ReleaseAllPooledObjects() {
  for (const Ref<SceneObject>& copy : pooledObjects)
    if (copy) copy->SetActive(false);
}
