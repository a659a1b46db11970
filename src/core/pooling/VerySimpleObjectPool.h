#pragma once
#include <vector>
#include "engine/core/Scene.h"

// Keeps copies of an object for reuse, as children of its own object. Inactive copies are free: switch a copy off to give it back.
class VerySimpleObjectPool : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> pooledObject;  // the object to copy; the pool switches it off
  int pooledAmount = 2;                           // initial number of copies
  bool willGrow = true;                           // creates another copy if none is free

  // Returns an active copy; null if all are in use and the pool can't grow, or without a pooledObject.
  engine::Ref<engine::SceneObject> GetPooledObject();
  template <class T> engine::Ref<T> GetPooledObject() {
    engine::Ref<engine::SceneObject> object = GetPooledObject();
    return object ? object->Get<T>() : nullptr;
  }
  template <class T> std::vector<engine::Ref<T>> GetActiveObjects() {
    std::vector<engine::Ref<T>> active;
    for (auto& copy : pooledObjects)
      if (copy && copy->IsSwitchedOn())
        if (engine::Ref<T> component = copy->Get<T>()) active.push_back(component);
    return active;
  }
  void ReleaseAllPooledObjects();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { InstantiatePooledObjects(); }

 private:
  void InstantiatePooledObjects();

  std::vector<engine::Ref<engine::SceneObject>> pooledObjects;
  bool isInstantiated = false;
};
