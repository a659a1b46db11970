#pragma once
#include <stdexcept>
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"
#include "engine/core/Transform.h"

// Walks and look-ups in the scene. A missing object is an invalid argument.
class SceneObjectExtensions {
  using Object = engine::Ref<engine::SceneObject>;

 public:
  template <class T> static engine::Ref<T> GetOrAddComponent(Object sceneObject) {
    Check(sceneObject);
    engine::Ref<T> part = sceneObject->Get<T>();
    return part ? part : sceneObject->Add<T>();
  }
  template <class T> static bool HasComponent(Object sceneObject) {
    Check(sceneObject);
    return bool(sceneObject->Get<T>());
  }
  // The nearest one upwards; on objects that are switched off only with includeInactive.
  template <class T> static engine::Ref<T> GetComponentInParent(Object sceneObject, bool includeInactive, bool excludeSelf) {
    for (Object at = excludeSelf && sceneObject ? sceneObject->Parent() : sceneObject; at; at = at->Parent())
      if (includeInactive || at->IsActive())
        if (engine::Ref<T> found = at->Get<T>()) return found;
    return nullptr;
  }
  static void SetLayerDeep(Object sceneObject, int layer);

  // The object, then all below it, of each the last child first. The action may destroy what it is given. One that
  // answers false keeps Traverse from what is below that object, and ends TraverseUntil.
  static void Traverse(Object sceneObject, const std::function<void(Object)>& action);
  static void TraverseWhere(Object sceneObject, const std::function<bool(Object)>& action);
  static void TraverseUntil(Object sceneObject, const std::function<bool(Object)>& action);
  // Goes on in the next frame once a frame's share of it has taken so long; at 0 it never waits.
  static engine::Routine TraverseAsync(Object sceneObject, int maxExecutionTimeMs, std::function<void(Object)> action);

 private:
  static void Check(const Object& sceneObject) {
    if (!sceneObject) throw std::invalid_argument("sceneObject");
  }
  struct Walk;
};

class SceneObjectHelpers {
 public:
  static void SetLayer(engine::Ref<engine::SceneObject> parent, int layer, bool includeChildren);
};

// While it lives, an object stands unturned and unscaled at its parent's place.
class TransformResetScope {
 public:
  explicit TransformResetScope(engine::Ref<engine::Transform> transform);
  TransformResetScope(const TransformResetScope&) = delete;
  TransformResetScope& operator=(const TransformResetScope&) = delete;
  ~TransformResetScope() { Dispose(); }
  void Dispose();  // puts it back; once

 private:
  engine::Vector3 position, scale;
  engine::Quaternion rotation;
  engine::Ref<engine::Transform> transform;
};
