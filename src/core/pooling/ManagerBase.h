#pragma once
#include <typeinfo>
#include "core/QuonLog.h"
#include "engine/core/Transform.h"

// Base of the managers of cars and track pieces, which create copies of templates as their children.
class ManagerBase : public engine::Component {
 public:
  virtual void ClearObjects() {}  // for managers that can destroy all their copies at once

  // Copies a template. The copy keeps its name.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab) {
    const engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    copy->SetParent(object);
    copy->name = prefab->object->name;
    return copy->Get<T>();
  }

  // Copies a template that may lack a T, and adds a T to the copy if so. The copy's name ends with "(Clone)". Not called by the
  // game yet.
  template <class T> engine::Ref<T> createObj(engine::Ref<engine::Transform> prefab) {
    const engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    engine::Ref<T> component = copy->Get<T>();
    if (!component) {
      QuonLog::LogError("### ERROR: " + engine::ClassName(typeid(T)) + " component not found on " + prefab->object->name +
          ". Added component to attempt crash aversion.");
      component = copy->Add<T>();
    }
    copy->SetParent(object);
    return component;
  }
};
