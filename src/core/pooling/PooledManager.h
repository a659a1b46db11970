#pragma once
#include <unordered_set>
#include <vector>
#include "core/pooling/ManagerBase.h"
#include "core/pooling/PooledObject.h"

// Not used by the game yet, which creates its cars and track pieces for each race: a pool of objects, with a list of those in use,
// the oldest first, and of free ones. If none is free, the oldest one is used again.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // parent of the pooled objects
  bool verboseWarningEnabled = true;           // logs when the pool is exhausted

  // Create a pooled copy. startFree: it waits in the pool; otherwise it counts as in use. Only the first of the two functions
  // counts it in numTotal.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {  // doesn't change numTotal
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  void AddObjectToPool(engine::Ref<PooledObject> object);  // counts as in use
  // Returns the next free object. Null if there is none, or if it was destroyed: then the next call returns another one.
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
  void clearPool();  // deactivates all objects and forgets them, without destroying them: they stay children of `container`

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
  void FreeOldest();  // frees the object that has been in use for the longest time
  // The first free object; if there is none, the one that has been in use for the longest time is freed.
  engine::Ref<PooledObject> NextAvailable();
  void Activate(engine::Ref<PooledObject> object);  // moves a free object to the list of those in use
  void AddToAvailableList(engine::Ref<PooledObject> object);
  void RemoveFromAvailableList(engine::Ref<PooledObject> object);

  int _numTotal = 0;
  std::vector<engine::Ref<PooledObject>> _activeObjects;
  std::vector<engine::Ref<PooledObject>> _availableObjects;
  std::unordered_set<engine::Ref<PooledObject>> _availableObjectHash;
};
