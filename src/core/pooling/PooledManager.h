#pragma once
#include <unordered_set>
#include "core/QuonLog.h"
#include "engine/core/Transform.h"

class PooledManagerBase;

// Base of managers that place copies of templates below themselves.
class ManagerBase : public engine::Component {
 public:
  virtual void ClearObjects() {}
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab) {
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    copy->SetParent(object);
    copy->name = prefab->object->name;
    return copy->Get<T>();
  }
  // Of an object that should have a T; gets one if it has not.
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab) {
    if (!prefab->object->Get<T>())
      QuonLog::LogError("### ERROR: " + engine::ClassName(typeid(T)) + " component not found on " + prefab->object->name +
          ". Added component to attempt crash aversion.");
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    engine::Ref<T> part = copy->Get<T>();
    if (!part) part = copy->Add<T>();
    copy->SetParent(object);
    return part;
  }
};

// Base of race objects that are used again and again.
class PooledObject : public engine::Component {
 public:
  void SetContainerPool(engine::Ref<PooledManagerBase> pool) { _containerPool = pool; }
  virtual void Reset() {}  // when a pool hands it out, twice; brings everything back to its start
  void destruct();         // back to its pool; without one, destroyed

 private:
  engine::Ref<PooledManagerBase> _containerPool;
};

// Keeps objects for reuse: handed-out ones, oldest first, and free ones. When none is free, the oldest comes back.
class PooledManagerBase : public ManagerBase {
 public:
  engine::Ref<engine::SceneObject> container;  // they stand below it
  bool verboseWarningEnabled = true;           // says when it runs dry

  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab, bool startFree) {
    ++_numTotal;
    return Take(ManagerBase::createObj<T>(prefab), startFree);
  }
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab, bool startFree) {
    return Take(ManagerBase::createObj<T>(prefab), startFree);
  }
  void AddObjectToPool(engine::Ref<PooledObject> object);  // as handed out
  template <class T> engine::Ref<T> GetObject() {
    engine::Ref<PooledObject> next = NextAvailable();
    if (!next) return nullptr;
    engine::Ref<T> object = next.As<T>();
    if (object) HandOut(next);
    else QuonLog::LogError("DzObjectPool getAvailableObject > couldn't cast  as specified type");
    return object;
  }
  void FreeObject(engine::Ref<PooledObject> object);
  void FreeAll();
  void clearPool();

  int numAvailable() const { return int(_availableObjects.size()); }
  int numTotal() const { return _numTotal; }
  const std::vector<engine::Ref<PooledObject>>& ActiveObjects() const { return _activeObjects; }

 private:
  template <class T> engine::Ref<T> Take(engine::Ref<T> object, bool startFree) {
    Place(object);
    if (startFree) FreeObject(object);
    return object;
  }
  void Place(engine::Ref<PooledObject> object);
  engine::Ref<PooledObject> NextAvailable();  // the first free one, after recycling if need be
  void HandOut(engine::Ref<PooledObject> object);
  void AddToAvailableList(engine::Ref<PooledObject> object);
  bool RemoveFromAvailableList(engine::Ref<PooledObject> object);

  int _numTotal = 0;
  std::vector<engine::Ref<PooledObject>> _activeObjects, _availableObjects;
  std::unordered_set<engine::Ref<PooledObject>> _availableObjectHash;
};
