#include "core/Layers.h"
#include "core/Timers.h"
#include "core/motion/Rotate.h"
#include "core/motion/TemplateMotions.h"
#include "tests/World.h"
using namespace engine;

TEST(Motion, FollowsGameTime) {
  SetOrder<Timers>(-100);  // so that the others see the time of the same frame
  SceneObject::Create("timers")->Add<Timers>();
  auto object = SceneObject::Create("object");
  auto switcher = object->Add<LatentLayerSwitcher>();
  switcher->switchToLayer = "EngineGhost";
  auto rotate = object->Add<Rotate>();
  rotate->speed = 90;
  Clock::maxDelta = 1;
  for (int i = 0; i < 10; ++i) RunFrame(0);  // the capped frames
  for (int i = 0; i < 16; ++i) RunFrame(.125);
  EXPECT_EQ(object->layer, Layers::Default) << "exactly 2 s have passed; it waits for more";
  EXPECT_NEAR(object->Transform()->EulerAngles().y, 180, .01f);
  RunFrame(.125);
  EXPECT_EQ(object->layer, Layers::EngineGhost);
}
