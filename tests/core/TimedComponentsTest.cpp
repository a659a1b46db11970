/*
 * Lets components run for a known simulated time and then checks what they have done to their
 * object.
 */
#include "core/LatentLayerSwitcher.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "core/motion/Rotate.h"
#include "tests/World.h"
using namespace engine;

TEST(LatentLayerSwitcher, SwitchesAfterItsDelay) {
  world::Make<Timers>();
  world::Frames(10, /*elapsed=*/0);  // Timers shortens the first 10 frames

  const Ref<LatentLayerSwitcher> switcher = world::Make<LatentLayerSwitcher>();
  switcher->switchAfterSeconds = 2;
  switcher->switchToLayer = "EngineGhost";
  // 32 frames of 1/16 s reach the limit but don't pass it; the next frame does.
  world::Frames(32, /*elapsed=*/1 / 16.);  // exactly 2 s: binary fractions add up without rounding
  EXPECT_EQ(switcher->object->layer, Layers::Default) << "it has to wait for more than 2 s";
  world::Frames();
  EXPECT_EQ(switcher->object->layer, Layers::EngineGhost);
}

TEST(Rotate, TurnsAtItsSpeed) {
  const Ref<Rotate> rotate = world::Make<Rotate>();
  rotate->speed = 90;
  world::Play(/*seconds=*/2);
  // 90 degrees per second for 2 s give 180 about the y axis.
  EXPECT_NEAR(rotate->object->Transform()->EulerAngles().y, 180, .01f);
}
