#include <gtest/gtest.h>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/race/RaceBench.h"
using Goals = LevelGoalCheck;
using engine::Reset;
using enum ENGINESTATE;

// Most races are decided at the finish, and some before it.
TEST(Goals, DecideHowARaceEnds) {
  const struct {
    const char* description;
    std::function<void(DRace&)> setGoal;
    std::function<void()> drive;
    int placement;  // at the finish; 0: still on the way
    ENGINESTATE end;
  } cases[] = {
      {"second of two", [](DRace& race) { race.requiredPlacement = 2; }, [] {}, 2, wonLevel},
      {"third of two", [](DRace& race) { race.requiredPlacement = 2; }, [] {}, 3, lostLevel},
      {"flew enough, but is on the way", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(6); }, 0, running},
      {"flew enough", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(6); }, 1, wonLevel},
      {"flew too little", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(4); }, 1, lostLevel},
      {"broke enough", [](DRace& race) { race.destructionTarget = 90; }, [] { Goals::AddDestructionPoints(90); }, 1, wonLevel},
      {"broke too little", [](DRace& race) { race.destructionTarget = 90; }, [] { Goals::AddDestructionPoints(9); }, 1, lostLevel},
      {"a few scratches", [](DRace& race) { race.damageLimit = .2f; }, [] { Goals::AddPlayerDamage(15); }, 1, wonLevel},
      {"more than a few", [](DRace& race) { race.damageLimit = .2f; }, [] { Goals::AddPlayerDamage(25); }, 0, lostLevel},
  };
  for (const auto& [description, setGoal, drive, placement, end] : cases) {
    SCOPED_TRACE(description);
    Reset();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // otherwise the first races couldn't be lost
    RaceBench bench;
    bench.rules.requiredPlacement = 1;
    setGoal(bench.rules);
    Goals::SetGoalParams(&bench.rules);
    bench.AddPlayer("civic");
    bench.Run(.1f);
    ASSERT_EQ(bench.race->EngineState(), running);
    drive();
    if (placement) Goals::ReachedNode("", placement);
    bench.Run(.1f);
    EXPECT_EQ(bench.race->EngineState(), end);
  }
}

TEST(Goals, CountThePlayersAirTimeAndDamage) {
  const struct {
    const char* description;
    float DRace::*goal;
    float goalValue;
    std::function<void(RaceBench&)> drive;
    ENGINESTATE end;
  } cases[] = {
      {"flew for two seconds", &DRace::requiredAirTime, 1.5f,
          [](RaceBench& bench) {
            bench.player->object->Transform()->SetPosition({0, 30, 0});
            bench.Run(2.2f);
            Goals::ReachedNode("", 1);
          },
          wonLevel},
      {"hit something", &DRace::damageLimit, .2f, [](RaceBench& bench) { bench.player->ApplyDamage(25); }, lostLevel},
      {"a rival hit something", &DRace::damageLimit, .2f,
          [](RaceBench& bench) {
            bench.AddRival("civic", {0, 0, 40}, {.isTarget = false})->ApplyDamage(25);
          },
          running},
  };
  for (const auto& [description, goal, goalValue, drive, end] : cases) {
    SCOPED_TRACE(description);
    Reset();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    RaceBench bench;
    bench.rules.requiredPlacement = 1;
    bench.rules.*goal = goalValue;
    Goals::SetGoalParams(&bench.rules);
    bench.AddPlayer("civic");
    drive(bench);
    bench.Run(.1f);
    EXPECT_EQ(bench.race->EngineState(), end);
  }
}
