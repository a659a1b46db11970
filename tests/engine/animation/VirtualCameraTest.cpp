#include "engine/animation/Impulses.h"
#include "engine/render/Camera.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

// A CameraBrain moves its camera to the active virtual camera with the highest priority.
TEST(VirtualCamera, TheBrainBlendsToTheHighestPriority) {
  auto cameraObject = SceneObject::Create("Camera");
  auto brain = cameraObject->Add<CameraBrain>();
  brain->blendTime = .5f;  // s
  const Ref<Camera> camera = cameraObject->Add<Camera>();
  Make<VirtualCamera>("low");
  auto high = Make<VirtualCamera>("high");
  high->object->Transform()->SetPosition({10, 0, 0});
  high->priority = 20;
  high->lens.fieldOfView = 20;
  high->object->SetActive(false);
  Frames(2);
  EXPECT_EQ(cameraObject->Transform()->Position().x, 0);
  high->object->SetActive(true);
  Play(.26);  // half of the blend
  EXPECT_TRUE(brain->IsBlending());
  EXPECT_GT(cameraObject->Transform()->Position().x, 3);
  EXPECT_LT(cameraObject->Transform()->Position().x, 7);
  Play(.4);
  EXPECT_EQ(cameraObject->Transform()->Position().x, 10);
  EXPECT_EQ(camera->fieldOfView, 20);
}

TEST(VirtualCamera, HandheldNoiseStillMovesAfterAWeek) {
  auto camera = Make<VirtualCamera>("held");
  camera->noise = &NoiseProfile::Handheld();
  for (int hours = 0; hours < 7 * 24; ++hours) camera->Update(3600);  // a float in seconds would no longer change by a frame
  const Vector3 before = camera->State().Position();
  camera->Update(1 / 60.f);
  EXPECT_GT(Distance(camera->State().Position(), before), 0);
}

TEST(CameraImpulses, FadeWithDistanceAndTime) {
  constexpr int channel = 1, otherChannel = 2;
  ImpulseDefinition knock;
  knock.propagationSpeed = 1e6f;  // m/s: the impulse arrives at once
  knock.channel = channel;
  Impulses::Add(knock, {0, 0, 0}, {0, 1, 0});
  Frames(2);
  const float near = std::abs(Impulses::At({1, 0, 0}, channel).y), far = std::abs(Impulses::At({60, 0, 0}, channel).y);
  EXPECT_GT(near, far);
  EXPECT_GT(far, 0);
  EXPECT_EQ(Impulses::At({1, 0, 0}, otherChannel), Vector3(0));
  Play(1);
  EXPECT_EQ(Impulses::At({1, 0, 0}, channel), Vector3(0));
}
