#include "core/LatentLayerSwitcher.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "core/motion/Rotate.h"
#include "tests/World.h"
using namespace engine;

// Adds the component that measures game time, and runs the first 10 frames after loading, whose duration it limits.
static void StartTimers() {
  SetOrder<Timers>(-100);  // so that other components see the time of the same frame
  SceneObject::Create("timers")->Add<Timers>();
  Clock::maxDelta = 1;  // s; frames of .125 s aren't shortened
  for (int i = 0; i < 10; ++i) RunFrame(0);
}

TEST(LatentLayerSwitcher, SwitchesAfterItsDelay) {
  StartTimers();
  auto switcher = SceneObject::Create("object")->Add<LatentLayerSwitcher>();
  switcher->switchAfterSeconds = 2;
  switcher->switchToLayer = "EngineGhost";
  for (int i = 0; i < 16; ++i) RunFrame(.125);
  EXPECT_EQ(switcher->object->layer, Layers::Default) << "it has to wait for more than 2 s";
  RunFrame(.125);
  EXPECT_EQ(switcher->object->layer, Layers::EngineGhost);
}

TEST(Rotate, TurnsAtItsSpeed) {
  Clock::maxDelta = 1;
  auto rotate = SceneObject::Create("object")->Add<Rotate>();
  rotate->speed = 90;
  for (int i = 0; i < 16; ++i) RunFrame(.125);
  EXPECT_NEAR(rotate->object->Transform()->EulerAngles().y, 180, .01f);
}
