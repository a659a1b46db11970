#pragma once
#include <unordered_set>
#include <vector>
#include "core/pooling/ManagerBase.h"
#include "core/pooling/PooledObject.h"

// Base class for managers that pool their objects. Objects in use are listed from the oldest to the newest; if none is free, the
// oldest one is used again. The game has no such manager yet, since it creates cars and track pieces for each race.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // parent of the pooled objects
  bool verboseWarningEnabled = true;           // logs when the pool is exhausted

  // Create a copy of the prefab that belongs to this pool. startFree: the copy waits in the pool; otherwise it is in use at once.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {  // numTotal doesn't count it
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  void AddObjectToPool(engine::Ref<PooledObject> pooled);  // adds an existing object, which is in use until FreeObject
  // Returns a free object, or else the one that has been in use for the longest time. Returns null if the pool is empty, or if the
  // next free object was destroyed: then the next call returns another one.
  template <class T> engine::Ref<T> GetObject() {
    engine::Ref<PooledObject> next = FindOrFreeObject();
    if (!next) return nullptr;
    engine::Ref<T> object = next.As<T>();
    if (object) Activate(next);
    else QuonLog::LogError("DzObjectPool getAvailableObject > couldn't cast  as specified type");
    return object;
  }
  void FreeObject(engine::Ref<PooledObject> pooled);
  void FreeAll();
  void clearPool();  // deactivates all objects and forgets them, without destroying them: they stay children of `container`

  int numAvailable() const { return int(_availableObjects.size()); }
  // Number of objects that were ever added, even if clearPool has forgotten them. Doesn't count copies that were created from a
  // Transform.
  int numTotal() const { return _numTotal; }
  const std::vector<engine::Ref<PooledObject>>& ActiveObjects() const { return _activeObjects; }

 private:
  template <class T> engine::Ref<T> AddCreated(engine::Ref<T> object, bool startFree) {
    Adopt(object);
    if (startFree) FreeObject(object);
    return object;
  }
  void Adopt(engine::Ref<PooledObject> pooled);  // makes the object part of this pool, and lists it as in use
  void FreeOldest();                             // frees the object that has been in use for the longest time
  // Returns the first free object. If there is none, frees the one that has been in use for the longest time. Returns null if the
  // pool is empty, or if the first free object was destroyed.
  engine::Ref<PooledObject> FindOrFreeObject();
  void Activate(engine::Ref<PooledObject> pooled);  // moves a free object to the list of those in use
  void AddToAvailableList(engine::Ref<PooledObject> pooled);
  void RemoveFromAvailableList(engine::Ref<PooledObject> pooled);

  int _numTotal = 0;
  std::vector<engine::Ref<PooledObject>> _activeObjects;
  std::vector<engine::Ref<PooledObject>> _availableObjects;
  std::unordered_set<engine::Ref<PooledObject>> _availableObjectHash;  // the same objects, to find them quickly
};
