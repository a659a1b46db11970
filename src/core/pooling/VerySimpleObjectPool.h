#pragma once
#include <vector>
#include "engine/core/Scene.h"

// Keeps copies of an object for reuse, as children of its own object. Copies that are switched off are free: switch a copy off to
// return it. For elements of the interface; races use Norv::Pooling::Pool.
class VerySimpleObjectPool : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> pooledObject;  // the object to copy; the pool switches it off
  int pooledAmount = 2;                           // initial number of copies
  bool willGrow = true;                           // creates another copy if none is free

  // Switches a free copy on and returns it. Null if all are in use and the pool can't grow, or without a pooledObject.
  engine::Ref<engine::SceneObject> GetPooledObject();
  template <class T> std::vector<engine::Ref<T>> GetActiveObjects() {
    std::vector<engine::Ref<T>> active;
    for (const engine::Ref<engine::SceneObject>& copy : pooledObjects) {
      if (!copy || !copy->IsSwitchedOn()) continue;
      if (const engine::Ref<T> component = copy->Get<T>()) active.push_back(component);
    }
    return active;
  }
  void ReleaseAllPooledObjects();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { InstantiatePooledObjects(); }

  // ---- not called by the game yet
  template <class T> engine::Ref<T> GetPooledObject() {
    const engine::Ref<engine::SceneObject> copy = GetPooledObject();
    return copy ? copy->Get<T>() : nullptr;
  }

 private:
  void InstantiatePooledObjects();  // creates the initial copies, at the first call only

  std::vector<engine::Ref<engine::SceneObject>> pooledObjects;
  bool isInstantiated = false;
};
