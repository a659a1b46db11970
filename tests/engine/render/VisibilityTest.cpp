#include "engine/render/Camera.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shapes.h"
#include "tests/World.h"
using namespace engine;

// A camera at the origin that looks along z.
struct VisibilityTest : testing::Test {
  Ref<Camera> camera = world::Make<Camera>();

  static Ref<MeshRenderer> AddCube(Vector3 center) {
    const Ref<MeshRenderer> cube = world::Make<MeshRenderer>("cube");
    cube->mesh = CubeMesh();
    cube->object->Transform()->SetPosition(center);
    return cube;
  }
};

// ---- objects

TEST_F(VisibilityTest, ObjectsAreVisibleInFrontOfTheCamera) {
  const Ref<MeshRenderer> ahead = AddCube({0, 0, 10}), behind = AddCube({0, 0, -10});
  EXPECT_TRUE(ahead->IsVisible());
  EXPECT_FALSE(behind->IsVisible());
  camera->object->Transform()->SetEulerAngles({0, 180, 0});
  EXPECT_FALSE(ahead->IsVisible());
  EXPECT_TRUE(behind->IsVisible());
}

TEST_F(VisibilityTest, ObjectsWithAScaleOfZeroAreVisible) {
  const Ref<MeshRenderer> flare = AddCube({1, 0, 10});
  flare->object->Transform()->SetLocalScale(Vector3(0));  // the initial scale of flares
  EXPECT_TRUE(flare->IsVisible());
}

TEST_F(VisibilityTest, DisabledObjectsAreInvisible) {
  const Ref<MeshRenderer> cube = AddCube({0, 0, 10});
  EXPECT_TRUE(cube->IsVisible());
  cube->SetEnabled(false);
  EXPECT_FALSE(cube->IsVisible());
}

TEST_F(VisibilityTest, ObjectsAreInvisibleToACameraThatLeavesOutTheirLayer) {
  constexpr int layer = 5;
  const Ref<MeshRenderer> cube = AddCube({0, 0, 10});
  cube->object->layer = layer;
  EXPECT_TRUE(cube->IsVisible());
  camera->cullingMask = ~(1 << layer);
  EXPECT_FALSE(cube->IsVisible());
}

// ---- culling groups

// A group with a sphere ahead of the camera, a small one behind it, and a distant one. Distances up to 10 m are band 0, up to 100 m
// band 1, and all others band 2. The nearest point of a sphere determines its band.
struct CullingGroupTest : VisibilityTest {
  CullingGroup group;
  std::vector<std::string> reports;

  CullingGroupTest() {
    group.camera = camera;
    group.SetBands({10, 100});
    group.SetSpheres({
        {.center = {0, 0, 14}, .radius = 5},
        {.center = {0, 0, -50}, .radius = 1},
        {.center = {0, 0, 500}, .radius = 1},
    });
    group.changed = {camera.Get(), [this](const CullingGroup::Change& change) {
                       const std::string visibility = change.isVisible ? " visible" : " invisible";
                       reports.push_back(std::to_string(change.index) + visibility + " in band " + std::to_string(change.band));
                     }};
    world::Frames();
  }
};

TEST_F(CullingGroupTest, ReportsNewSpheres) {
  EXPECT_THAT(reports, testing::ElementsAre("0 visible in band 0", "1 invisible in band 1", "2 visible in band 2"));
}

TEST_F(CullingGroupTest, ReportsNothingIfTheCameraRests) {
  reports.clear();
  world::Frames();
  EXPECT_THAT(reports, testing::IsEmpty());
}

TEST_F(CullingGroupTest, ReportsChangesOfVisibilityAndDistance) {
  reports.clear();
  camera->object->Transform()->SetPosition({0, 0, -45});
  world::Frames();
  EXPECT_THAT(reports, testing::ElementsAre("0 visible in band 1", "1 invisible in band 0"));
}
