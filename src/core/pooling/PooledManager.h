#pragma once
#include <unordered_set>
#include <vector>
#include "core/pooling/ManagerBase.h"

// Not used by the game yet, which creates its cars and track pieces for each race: a pool of objects, with a list of those in use,
// the oldest first, and of free ones. If none is free, the oldest one is used again.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // parent of the pooled objects
  bool verboseWarningEnabled = true;           // logs when the pool is exhausted

  // Create a pooled copy. startFree: it waits in the pool; otherwise it counts as in use.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {  // doesn't change numTotal
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  void AddObjectToPool(engine::Ref<PooledObject> object);  // counts as in use
  template <class T> engine::Ref<T> GetObject() {
    engine::Ref<PooledObject> next = NextAvailable();
    if (!next) return nullptr;
    engine::Ref<T> object = next.As<T>();
    if (object) Activate(next);
    else QuonLog::LogError("DzObjectPool getAvailableObject > couldn't cast  as specified type");
    return object;
  }
  void FreeObject(engine::Ref<PooledObject> object);
  void FreeAll();
  void clearPool();  // deactivates all objects and forgets them, without destroying them

  int numAvailable() const { return int(_availableObjects.size()); }
  int numTotal() const { return _numTotal; }  // all that were ever added, even if forgotten since
  const std::vector<engine::Ref<PooledObject>>& ActiveObjects() const { return _activeObjects; }

 private:
  template <class T> engine::Ref<T> AddCreated(engine::Ref<T> object, bool startFree) {
    AddToActiveList(object);
    if (startFree) FreeObject(object);
    return object;
  }
  void AddToActiveList(engine::Ref<PooledObject> object);
  engine::Ref<PooledObject> NextAvailable();  // the first free object, after recycling one if necessary
  void Activate(engine::Ref<PooledObject> object);
  void AddToAvailableList(engine::Ref<PooledObject> object);
  bool RemoveFromAvailableList(engine::Ref<PooledObject> object);

  int _numTotal = 0;
  std::vector<engine::Ref<PooledObject>> _activeObjects;
  std::vector<engine::Ref<PooledObject>> _availableObjects;
  std::unordered_set<engine::Ref<PooledObject>> _availableObjectHash;
};
