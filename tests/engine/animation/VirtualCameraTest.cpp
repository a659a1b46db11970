#include "engine/animation/VirtualCamera.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

TEST(VirtualCamera, TheBrainBlendsToTheHighestPriority) {
  const Ref<SceneObject> realCamera = SceneObject::Create("Camera");
  const Ref<Camera> camera = realCamera->Add<Camera>();
  const Ref<CameraBrain> brain = realCamera->Add<CameraBrain>();
  brain->blendTime = .5f;  // s
  const auto x = [&] { return realCamera->Transform()->Position().x; };

  Make<VirtualCamera>("low");
  Frames(2);
  EXPECT_EQ(x(), 0);

  auto high = Make<VirtualCamera>("high");
  high->object->Transform()->SetPosition({10, 0, 0});
  high->priority = 20;
  high->lens.fieldOfView = 20;
  Play(.26);  // half of the blend
  EXPECT_TRUE(brain->IsBlending());
  EXPECT_NEAR(x(), 5, 2);
  Play(.4);
  EXPECT_EQ(x(), 10);
  EXPECT_EQ(camera->fieldOfView, 20);
}

// After a week, a time in seconds would be too large for a float to grow by the length of a frame.
TEST(VirtualCamera, HandheldNoiseStillMovesAfterAWeek) {
  auto camera = Make<VirtualCamera>("held");
  camera->noise = &NoiseProfile::Handheld();
  for (int hours = 0; hours < 7 * 24; ++hours) camera->Update(3600);
  const Vector3 before = camera->State().Position();
  camera->Update(1 / 60.f);
  EXPECT_GT(Distance(camera->State().Position(), before), 0);
}
