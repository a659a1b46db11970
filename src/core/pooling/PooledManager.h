#pragma once
#include <typeinfo>
#include <unordered_set>
#include <vector>
#include "core/QuonLog.h"
#include "engine/core/Transform.h"

class PooledManagerBase;

// Base of managers that create copies of templates as their children.
class ManagerBase : public engine::Component {
 public:
  virtual void ClearObjects() {}
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab) {
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    copy->SetParent(object);
    copy->name = prefab->object->name;
    return copy->Get<T>();
  }
  // For templates that should have a T; adds one if it is missing.
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab) {
    if (!prefab->object->Get<T>())
      QuonLog::LogError("### ERROR: " + engine::ClassName(typeid(T)) + " component not found on " + prefab->object->name +
          ". Added component to attempt crash aversion.");
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    engine::Ref<T> component = copy->Get<T>();
    if (!component) component = copy->Add<T>();
    copy->SetParent(object);
    return component;
  }
};

// Base of race objects that are reused.
class PooledObject : public engine::Component {
 public:
  void SetContainerPool(engine::Ref<PooledManagerBase> pool) { _containerPool = pool; }
  virtual void Reset() {}  // restores the initial state; called twice whenever a pool hands the object out
  void destruct();         // returns it to its pool, or destroys it if it has none

 private:
  engine::Ref<PooledManagerBase> _containerPool;
};

// A pool with a list of objects in use, oldest first, and of free ones. If none is free, it reuses the oldest one.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // parent of the pooled objects
  bool verboseWarningEnabled = true;           // logs when the pool is exhausted

  // Creates a pooled copy. startFree: it waits in the pool; otherwise it counts as in use. Only the first of the two functions adds
  // it to numTotal.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return AddCreated(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {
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

  // ---- not called by the game yet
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
