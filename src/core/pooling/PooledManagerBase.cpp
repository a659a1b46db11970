#include "core/pooling/PooledManagerBase.h"

using engine::Ref;

// The texts of the log messages are fixed. Some contain former names: DzObjectPool for PooledManagerBase, getAvailableObject for
// GetObject, and deactivateObject for FreeObject.

// ---- adding objects

void PooledManagerBase::AddObjectToPool(Ref<PooledObject> pooled) {
  if (std::ranges::find(_activeObjects, pooled) != _activeObjects.end() || _availableObjectHash.contains(pooled))
    return QuonLog::LogError("### added to pool twice, check logic (" + object->name);
  if (!container) QuonLog::LogError("### pool was not initialized correctly, has no container object (" + object->name);
  ++_numTotal;
  Adopt(pooled);
}

void PooledManagerBase::Adopt(Ref<PooledObject> pooled) {
  if (container) pooled->object->SetParent(container);
  pooled->SetContainerPool(this);
  _activeObjects.push_back(pooled);
}

// ---- using them

void PooledManagerBase::FreeOldest() {
  if (verboseWarningEnabled)
    QuonLog::LogWarning(
        "DzObjectPool getAvailableObject > ran out of objects - _activeObjects.Count: " + std::to_string(_activeObjects.size()));
  std::erase_if(_activeObjects, [](const auto& pooled) { return !pooled; });
  if (!_activeObjects.empty()) _activeObjects.front()->destruct();  // returns the object to this pool
}

Ref<PooledObject> PooledManagerBase::FirstAvailable() {
  if (_availableObjects.empty()) {
    QuonLog::LogError("### PooledManager instance was unable to return an object");
    return nullptr;
  }
  const Ref<PooledObject> first = _availableObjects.front();
  if (!first) {
    QuonLog::LogWarning("DzObjectPool getAvailableObject > pooled object was detroyed externally, removing entry from list");
    _availableObjects.erase(_availableObjects.begin());
    _availableObjectHash.erase(first);
  }
  return first;
}

// Calls Reset before and after adding the object to the list of active objects, so that subclasses can react to both states.
void PooledManagerBase::Activate(Ref<PooledObject> pooled) {
  pooled->Reset();
  RemoveFromAvailableList(pooled);
  _activeObjects.push_back(pooled);
  pooled->Reset();
  pooled->object->SetActive(true);
}

void PooledManagerBase::FreeObject(Ref<PooledObject> pooled) {
  if (!pooled) return QuonLog::LogError("DzObjectPool deactivateObject > obj is null");
  pooled->object->SetActive(false);
  std::erase(_activeObjects, pooled);
  AddToAvailableList(pooled);
}

void PooledManagerBase::FreeAll() {
  for (const Ref<PooledObject>& pooled : std::exchange(_activeObjects, {}))
    if (pooled) FreeObject(pooled);
}

void PooledManagerBase::clearPool() {
  FreeAll();
  _availableObjects.clear();
  _availableObjectHash.clear();
}

void PooledManagerBase::AddToAvailableList(Ref<PooledObject> pooled) {
  if (_availableObjectHash.insert(pooled).second) _availableObjects.push_back(pooled);
}
void PooledManagerBase::RemoveFromAvailableList(Ref<PooledObject> pooled) {
  if (_availableObjectHash.erase(pooled)) std::erase(_availableObjects, pooled);
}
