#include "engine/render/Camera.h"
#include "tests/World.h"
using namespace engine;

TEST(Camera, FindsPlacesOnTheScreenAndBack) {
  auto camera = world::Make<Camera>();
  camera->object->Transform()->SetPosition({3, 2, 1});
  camera->object->Transform()->SetEulerAngles({10, 30, 0});
  const Vector3 place = camera->object->Transform()->TransformPoint({.5f, -.25f, 8});  // ahead, to the lower right
  for (bool orthographic : {false, true}) {
    camera->orthographic = orthographic;
    const Vector3 seen = camera->WorldToViewport(place);
    EXPECT_NEAR(seen.z, 8, 1e-4);
    EXPECT_GT(seen.x, .5f);
    EXPECT_LT(seen.y, .5f);
    EXPECT_LT(Distance(camera->ViewportToWorld(seen), place), 1e-3f);
    const Camera::Ray ray = camera->ScreenRay(Vector2(camera->WorldToScreen(place)));
    EXPECT_LT(Magnitude(Cross(ray.direction, place - ray.origin)), 1e-3f);
  }
}
