#include "core/pooling/PooledManager.h"

using engine::Ref;

static void Error(const std::string& text) { QuonLog::LogError(text); }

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
    return Error("### added to pool twice, check logic (" + this->object->name);
  if (!container) Error("### pool was not initialized correctly, has no container object (" + this->object->name);
  ++_numTotal;
  AddToActiveList(object);
}

Ref<PooledObject> PooledManagerBase::NextAvailable() {
  if (_availableObjects.empty()) {
    if (verboseWarningEnabled)
      QuonLog::LogWarning(
          "DzObjectPool getAvailableObject > ran out of objects - _activeObjects.Count: " + std::to_string(_activeObjects.size()));
    std::erase_if(_activeObjects, [](auto& object) { return !object; });
    if (!_activeObjects.empty()) _activeObjects.front()->destruct();
    if (_availableObjects.empty()) {
      Error("### PooledManager instance was unable to return an object");
      return nullptr;
    }
  }
  Ref<PooledObject> first = _availableObjects.front();
  if (first) return first;
  QuonLog::LogWarning("DzObjectPool getAvailableObject > pooled object was detroyed externally, removing entry from list");
  _availableObjects.erase(_availableObjects.begin());
  std::erase_if(_availableObjectHash, [](auto& object) { return !object; });
  return nullptr;
}

void PooledManagerBase::Activate(Ref<PooledObject> object) {
  object->Reset();
  RemoveFromAvailableList(object);
  _activeObjects.push_back(object);
  object->Reset();
  object->object->SetActive(true);
}

void PooledManagerBase::FreeObject(Ref<PooledObject> object) {
  if (!object) return Error("DzObjectPool deactivateObject > obj is null");
  object->object->SetActive(false);
  std::erase(_activeObjects, object);
  AddToAvailableList(object);
}

void PooledManagerBase::FreeAll() {
  for (Ref<PooledObject> object : std::exchange(_activeObjects, {})) {
    if (!object) continue;
    object->object->SetActive(false);
    AddToAvailableList(object);
  }
}

void PooledManagerBase::clearPool() {
  for (Ref<PooledObject> object : std::vector(_activeObjects))
    if (object) object->destruct();
  for (Ref<PooledObject> object : std::vector(_availableObjects))
    if (object) object->destruct();
  _activeObjects.clear();
  _availableObjects.clear();
  _availableObjectHash.clear();
}

void PooledManagerBase::AddToAvailableList(Ref<PooledObject> object) {
  if (_availableObjectHash.insert(object).second) _availableObjects.push_back(object);
}
bool PooledManagerBase::RemoveFromAvailableList(Ref<PooledObject> object) {
  return _availableObjectHash.erase(object) && std::erase(_availableObjects, object);
}
