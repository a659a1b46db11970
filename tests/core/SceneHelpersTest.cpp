#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/extensions/ImageExtensions.h"
#include "core/extensions/RenderBounds.h"
#include "core/extensions/SceneExtensions.h"
#include "core/motion/Rotate.h"
#include "engine/core/Core.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(SceneHelpers, MergesTheBoundsOfRenderers) {
  Owned<Mesh> cube(new Mesh);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f})
      for (float z : {-1.f, 1.f}) cube->vertices.push_back({.position = {x, y, z}});
  cube->Changed();

  auto model = SceneObject::Create("model");
  for (auto [name, x] : {std::pair{"left", -4.f}, {"right", 4.f}, {"left shadow", 50.f}}) {
    auto part = SceneObject::Create(name, model);
    part->Transform()->SetPosition({x, 0, 0});
    part->Add<MeshRenderer>()->mesh = cube.get();
  }
  const Bounds box = ExtensionsSceneObject::GetMergedRenderBounds(model, /*ignoreNameContains=*/{"shadow"});
  EXPECT_LT(Distance(box.Size(), Vector3(10, 2, 2)), .001f);

  model->Child("left shadow")->SetActive(false);
  DzTools::Fit3DModelToFrame(model, 1, 1, /*scaleIfSmaller=*/false);  // twice as deep as requested, so its scale is halved
  EXPECT_FLOAT_EQ(model->Transform()->LocalScale().x, .5f);
}

TEST(SceneHelpers, CopiesAComponentWithItsFields) {
  auto from = SceneObject::Create("from")->Add<Rotate>();
  from->speed = 30;
  from->axis = {1, 0, 0};
  auto to = SceneObject::Create("to");
  Ref<Rotate> copy = DzTools::CopyComponent(from, to);
  EXPECT_EQ(copy->speed, 30);
  from->speed = 40;
  EXPECT_EQ(DzTools::CopyComponent(from, to), copy) << "an existing component is overwritten";
  EXPECT_EQ(copy->speed, 40);
}

TEST(SceneHelpers, BlendsPictures) {
  constexpr uint32_t red = 0xFF0000FF, blue = 0xFFFF0000;  // 0xAABBGGRR
  constexpr uint32_t invisibleRed = 0x000000FF, halfRed = 0x800000FF, faintBlue = 0x40FF0000, purple = 0xFF7F0080;
  auto top = Texture::Create(3, 1), below = Texture::Create(3, 1);
  top->pixels = {red, invisibleRed, halfRed};
  below->pixels = {blue, faintBlue, blue};
  EXPECT_EQ(ImageHelpers::AlphaBlend(*top, *below)->pixels, (std::vector<uint32_t>{red, faintBlue, purple}));
}

// ---- traversals visit the last child first

struct Traversals : testing::Test {
  Ref<SceneObject> root = SceneObject::Create("root");
  Ref<SceneObject> a = SceneObject::Create("A", root), b = SceneObject::Create("B", root), c = SceneObject::Create("C", root);
  Ref<SceneObject> childOfA = SceneObject::Create("A1", a);
  std::string visited;
};

TEST_F(Traversals, TraverseVisitsAllDescendants) {
  SceneObjectExtensions::Traverse(root, [&](Ref<SceneObject> object) { visited += object->name + " "; });
  EXPECT_EQ(visited, "root C B A A1 ");
}

TEST_F(Traversals, TraverseWhereSkipsDescendantsOfRefusedObjects) {
  SceneObjectExtensions::TraverseWhere(root, [&](Ref<SceneObject> object) {
    visited += object->name + " ";
    return object != a;
  });
  EXPECT_EQ(visited, "root C B A ");
}

TEST_F(Traversals, TraverseUntilEndsAtTheFirstRefusedObject) {
  SceneObjectExtensions::TraverseUntil(root, [&](Ref<SceneObject> object) {
    visited += object->name + " ";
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
