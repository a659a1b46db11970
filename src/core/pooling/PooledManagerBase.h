#pragma once
#include <unordered_set>
#include <vector>
#include "core/pooling/ManagerBase.h"
#include "core/pooling/PooledObject.h"

// Not used by the game yet: base of managers that use their objects again. If no object is available, the one that has been in use
// for the longest time is reused.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // parent of the pooled objects
  bool verboseWarningEnabled = true;           // logs when no object is available

  // ---- adding objects
  // Both functions copy a template: see ManagerBase. startFree: the copy is available; otherwise it is in use at once.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {  // numTotal doesn't count it
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  void AddObjectToPool(engine::Ref<PooledObject> pooled);  // adds an existing object, which is in use until FreeObject

  // ---- using them
  // Returns null if the pool is empty, or if the next object was destroyed: then the next call returns another one.
  template <class T> engine::Ref<T> GetObject() {
    if (_availableObjects.empty()) FreeOldest();
    const engine::Ref<PooledObject> next = FirstAvailable();
    if (!next) return nullptr;
    const engine::Ref<T> object = next.As<T>();
    if (object) Activate(next);
    else QuonLog::LogError("DzObjectPool getAvailableObject > couldn't cast  as specified type");
    return object;
  }
  void FreeObject(engine::Ref<PooledObject> pooled);
  void FreeAll();
  void clearPool();  // removes all objects from the pool; they stay in the container, switched off

  // ---- state
  const std::vector<engine::Ref<PooledObject>>& ActiveObjects() const { return _activeObjects; }  // the oldest first
  int numAvailable() const { return int(_availableObjects.size()); }
  int numTotal() const { return _numTotal; }  // number of objects that were ever added, even if clearPool has removed them

 private:
  template <class T> engine::Ref<T> AddCreated(engine::Ref<T> object, bool startFree) {
    Adopt(object);
    if (startFree) FreeObject(object);
    return object;
  }
  void Adopt(engine::Ref<PooledObject> pooled);  // makes the object part of this pool, and lists it as in use

  void FreeOldest();
  engine::Ref<PooledObject> FirstAvailable();  // logs and returns null if no object is available, or the first was destroyed
  void Activate(engine::Ref<PooledObject> pooled);
  void AddToAvailableList(engine::Ref<PooledObject> pooled);
  void RemoveFromAvailableList(engine::Ref<PooledObject> pooled);

  int _numTotal = 0;
  std::vector<engine::Ref<PooledObject>> _activeObjects;  // in use, the oldest first
  std::vector<engine::Ref<PooledObject>> _availableObjects;
  std::unordered_set<engine::Ref<PooledObject>> _availableObjectHash;  // the same objects, to find them quickly
};
