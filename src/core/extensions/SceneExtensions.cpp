/*
 * Sets the layers of scene objects and walks through their trees. The traversals share one scheme:
 * they take an object from a stack, pass it to the action, and push its children only afterwards.
 * This lets the action add, remove or destroy children before they are visited.
 */
#include "core/extensions/SceneExtensions.h"
#include <chrono>

using engine::Ref, engine::SceneObject;

void SceneObjectHelpers::SetLayer(Ref<SceneObject> parent, int layer, bool includeChildren) {
  parent->layer = layer;
  if (includeChildren)
    for (auto& child : parent->Children()) SetLayer(child.get(), layer);
}

std::vector<Ref<SceneObject>> SceneObjectExtensions::ChildrenOf(const SceneObject& sceneObject) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : sceneObject.Children()) children.push_back(child.get());
  return children;
}

// ---- traversals

// The objects that are still to be visited.
class SceneObjectExtensions::Traversal {
 public:
  explicit Traversal(ObjectRef root) : pending{root} { ThrowIfNull(root); }
  bool IsComplete() const { return pending.empty(); }
  ObjectRef TakeNext() {  // skips destroyed objects; null if no other is left
    while (!pending.empty()) {
      const ObjectRef next = pending.back();
      pending.pop_back();
      if (next) return next;
    }
    return nullptr;
  }
  void AddChildren(const ObjectRef& visited) {
    if (!visited) return;  // the action has destroyed the object
    // The stack returns the child pushed last, and its whole subtree comes before its siblings.
    // For a root with the children A and B, the order is root, B, the descendants of B, A.
    for (auto& child : visited->Children()) pending.push_back(child.get());
  }

 private:
  std::vector<ObjectRef> pending;
};

void SceneObjectExtensions::Traverse(ObjectRef sceneObject, const std::function<void(ObjectRef)>& action) {
  Traversal traversal(sceneObject);
  while (const ObjectRef current = traversal.TakeNext()) {
    action(current);
    traversal.AddChildren(current);
  }
}

// The action is taken by value, because a reference could dangle while the routine is paused.
engine::Routine SceneObjectExtensions::TraverseAsync(
    ObjectRef sceneObject, int maxExecutionTimeMs, std::function<void(ObjectRef)> action) {
  using std::chrono::steady_clock;
  const std::chrono::milliseconds maxTime(maxExecutionTimeMs);
  Traversal traversal(sceneObject);
  steady_clock::time_point begin = steady_clock::now();
  while (!traversal.IsComplete()) {
    // The time is checked between objects, so a slow action can exceed the limit. With a limit of
    // 5 ms and actions of 3 ms, the pause comes after the second one.
    if (maxExecutionTimeMs > 0 && steady_clock::now() - begin >= maxTime) {
      co_await engine::NextFrame();
      begin = steady_clock::now();
    }
    // Null if the objects that were left have all been destroyed, for example during the pause.
    if (const ObjectRef current = traversal.TakeNext()) {
      action(current);
      traversal.AddChildren(current);
    }
  }
}

// ---- not called by the game yet

void SceneObjectExtensions::TraverseWhere(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action) {
  Traversal traversal(sceneObject);
  while (const ObjectRef current = traversal.TakeNext())
    if (action(current)) traversal.AddChildren(current);
}

void SceneObjectExtensions::TraverseUntil(ObjectRef sceneObject, const std::function<bool(ObjectRef)>& action) {
  Traversal traversal(sceneObject);
  while (const ObjectRef current = traversal.TakeNext()) {
    if (!action(current)) return;
    traversal.AddChildren(current);
  }
}
