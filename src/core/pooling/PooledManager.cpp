/*
 * Moves pooled objects between a list of active and a list of available ones. An added object
 * starts as active, and FreeObject makes it available. NextAvailable chooses an object but leaves
 * it in the list; Activate then moves it. The hash has to change together with the available list,
 * since it decides whether an object is added or removed there.
 */
#include "core/pooling/PooledManager.h"

using engine::Ref;

// The messages of this file have fixed texts, some of which name functions by their former names.

void PooledObject::destruct() {
  if (_containerPool) _containerPool->FreeObject(this);
  else object->Destroy();
}

void PooledManagerBase::AddToActiveList(Ref<PooledObject> object) {
  if (container) object->object->SetParent(container);
  object->SetContainerPool(this);
  _activeObjects.push_back(object);
}

void PooledManagerBase::AddObjectToPool(Ref<PooledObject> object) {
  if (std::ranges::find(_activeObjects, object) != _activeObjects.end() || _availableObjectHash.contains(object))
    return QuonLog::LogError("### added to pool twice, check logic (" + this->object->name);
  if (!container) QuonLog::LogError("### pool was not initialized correctly, has no container object (" + this->object->name);
  ++_numTotal;
  AddToActiveList(object);
}

void PooledManagerBase::FreeOldest() {
  if (verboseWarningEnabled)
    QuonLog::LogWarning(
        "DzObjectPool getAvailableObject > ran out of objects - _activeObjects.Count: " + std::to_string(_activeObjects.size()));
  // Destroyed objects have to go first, since destruct is called on the front entry.
  std::erase_if(_activeObjects, [](auto& object) { return !object; });
  // destruct leads back to FreeObject, which makes the object available, so NextAvailable checks
  // the list again. Example: with A and B active and none available, A is freed, and Activate then
  // appends it, which leaves B, A.
  if (!_activeObjects.empty()) _activeObjects.front()->destruct();
}

Ref<PooledObject> PooledManagerBase::NextAvailable() {
  if (_availableObjects.empty()) FreeOldest();
  if (_availableObjects.empty()) {
    QuonLog::LogError("### PooledManager instance was unable to return an object");
    return nullptr;
  }
  Ref<PooledObject> first = _availableObjects.front();
  if (first) return first;
  QuonLog::LogWarning("DzObjectPool getAvailableObject > pooled object was detroyed externally, removing entry from list");
  _availableObjects.erase(_availableObjects.begin());
  std::erase_if(_availableObjectHash, [](auto& object) { return !object; });
  return nullptr;
}

// Resets the object twice: while it still counts as free, and when it is in use.
void PooledManagerBase::Activate(Ref<PooledObject> object) {
  object->Reset();
  RemoveFromAvailableList(object);
  _activeObjects.push_back(object);
  object->Reset();
  object->object->SetActive(true);
}

void PooledManagerBase::FreeObject(Ref<PooledObject> object) {
  if (!object) return QuonLog::LogError("DzObjectPool deactivateObject > obj is null");
  object->object->SetActive(false);
  std::erase(_activeObjects, object);
  AddToAvailableList(object);
}

void PooledManagerBase::FreeAll() {
  // Empties the member before the loop, which runs over the old list and so isn't disturbed by
  // changes to _activeObjects.
  for (Ref<PooledObject> object : std::exchange(_activeObjects, {})) {
    if (!object) continue;
    object->object->SetActive(false);
    AddToAvailableList(object);
  }
}

void PooledManagerBase::clearPool() {
  FreeAll();
  _availableObjects.clear();
  _availableObjectHash.clear();
}

void PooledManagerBase::AddToAvailableList(Ref<PooledObject> object) {
  // Freeing an object twice leaves a single entry, because only a successful insertion into the
  // hash appends it.
  if (_availableObjectHash.insert(object).second) _availableObjects.push_back(object);
}
void PooledManagerBase::RemoveFromAvailableList(Ref<PooledObject> object) {
  if (_availableObjectHash.erase(object)) std::erase(_availableObjects, object);
}
