// Hollywood time: jumps are shown in slow motion now and then.
#include <gtest/gtest.h>
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

static constexpr float cooldown = 12;  // s between a jump that was shown and the next one that can be shown

// Throws the car into the air, and returns the sequence that shows the jump, or null.
static Ref<ScriptedSequence> Leap(RaceBench& bench, float speed) {
  bench.player->object->Transform()->SetPosition({0, 12, 0});
  bench.Handling().SetVelocity({0, 6, speed});
  bench.Run(.3f);
  return bench.race->CurrentScriptedSequence();
}

TEST(HollywoodTime, SlowsDownABigJumpButNotTheNextOne) {
  RaceBench bench;
  bench.AddPlayer();
  bench.Run(cooldown);  // the race begins with a cooldown
  ASSERT_TRUE(Leap(bench, /*speed=*/50));
  EXPECT_LT(Timers::GameTimeScale(), .8f);
  bench.RunUntil([&] { return !bench.race->CurrentScriptedSequence(); });
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  bench.Run(cooldown / 2);
  EXPECT_FALSE(Leap(bench, /*speed=*/50));
}

TEST(HollywoodTime, KeepsAJumpingCarInSightInEachShot) {
  constexpr size_t shotCount = 4;   // as many as content/race/RaceShots.cpp defines
  constexpr float carWidth = 1.9f;  // m
  CameraBench view;
  view.level->hollyWoodChanceMultiplier = 0;  // no jump is left out by chance
  std::set<ScriptedSequence*> shots;
  for (int leap = 0; leap < 10 && shots.size() < shotCount; ++leap) {
    view.Run(cooldown + 10);  // 10 s after the cooldown, the slow motion has its full strength
    const Ref<ScriptedSequence> shot = Leap(view, /*speed=*/85);
    ASSERT_TRUE(shot);
    if (shot->isHollywoodSequence) shots.insert(shot.Get());  // the jump can also show the hint to boost
    while (view.race->CurrentScriptedSequence()) {
      EXPECT_GT(WidthInPicture(*view.ChaseCamera().Camera(), view.Position() + Vector3Up * .5f, carWidth), .03f)
          << shot->object->name << ' ' << leap << ", progress " << shot->SequenceP();
      view.Run(1 / 60.f);
    }
  }
  EXPECT_EQ(shots.size(), shotCount);
}
