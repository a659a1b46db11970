#include "engine/render/Camera.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "tests/World.h"
using namespace engine;

static Ref<Camera> Eye() {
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

TEST(Renderer, KnowsWhetherACameraSeesIt) {
  auto camera = Eye();
  auto ahead = CubeAt({0, 0, 10}), behind = CubeAt({0, 0, -10}), tiny = CubeAt({1, 0, 10});
  tiny->object->Transform()->SetLocalScale(Vector3(0));  // flares begin with a scale of 0
  EXPECT_TRUE(ahead->IsVisible());
  EXPECT_TRUE(tiny->IsVisible());
  EXPECT_FALSE(behind->IsVisible());
  camera->object->Transform()->SetEulerAngles({0, 180, 0});
  EXPECT_FALSE(ahead->IsVisible());
  EXPECT_TRUE(behind->IsVisible());
  behind->SetEnabled(false);
  EXPECT_FALSE(behind->IsVisible());
  camera->cullingMask = ~(1 << 5);
  ahead->object->layer = 5;
  camera->object->Transform()->SetEulerAngles({0, 0, 0});
  EXPECT_FALSE(ahead->IsVisible());
}

TEST(Camera, FindsPlacesOnTheScreenAndBack) {
  auto camera = Eye();
  camera->object->Transform()->SetPosition({3, 2, 1});
  camera->object->Transform()->SetEulerAngles({10, 30, 0});
  for (bool orthographic : {false, true}) {
    camera->orthographic = orthographic;
    const Vector3 place = camera->object->Transform()->TransformPoint({0.5f, -0.25f, 8}), seen = camera->WorldToViewport(place);
    EXPECT_NEAR(seen.z, 8, 1e-4);
    EXPECT_GT(seen.x, .5f);
    EXPECT_LT(seen.y, .5f);
    EXPECT_LT(Distance(camera->ViewportToWorld(seen), place), 1e-3f);
    const Camera::Ray ray = camera->ScreenRay(Vector2(camera->WorldToScreen(place)));
    EXPECT_LT(Magnitude(Cross(ray.direction, place - ray.origin)), 1e-3f);
  }
}

TEST(CullingGroup, ReportsChangesOfVisibilityAndDistance) {
  auto camera = Eye();
  std::vector<std::string> told;
  CullingGroup group;
  group.camera = camera;
  group.SetBands({10, 100});
  group.SetSpheres({{{0, 0, 14}, 5}, {{0, 0, -50}, 1}, {{0, 0, 500}, 1}});
  group.SetReference(camera->object->Transform());
  group.changed = {
      camera.Get(), [&](const CullingGroup::Change& c) {
        told.push_back(std::to_string(c.index) + (c.isVisible ? " visible" : " invisible") + " in band " + std::to_string(c.band));
      }};
  world::Frames();
  EXPECT_THAT(told,
      testing::ElementsAre(
          // The nearest point of each sphere determines its band
          "0 visible in band 0", "1 invisible in band 1", "2 visible in band 2"));
  told.clear();
  world::Frames();
  EXPECT_TRUE(told.empty());
  camera->object->Transform()->SetPosition({0, 0, -45});
  world::Frames();
  EXPECT_THAT(told, testing::ElementsAre("0 visible in band 1", "1 invisible in band 0"));
  EXPECT_EQ(group.Find(true), (std::vector<int>{0, 2}));
  EXPECT_EQ(group.Find(false, 0), std::vector<int>{1});
}
