#include "core/extensions/SceneExtensions.h"
#include <chrono>

using engine::Ref, engine::SceneObject;

// The objects that a traversal still has to visit. It can be interrupted and resumed.
struct SceneObjectExtensions::Traversal {
  std::vector<Object> pending;
  explicit Traversal(Object root) : pending{root} {}
  Object Next() {  // null when all have been visited
    while (!pending.empty()) {
      Object next = pending.back();
      pending.pop_back();
      if (next) return next;
    }
    return nullptr;
  }
  void AddChildren(const Object& visited) {
    if (visited)
      for (auto& child : visited->Children()) pending.push_back(child.get());
  }
};

std::vector<Ref<SceneObject>> SceneObjectExtensions::ChildrenOf(const SceneObject& sceneObject) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : sceneObject.Children()) children.push_back(child.get());
  return children;
}

void SceneObjectExtensions::Visit(Object root, const std::function<Next(Object)>& action) {
  Check(root);
  Traversal traversal(root);
  while (Object current = traversal.Next()) {
    const Next next = action(current);
    if (next == Next::End) return;
    if (next == Next::Descendants) traversal.AddChildren(current);
  }
}
void SceneObjectExtensions::Traverse(Object sceneObject, const std::function<void(Object)>& action) {
  Visit(sceneObject, [&](Object visited) {
    action(visited);
    return Next::Descendants;
  });
}
void SceneObjectExtensions::TraverseWhere(Object sceneObject, const std::function<bool(Object)>& action) {
  Visit(sceneObject, [&](Object visited) { return action(visited) ? Next::Descendants : Next::Sibling; });
}
void SceneObjectExtensions::TraverseUntil(Object sceneObject, const std::function<bool(Object)>& action) {
  Visit(sceneObject, [&](Object visited) { return action(visited) ? Next::Descendants : Next::End; });
}

engine::Routine SceneObjectExtensions::TraverseAsync(
    Object sceneObject, int maxExecutionTimeMs, std::function<void(Object)> action) {
  using namespace std::chrono;
  Check(sceneObject);
  Traversal traversal(sceneObject);
  auto begin = steady_clock::now();
  while (!traversal.pending.empty()) {
    if (maxExecutionTimeMs > 0 && duration_cast<milliseconds>(steady_clock::now() - begin).count() >= maxExecutionTimeMs) {
      co_await engine::NextFrame();
      begin = steady_clock::now();
    }
    if (Object current = traversal.Next()) {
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

TransformResetScope::TransformResetScope(Ref<engine::Transform> target)
    : position(target->Position()), scale(target->LocalScale()), rotation(target->Rotation()), transform(target) {
  target->SetLocalPosition(engine::Vector3Zero);
  target->SetLocalRotation({1, 0, 0, 0});
  target->SetLocalScale(engine::Vector3One);
}
void TransformResetScope::Dispose() {
  if (transform) {
    transform->SetPositionAndRotation(position, rotation);
    transform->SetLocalScale(scale);
  }
  transform = nullptr;
}
