#pragma once
#include <functional>
#include <stdexcept>
#include <vector>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

// Sets the layer of an object and, with includeChildren, of all its descendants.
class SceneObjectHelpers {
 public:
  static void SetLayer(engine::Ref<engine::SceneObject> parent, int layer, bool includeChildren = true);
};

// Helpers for components and traversals. Most throw std::invalid_argument for a null object.
class SceneObjectExtensions {
  using ObjectRef = engine::Ref<engine::SceneObject>;

 public:
  template <class T> static engine::Ref<T> GetOrAddComponent(ObjectRef sceneObject) {
    ThrowIfNull(sceneObject);
    engine::Ref<T> component = sceneObject->Get<T>();
    return component ? component : sceneObject->Add<T>();
  }

  // Returns a copy of the list of children, for loops that move or destroy them.
  static std::vector<ObjectRef> ChildrenOf(const engine::SceneObject& sceneObject);

  // Calls the action for the object and all its descendants, the last child first. The action may destroy the object that it gets.
  static void Traverse(ObjectRef sceneObject, const std::function<void(ObjectRef)>& action);
  // Works like Traverse, but as a routine, which pauses until the next frame after each maxExecutionTimeMs of work. With 0, it
  // visits all objects at once.
  static engine::Routine TraverseAsync(ObjectRef sceneObject, int maxExecutionTimeMs, std::function<void(ObjectRef)> action);

  // ---- not called by the game yet
  // If the action returns false, TraverseWhere skips the descendants of the object, and TraverseUntil ends the traversal.
  static void TraverseWhere(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action);
  static void TraverseUntil(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action);
  static void SetLayerDeep(ObjectRef sceneObject, int layer) { SceneObjectHelpers::SetLayer(sceneObject, layer); }
  template <class T> static bool HasComponent(ObjectRef sceneObject) {
    ThrowIfNull(sceneObject);
    return bool(sceneObject->Get<T>());
  }
  // Returns the nearest T on the object and its ancestors; null if there is none, or no object. Unlike
  // sceneObject->Get<T>(Scope::Ancestors), it can leave out the object itself (excludeSelf). Inactive objects only count with
  // includeInactive.
  template <class T> static engine::Ref<T> GetComponentInParent(ObjectRef sceneObject, bool includeInactive, bool excludeSelf) {
    ObjectRef current = excludeSelf && sceneObject ? sceneObject->Parent() : sceneObject;
    for (; current; current = current->Parent()) {
      if (!includeInactive && !current->IsActive()) continue;
      if (engine::Ref<T> found = current->Get<T>()) return found;
    }
    return nullptr;
  }

 private:
  class Traversal;
  static void ThrowIfNull(const ObjectRef& sceneObject) {
    if (!sceneObject) throw std::invalid_argument("the scene object is null");
  }
};
