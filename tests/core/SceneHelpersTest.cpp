#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/ExtensionsGizmos.h"
#include "core/extensions/ImageExtensions.h"
#include "core/extensions/SceneExtensions.h"
#include "core/motion/LookAt.h"
#include "core/motion/Spinners.h"
#include "core/splines/SplineParticles.h"
#include "engine/core/Core.h"
#include "engine/interface/Graphics.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
using namespace engine;
using namespace Norv::Extensions;

TEST(SceneHelpers, ParticlesFollowASplineByTheirAge) {
  auto object = SceneObject::Create("particles");
  auto spline = SceneObject::Create("spline")->Add<Norv::Splines::BezierSpline>();  // 3 m along x
  spline->object->Transform()->SetPosition({0, 5, 0});
  auto system = object->Add<ParticleSystem>();
  auto along = object->Add<Norv::Splines::SplineParticles>();
  along->m_Spline = spline;
  system->Particles() = {{.position{9, 9, 9}, .startLifetime = 2, .remainingLifetime = 2},
      {.startLifetime = 2, .remainingLifetime = 1}, {.velocity{0, 0, 1}, .startLifetime = 2, .remainingLifetime = 0}};
  along->AfterFrame();
  const Vector3 expected[] = {{0, 5, 0}, {1.5f, 5, 0}, {3, 5, 1}};
  for (int i = 0; i < 3; ++i) EXPECT_LT(Distance(system->Particles()[i].position, expected[i]), .001f) << i;
  along->m_InverseDirection = true;
  along->AfterFrame();
  EXPECT_NEAR(system->Particles()[0].position.x, 3, .001f);
}

TEST(SceneHelpers, MergesTheBoundsOfRenderers) {
  Owned<Mesh> cube(new Mesh);
  for (float x : {-1.f, 1.f})
    for (float y : {-1.f, 1.f})
      for (float z : {-1.f, 1.f}) cube->vertices.push_back({.position = {x, y, z}});
  cube->Changed();

  auto model = SceneObject::Create("model");
  for (auto [name, x] : {std::pair{"left", -4.f}, {"right", 4.f}, {"shadow", 50.f}}) {
    auto part = SceneObject::Create(name, model);
    part->Transform()->SetPosition({x, 0, 0});
    part->Add<MeshRenderer>()->mesh = cube.get();
  }
  const Bounds box = ExtensionsSceneObject::GetMergedRenderBounds(model, /*ignoreNameContains=*/{"hadow"});
  EXPECT_LT(Distance(box.Size(), Vector3(10, 2, 2)), .001f);

  model->Child("shadow")->SetActive(false);
  DzTools::Fit3DModelToFrame(model, 1, 1, false);  // twice as deep as requested, so its scale is halved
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
  auto top = Texture::Create(3, 1), below = Texture::Create(3, 1);
  top->pixels = {0xFF0000FF, 0x000000FF, 0x800000FF};
  below->pixels = {0xFFFF0000, 0x40FF0000, 0xFFFF0000};
  EXPECT_EQ(ImageHelpers::AlphaBlend(*top, *below)->pixels, (std::vector<uint32_t>{0xFF0000FF, 0x40FF0000, 0xFF7F0080}));
}

TEST(SceneHelpers, DrawsArrows) {
  static std::vector<Vector3> points;
  points.clear();
  ExtensionsGizmos::Show = [](const ExtensionsGizmos::Line& line) {
    points.push_back(line.from);
    points.push_back(line.to);
  };
  ExtensionsGizmos::DrawArrow({0, 0, 0}, {0, 0, 10}, {2, 4});
  ExtensionsGizmos::Show = nullptr;
  ASSERT_EQ(points.size(), 10u);
  const Vector3 expected[] = {
      {0, 0, 0}, {0, 0, 8}, {0, 0, 8}, {-1, 0, 6}, {-1, 0, 6}, {1, 0, 6}, {1, 0, 6}, {0, 0, 8}, {1, 0, 0}, {-1, 0, 0}};
  for (int i = 0; i < 10; ++i) EXPECT_LT(Distance(points[i], expected[i]), .001f) << i;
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
