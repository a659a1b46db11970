#pragma once
#include "engine/core/Scene.h"

// Copies of one object, kept below this one. A copy is free while it is switched off.
class VerySimpleObjectPool : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> pooledObject;  // the template
  int pooledAmount = 2;                           // copies made at first
  bool willGrow = true;                           // another copy is made when none is free

  engine::Ref<engine::SceneObject> GetPooledObject();  // switched on; none when all are in use and it may not grow
  template <class T> engine::Ref<T> GetPooledObject() {
    engine::Ref<engine::SceneObject> object = GetPooledObject();
    return object ? object->Get<T>() : nullptr;
  }
  template <class T> std::vector<engine::Ref<T>> GetActiveObjects() {
    std::vector<engine::Ref<T>> active;
    for (auto& copy : pooledObjects)
      if (copy && copy->IsSwitchedOn())
        if (engine::Ref<T> part = copy->Get<T>()) active.push_back(part);
    return active;
  }
  void ReleaseAllPooledObjects();

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { InstantiatePooledObjects(); }

 private:
  void InstantiatePooledObjects();
  engine::Ref<engine::SceneObject> Copy(bool active);

  std::vector<engine::Ref<engine::SceneObject>> pooledObjects;
  bool made = false;
};
