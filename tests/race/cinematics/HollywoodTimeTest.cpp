#include <gtest/gtest.h>
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(HollywoodTime, SlowsDownABigJumpButNotTheNextOne) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  const auto leap = [&] {
    bench.player->object->Transform()->SetPosition({0, 12, 0});
    bench.Handling().SetVelocity({0, 6, 50});
    bench.Run(.3f);
    return bench.race->CurrentScriptedSequence();
  };
  bench.Run(12);
  const Ref<ScriptedSequence> shot = leap();
  ASSERT_TRUE(shot);
  EXPECT_LT(Timers::GameTimeScale(), .8f);
  bench.RunUntil([&] { return !bench.race->CurrentScriptedSequence(); });
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  bench.Run(6);
  EXPECT_FALSE(leap());
}

TEST(HollywoodTime, KeepsAJumpingCarInSightInEachShot) {
  constexpr size_t shotCount = 4;
  CameraBench view;
  view.level->hollyWoodChanceMultiplier = 0;  // every jump triggers slow motion
  const auto width = [&] {                    // share of the picture's width
    const Camera& camera = *view.Chase().Camera();
    const Vector3 half = camera.object->Transform()->Right() * .95f, car = view.Position() + Vector3Up * .5f;
    return camera.WorldToViewport(car + half).x - camera.WorldToViewport(car - half).x;
  };
  std::set<ScriptedSequence*> shots;
  for (int leap = 0; leap < 10 && shots.size() < shotCount; ++leap) {
    view.Run(22);
    view.player->object->Transform()->SetPosition({0, 12, 0});
    view.Handling().SetVelocity({0, 6, 85});
    view.Run(.3f);
    const Ref<ScriptedSequence> shot = view.race->CurrentScriptedSequence();
    ASSERT_TRUE(shot);
    if (shot->isHollywoodSequence) shots.insert(shot.Get());  // otherwise it is the hint to boost
    while (view.race->CurrentScriptedSequence()) {
      EXPECT_GT(width(), .03f) << shot->object->name << ' ' << leap << ", progress " << shot->SequenceP();
      view.Run(1 / 60.f);
    }
  }
  EXPECT_EQ(shots.size(), shotCount);
}
