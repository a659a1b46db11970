#include "core/extensions/SceneExtensions.h"
#include <chrono>

using engine::Ref, engine::SceneObject;

// The objects that a traversal still has to visit. It can be interrupted and resumed.
struct SceneObjectExtensions::Traversal {
  std::vector<ObjectRef> pending;
  explicit Traversal(ObjectRef root) : pending{root} {}
  ObjectRef TakeNext() {  // null when all have been visited
    while (!pending.empty()) {
      ObjectRef next = pending.back();
      pending.pop_back();
      if (next) return next;
    }
    return nullptr;
  }
  void AddChildren(const ObjectRef& visited) {
    if (visited)
      for (auto& child : visited->Children()) pending.push_back(child.get());
  }
};

std::vector<Ref<SceneObject>> SceneObjectExtensions::ChildrenOf(const SceneObject& sceneObject) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : sceneObject.Children()) children.push_back(child.get());
  return children;
}

void SceneObjectExtensions::Visit(ObjectRef root, const std::function<Continuation(ObjectRef)>& action) {
  ThrowIfNull(root);
  Traversal traversal(root);
  while (ObjectRef current = traversal.TakeNext()) {
    const Continuation next = action(current);
    if (next == Continuation::End) return;
    if (next == Continuation::Descendants) traversal.AddChildren(current);
  }
}
void SceneObjectExtensions::Traverse(ObjectRef sceneObject, const std::function<void(ObjectRef)>& action) {
  Visit(sceneObject, [&](ObjectRef visited) {
    action(visited);
    return Continuation::Descendants;
  });
}
void SceneObjectExtensions::TraverseWhere(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action) {
  Visit(sceneObject, [&](ObjectRef visited) { return action(visited) ? Continuation::Descendants : Continuation::Sibling; });
}
void SceneObjectExtensions::TraverseUntil(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action) {
  Visit(sceneObject, [&](ObjectRef visited) { return action(visited) ? Continuation::Descendants : Continuation::End; });
}

// Has the same loop as Visit, which it can't call: a routine can't wait within Visit's action.
engine::Routine SceneObjectExtensions::TraverseAsync(
    ObjectRef sceneObject, int maxExecutionTimeMs, std::function<void(ObjectRef)> action) {
  using namespace std::chrono;
  ThrowIfNull(sceneObject);
  Traversal traversal(sceneObject);
  auto begin = steady_clock::now();
  while (!traversal.pending.empty()) {
    if (maxExecutionTimeMs > 0 && duration_cast<milliseconds>(steady_clock::now() - begin).count() >= maxExecutionTimeMs) {
      co_await engine::NextFrame();
      begin = steady_clock::now();
    }
    if (ObjectRef current = traversal.TakeNext()) {
      action(current);
      traversal.AddChildren(current);
    }
  }
}

void SceneObjectHelpers::SetLayer(Ref<SceneObject> parent, int layer, bool includeChildren) {
  parent->layer = layer;
  if (includeChildren)
    for (auto& child : parent->Children()) SetLayer(child.get(), layer);
}

// Remembers position and rotation in the world, so that they can be restored even if the parent moves meanwhile. The scale is that
// relative to the parent.
TransformResetScope::TransformResetScope(Ref<engine::Transform> target)
    : position(target->Position()), scale(target->LocalScale()), rotation(target->Rotation()), transform(target) {
  target->SetLocalPosition(engine::Vector3Zero);
  target->SetLocalRotation({1, 0, 0, 0});  // no rotation
  target->SetLocalScale(engine::Vector3One);
}
void TransformResetScope::Dispose() {
  if (transform) {
    transform->SetPositionAndRotation(position, rotation);
    transform->SetLocalScale(scale);
  }
  transform = nullptr;
}
