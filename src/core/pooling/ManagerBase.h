#pragma once
#include <typeinfo>
#include "core/QuonLog.h"
#include "engine/core/Transform.h"

class PooledManagerBase;

// Base of the managers of cars and track pieces, which create copies of templates as their children.
class ManagerBase : public engine::Component {
 public:
  virtual void ClearObjects() {}
  // Creates a copy of a template. The copy has the template's name.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab) {
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    copy->SetParent(object);
    copy->name = prefab->object->name;
    return copy->Get<T>();
  }
  // Creates a copy of a template that should have a component T, and adds a T if it is missing. The copy's name ends with
  // "(Clone)".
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

// Base of cars and track pieces.
class PooledObject : public engine::Component {
 public:
  virtual void Reset() {}  // restores the initial state

  // ---- not called by the game yet: see PooledManager.h
  void SetContainerPool(engine::Ref<PooledManagerBase> pool) { _containerPool = pool; }
  void destruct();  // returns it to its pool, or destroys it if it has none

 private:
  engine::Ref<PooledManagerBase> _containerPool;
};
