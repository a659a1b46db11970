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
  for (int i = 0; i < pooledAmount; ++i) pooledObjects.push_back(CreateCopy(/*active=*/false));
  pooledObject->SetActive(false);
}

Ref<SceneObject> VerySimpleObjectPool::CreateCopy(bool active) {
  Ref<SceneObject> copy = pooledObject->Copy(object);
  copy->SetActive(active);
  return copy;
}

Ref<SceneObject> VerySimpleObjectPool::GetPooledObject() {
  if (!pooledObject) return nullptr;
  InstantiatePooledObjects();
  for (Ref<SceneObject>& copy : pooledObjects) {
    if (!copy) {  // destroyed by its user
      copy = CreateCopy(/*active=*/true);
      return copy;
    }
    if (copy->IsSwitchedOn()) continue;
    copy->SetActive(true);
    return copy;
  }
  return willGrow ? pooledObjects.emplace_back(CreateCopy(/*active=*/true)) : nullptr;
}

void VerySimpleObjectPool::ReleaseAllPooledObjects() {
  for (Ref<SceneObject>& copy : pooledObjects)
    if (copy) copy->SetActive(false);
}
