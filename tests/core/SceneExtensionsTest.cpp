/*
 * Checks the three ways of walking through a tree of objects, which differ in what the action's
 * return value does, and a scope that resets a transform for a while. The action runs on an object
 * before its children are visited.
 */
#include <gtest/gtest.h>
#include "core/extensions/SceneExtensions.h"
#include "core/extensions/TransformResetScope.h"
using namespace engine;

// An object with three children and a grandchild. Traversals visit the last child first.
struct Traversals : testing::Test {
  // Members are initialised in the order of their declaration, so each parent exists before its
  // children, and the siblings are created as A, B, C.
  const Ref<SceneObject> root = SceneObject::Create("root");
  const Ref<SceneObject> a = SceneObject::Create("A", root);
  const Ref<SceneObject> childOfA = SceneObject::Create("A1", a);
  const Ref<SceneObject> b = SceneObject::Create("B", root);
  const Ref<SceneObject> c = SceneObject::Create("C", root);
  std::string visited;
};

TEST_F(Traversals, TraverseVisitsAllDescendants) {
  SceneObjectExtensions::Traverse(root, [&](Ref<SceneObject> object) { visited += object->name + " "; });
  EXPECT_EQ(visited, "root C B A A1 ");
}

TEST_F(Traversals, TraverseWhereSkipsTheDescendantsIfTheActionReturnsFalse) {
  SceneObjectExtensions::TraverseWhere(root, [&](Ref<SceneObject> object) {
    visited += object->name + " ";
    // A itself is still visited, because its action has to run to give the answer; only A1 is left
    // out.
    return object != a;
  });
  EXPECT_EQ(visited, "root C B A ");
}

TEST_F(Traversals, TraverseUntilEndsIfTheActionReturnsFalse) {
  SceneObjectExtensions::TraverseUntil(root, [&](Ref<SceneObject> object) {
    visited += object->name + " ";
    // Here false ends the whole walk, so A isn't reached although it is no descendant of B.
    return object != b;
  });
  EXPECT_EQ(visited, "root C B ");
}

TEST(TransformResetScope, RestoresThePoseAtItsEnd) {
  const Ref<Transform> transform = SceneObject::Create("object")->Transform();
  transform->SetLocalPosition({1, 2, 3});
  {
    const TransformResetScope scope(transform);
    EXPECT_EQ(transform->LocalPosition(), Vector3Zero);
  }
  EXPECT_EQ(transform->LocalPosition(), Vector3(1, 2, 3));
}
