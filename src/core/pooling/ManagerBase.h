#pragma once
#include <typeinfo>
#include "core/QuonLog.h"
#include "engine/core/Transform.h"

// Base of the managers of cars and track pieces, which create copies of templates as their children.
class ManagerBase : public engine::Component {
 public:
  virtual void ClearObjects() {}  // destroys the copies; the base class has none
  // Creates a copy of a template. The copy has the template's name.
  template <class T> engine::Ref<T> createObj(engine::Ref<T> prefab) {
    engine::Ref<engine::SceneObject> copy = prefab->object->Copy();
    copy->SetParent(object);  // keeps its pose in the world
    copy->name = prefab->object->name;
    return copy->Get<T>();
  }
  // Like the above, but for a template that is only known by its Transform. Adds a T if it is missing. The copy's name ends with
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
