#include "core/extensions/SceneExtensions.h"
#include <chrono>

using engine::Ref, engine::SceneObject;

// The objects that a traversal still has to visit. It can be interrupted and resumed.
struct SceneObjectExtensions::Walk {
  std::vector<Object> open;
  explicit Walk(Object root) : open{root} {}
  Object Next() {  // null when all have been visited
    while (!open.empty()) {
      Object next = open.back();
      open.pop_back();
      if (next) return next;
    }
    return nullptr;
  }
  void AddChildren(const Object& visited) {
    if (visited)
      for (auto& child : visited->Children()) open.push_back(child.get());
  }
};

static void CheckAction(bool there) {
  if (!there) throw std::invalid_argument("action");
}

void SceneObjectExtensions::Traverse(Object sceneObject, const std::function<void(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Walk walk(sceneObject);
  while (Object at = walk.Next()) {
    action(at);
    walk.AddChildren(at);
  }
}
void SceneObjectExtensions::TraverseWhere(Object sceneObject, const std::function<bool(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Walk walk(sceneObject);
  while (Object at = walk.Next())
    if (action(at)) walk.AddChildren(at);
}
void SceneObjectExtensions::TraverseUntil(Object sceneObject, const std::function<bool(Object)>& action) {
  Check(sceneObject);
  CheckAction(bool(action));
  Walk walk(sceneObject);
  for (Object at; (at = walk.Next()) && action(at);) walk.AddChildren(at);
}

engine::Routine SceneObjectExtensions::TraverseAsync(
    Object sceneObject, int maxExecutionTimeMs, std::function<void(Object)> action) {
  using namespace std::chrono;
  Check(sceneObject);
  CheckAction(bool(action));
  Walk walk(sceneObject);
  auto begin = steady_clock::now();
  while (!walk.open.empty()) {
    if (maxExecutionTimeMs > 0 && duration_cast<milliseconds>(steady_clock::now() - begin).count() >= maxExecutionTimeMs) {
      co_await engine::NextFrame();
      begin = steady_clock::now();
    }
    if (Object at = walk.Next()) {
      action(at);
      walk.AddChildren(at);
    }
  }
}

void SceneObjectHelpers::SetLayer(Ref<SceneObject> parent, int layer, bool includeChildren) {
  parent->layer = layer;
  if (includeChildren)
    for (auto& child : parent->Children()) SetLayer(child.get(), layer, true);
}
void SceneObjectExtensions::SetLayerDeep(Object sceneObject, int layer) { SceneObjectHelpers::SetLayer(sceneObject, layer, true); }

TransformResetScope::TransformResetScope(Ref<engine::Transform> of)
    : position(of->Position()), scale(of->LocalScale()), rotation(of->Rotation()), transform(of) {
  of->SetLocalPosition(engine::Vector3Zero);
  of->SetLocalRotation({1, 0, 0, 0});
  of->SetLocalScale(engine::Vector3One);
}
void TransformResetScope::Dispose() {
  if (transform) {
    transform->SetPositionAndRotation(position, rotation);
    transform->SetLocalScale(scale);
  }
  transform = nullptr;
}
