#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

// ---- positions in the picture, with and without perspective

struct CameraViewTest : testing::TestWithParam<bool> {
  Ref<Camera> camera = world::Make<Camera>();
  Vector3 position;  // 8 m ahead of the camera, to the lower right

  CameraViewTest() {
    camera->orthographic = GetParam();
    const Ref<Transform> transform = camera->object->Transform();
    transform->SetPosition({3, 2, 1});
    transform->SetEulerAngles({10, 30, 0});
    position = transform->TransformPoint({.5f, -.25f, 8});
  }
};
INSTANTIATE_TEST_SUITE_P(Orthographic, CameraViewTest, testing::Bool());

TEST_P(CameraViewTest, ConvertsPositionsToTheViewportAndBack) {
  const Vector3 inViewport = camera->WorldToViewport(position);
  EXPECT_GT(inViewport.x, .5f);
  EXPECT_LT(inViewport.y, .5f);
  EXPECT_NEAR(inViewport.z, 8, 1e-4);
  EXPECT_LT(Distance(camera->ViewportToWorld(inViewport), position), 1e-3f);
}

TEST_P(CameraViewTest, TheRayOfAPixelHitsWhatAppearsThere) {
  const Vector2 pixel(camera->WorldToScreen(position));
  const Camera::Ray ray = camera->ScreenRay(pixel);
  const float distanceFromRay = Magnitude(Cross(ray.direction, position - ray.origin));
  EXPECT_LT(distanceFromRay, 1e-3f);
}

// ---- velocity

// Returns the speed of time in a frame: normal at first, with a short pause, and then decreasing.
static float TimeScaleIn(int frame) {
  const bool isPaused = frame > 10 && frame < 15;
  constexpr float slowest = .06f;
  return isPaused ? 0 : Clamp(float(40 - frame) / 15, slowest, 1);
}

// With a wrong velocity, smoke would briefly be drawn as streaks across the car.
TEST_F(DrawingTest, ACamerasVelocityIsIndependentOfTheTimeScale) {
  constexpr float speed = 80;  // m/s
  const Ref<Camera> camera = AddCamera();
  const Ref<RigidBody> car = camera->object->Add<RigidBody>();
  car->SetUseGravity(false);
  car->SetInterpolated(true);
  car->SetVelocity(Vector3Forward * speed);
  for (int frame = 0; frame < 60; ++frame) {
    Clock::scale = TimeScaleIn(frame);
    Clock::step = std::max(Clock::scale * .02f, .001f);  // as Timers::ScalePhysicsStep sets it in the game
    world::Frames(1, 1 / 60.);
    const bool isInterpolated = frame > 5;  // in the first frames, the car isn't interpolated yet
    if (isInterpolated) {
      EXPECT_NEAR(camera->Velocity().z, speed, 10) << "frame " << frame;
    }
  }
}
