#pragma once
#include <functional>
#include <stdexcept>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Transform.h"

class SceneObjectHelpers {
 public:
  static void SetLayer(engine::Ref<engine::SceneObject> parent, int layer, bool includeChildren = true);
};

// Helpers for components and traversals. They throw std::invalid_argument for a null object.
class SceneObjectExtensions {
  using Object = engine::Ref<engine::SceneObject>;

 public:
  template <class T> static engine::Ref<T> GetOrAddComponent(Object sceneObject) {
    Check(sceneObject);
    engine::Ref<T> component = sceneObject->Get<T>();
    return component ? component : sceneObject->Add<T>();
  }

  // Returns a copy of the list of children, for loops that move or destroy them.
  static std::vector<Object> ChildrenOf(const engine::SceneObject& sceneObject);

  // Traversals visit the object and all its descendants, the last child first. The action may destroy the visited object.
  static void Traverse(Object sceneObject, const std::function<void(Object)>& action);
  // Works like Traverse, but as a routine, which pauses until the next frame after each maxExecutionTimeMs of work. 0: never pauses
  static engine::Routine TraverseAsync(Object sceneObject, int maxExecutionTimeMs, std::function<void(Object)> action);

  // ---- not called by the game yet
  // If the action returns false, TraverseWhere skips the object's descendants, and TraverseUntil ends.
  static void TraverseWhere(Object sceneObject, const std::function<bool(Object)>& action);
  static void TraverseUntil(Object sceneObject, const std::function<bool(Object)>& action);
  static void SetLayerDeep(Object sceneObject, int layer) { SceneObjectHelpers::SetLayer(sceneObject, layer); }
  template <class T> static bool HasComponent(Object sceneObject) {
    Check(sceneObject);
    return bool(sceneObject->Get<T>());
  }
  // Returns the nearest T on the object and its ancestors, or null. excludeSelf: only on its ancestors. Inactive objects only count
  // with includeInactive.
  template <class T> static engine::Ref<T> GetComponentInParent(Object sceneObject, bool includeInactive, bool excludeSelf) {
    Object current = excludeSelf && sceneObject ? sceneObject->Parent() : sceneObject;
    for (; current; current = current->Parent()) {
      if (!includeInactive && !current->IsActive()) continue;
      if (engine::Ref<T> found = current->Get<T>()) return found;
    }
    return nullptr;
  }

 private:
  static void Check(const Object& sceneObject) {
    if (!sceneObject) throw std::invalid_argument("the scene object is null");
  }
  enum class Next : uint8_t { Descendants, Sibling, End };  // what a traversal visits next
  static void Visit(Object root, const std::function<Next(Object)>& action);
  struct Traversal;
};

// Not used by the game yet: moves an object to its parent's origin, without rotation or scale, during its lifetime.
class TransformResetScope {
 public:
  explicit TransformResetScope(engine::Ref<engine::Transform> transform);
  TransformResetScope(const TransformResetScope&) = delete;
  TransformResetScope& operator=(const TransformResetScope&) = delete;
  ~TransformResetScope() { Dispose(); }
  void Dispose();  // restores the object's pose; further calls do nothing

 private:
  engine::Vector3 position;
  engine::Vector3 scale;
  engine::Quaternion rotation;
  engine::Ref<engine::Transform> transform;
};
