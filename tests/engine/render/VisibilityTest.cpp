#include "engine/render/Camera.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "tests/World.h"
using namespace engine;

static Ref<Camera> MakeCamera() {
  auto camera = SceneObject::Create("camera")->Add<Camera>();
  camera->object->tag = "MainCamera";
  return camera;
}
static Ref<MeshRenderer> CubeAt(Vector3 place) {
  auto box = SceneObject::Create("box")->Add<MeshRenderer>();
  box->mesh = CubeMesh();
  box->object->Transform()->SetPosition(place);
  return box;
}

TEST(Renderer, IsVisibleInFrontOfTheCamera) {
  auto camera = MakeCamera();
  auto ahead = CubeAt({0, 0, 10}), behind = CubeAt({0, 0, -10}), tiny = CubeAt({1, 0, 10});
  tiny->object->Transform()->SetLocalScale(Vector3(0));  // flares begin with a scale of 0
  EXPECT_TRUE(ahead->IsVisible());
  EXPECT_TRUE(tiny->IsVisible());
  EXPECT_FALSE(behind->IsVisible());
  camera->object->Transform()->SetEulerAngles({0, 180, 0});
  EXPECT_FALSE(ahead->IsVisible());
  EXPECT_TRUE(behind->IsVisible());
}

TEST(Renderer, IsInvisibleWhileDisabled) {
  MakeCamera();
  auto cube = CubeAt({0, 0, 10});
  EXPECT_TRUE(cube->IsVisible());
  cube->SetEnabled(false);
  EXPECT_FALSE(cube->IsVisible());
}

TEST(Renderer, IsInvisibleToACameraThatLeavesOutItsLayer) {
  auto camera = MakeCamera();
  auto cube = CubeAt({0, 0, 10});
  constexpr int layer = 5;
  cube->object->layer = layer;
  EXPECT_TRUE(cube->IsVisible());
  camera->cullingMask = ~(1 << layer);
  EXPECT_FALSE(cube->IsVisible());
}

TEST(CullingGroup, ReportsChangesOfVisibilityAndDistance) {
  auto camera = MakeCamera();
  std::vector<std::string> reports;
  CullingGroup group;
  group.camera = camera;
  group.SetBands({10, 100});
  group.SetSpheres({{{0, 0, 14}, 5}, {{0, 0, -50}, 1}, {{0, 0, 500}, 1}});
  group.changed = {camera.Get(), [&](const CullingGroup::Change& c) {
                     reports.push_back(std::to_string(c.index) + (c.isVisible ? " visible" : " invisible") + " in band " +
                         std::to_string(c.band));
                   }};

  // The nearest point of each sphere determines its band.
  world::Frames();
  EXPECT_THAT(reports, testing::ElementsAre("0 visible in band 0", "1 invisible in band 1", "2 visible in band 2"));

  reports.clear();
  world::Frames();
  EXPECT_TRUE(reports.empty());

  camera->object->Transform()->SetPosition({0, 0, -45});
  world::Frames();
  EXPECT_THAT(reports, testing::ElementsAre("0 visible in band 1", "1 invisible in band 0"));
}
