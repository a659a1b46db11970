// Hollywood time: high jumps are shown in slow motion now and then.
#include <gtest/gtest.h>
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {
// A car that jumps. Slow motion is never left out by chance.
struct JumpBench : CameraBench {
  static constexpr float cooldown = 12;  // s from the start of the race, or from a shown jump, until a jump can be shown
  JumpBench() { level->hollyWoodChanceMultiplier = 0; }

  // Throws the car into the air, and returns the sequence that shows the jump, or null. speed: m/s
  Ref<ScriptedSequence> Jump(float speed) {
    constexpr float height = 12;  // m; jumps are shown from 10 m on, while the car rises
    player->object->Transform()->SetPosition({0, height, 0});
    Handling().SetVelocity({0, 6, speed});
    Run(.3f);
    return race->CurrentScriptedSequence();
  }
};
}  // namespace

TEST(HollywoodTime, SlowsDownAHighJumpButNotTheNextOne) {
  JumpBench bench;
  bench.Run(bench.cooldown);
  ASSERT_TRUE(bench.Jump(/*speed=*/50));
  EXPECT_LT(Timers::GameTimeScale(), .8f);
  bench.RunUntil([&] { return !bench.race->CurrentScriptedSequence(); });
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  bench.Run(bench.cooldown / 2);
  EXPECT_FALSE(bench.Jump(/*speed=*/50));
}

// Checks that the picture always shows the jumping car in a sufficient size, until the sequence ends.
static void ExpectCarInSight(JumpBench& bench, const ScriptedSequence& shot) {
  constexpr float carWidth = 1.9f;  // m
  while (bench.race->CurrentScriptedSequence()) {
    const Vector3 car = bench.Position() + Vector3Up * .5f;
    EXPECT_GT(WidthInPicture(*bench.ChaseCamera().Camera(), car, carWidth), .03f)
        << shot.object->name << ", progress " << shot.SequenceP();
    bench.Run(1 / 60.f);
  }
}

TEST(HollywoodTime, KeepsAJumpingCarInSightInEachShot) {
  constexpr size_t shotCount = 4;  // as many as content/race/RaceShots.cpp defines
  constexpr int maxJumps = 10;     // some jumps show the hint to boost instead
  JumpBench bench;
  std::set<ScriptedSequence*> shots;
  for (int jump = 0; jump < maxJumps && shots.size() < shotCount; ++jump) {
    bench.Run(bench.cooldown + 10);  // 10 s after the cooldown, the slow motion has its full strength
    const Ref<ScriptedSequence> shot = bench.Jump(/*speed=*/85);
    ASSERT_TRUE(shot);
    ExpectCarInSight(bench, *shot);
    if (shot->isHollywoodSequence) shots.insert(shot.Get());
  }
  EXPECT_EQ(shots.size(), shotCount);
}
