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

static void CheckAction(bool isGiven) {
  if (!isGiven) throw std::invalid_argument("a traversal needs an action");
}

void SceneObjectExtensions::Traverse(Object sceneObject, const std::function<void(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Traversal traversal(sceneObject);
  while (Object current = traversal.Next()) {
    action(current);
    traversal.AddChildren(current);
  }
}
void SceneObjectExtensions::TraverseWhere(Object sceneObject, const std::function<bool(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Traversal traversal(sceneObject);
  while (Object current = traversal.Next())
    if (action(current)) traversal.AddChildren(current);
}
void SceneObjectExtensions::TraverseUntil(Object sceneObject, const std::function<bool(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Traversal traversal(sceneObject);
  while (Object current = traversal.Next()) {
    if (!action(current)) return;
    traversal.AddChildren(current);
  }
}

engine::Routine SceneObjectExtensions::TraverseAsync(
    Object sceneObject, int maxExecutionTimeMs, std::function<void(Object)> action) {
  using namespace std::chrono;
  Check(sceneObject);
  CheckAction(bool(action));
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
void SceneObjectExtensions::SetLayerDeep(Object sceneObject, int layer) { SceneObjectHelpers::SetLayer(sceneObject, layer); }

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
