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
  auto free = std::ranges::find_if(pooledObjects, [](auto& copy) { return !copy || !copy->IsSwitchedOn(); });
  if (free == pooledObjects.end()) {
    if (!willGrow) return nullptr;
    free = pooledObjects.insert(free, nullptr);  // a place for a new copy
  }
  if (!*free) *free = pooledObject->Copy(object);  // the place is new, or other code has destroyed the copy there
  (*free)->SetActive(true);
  return *free;
}

void VerySimpleObjectPool::ReleaseAllPooledObjects() {
  for (Ref<SceneObject>& copy : pooledObjects)
    if (copy) copy->SetActive(false);
}
