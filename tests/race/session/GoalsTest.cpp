// What a player must achieve to win a race.
#include <gtest/gtest.h>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/race/RaceBench.h"
using Goals = LevelGoalCheck;
using enum ENGINESTATE;

// Starts a race in which the player must finish first, unless setGoal changes that.
static void StartRace(RaceBench& bench, const std::function<void(DRace&)>& setGoal) {
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // otherwise the first races couldn't be lost
  bench.rules.requiredPlacement = 1;
  setGoal(bench.rules);
  Goals::SetGoalParams(&bench.rules);
  bench.AddPlayer("civic");
}

static void FinishAt(int placement) { Goals::ReachedNode(placement); }

// Most races are decided at the finish, and some before it.
TEST(Goals, DecideHowARaceEnds) {
  const struct {
    const char* description;
    std::function<void(DRace&)> setGoal;
    std::function<void()> drive;
    int placement;  // the player's place at the finish; 0: still on the way
    ENGINESTATE expectedState;
  } cases[] = {
      {"second, as required", [](DRace& race) { race.requiredPlacement = 2; }, [] {}, 2, wonLevel},
      {"third, but second required", [](DRace& race) { race.requiredPlacement = 2; }, [] {}, 3, lostLevel},
      {"flew enough, but hasn't finished", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(6); }, 0, running},
      {"flew enough", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(6); }, 1, wonLevel},
      {"flew too little", [](DRace& race) { race.requiredAirTime = 5; }, [] { Goals::AddAirTime(4); }, 1, lostLevel},
      {"destroyed enough", [](DRace& race) { race.destructionTarget = 90; }, [] { Goals::AddDestructionPoints(90); }, 1, wonLevel},
      {"destroyed too little", [](DRace& race) { race.destructionTarget = 90; }, [] { Goals::AddDestructionPoints(9); }, 1,
          lostLevel},
      {"15 % damage, 20 % allowed", [](DRace& race) { race.damageLimit = .2f; }, [] { Goals::AddPlayerDamage(15); }, 1, wonLevel},
      {"25 % damage, 20 % allowed", [](DRace& race) { race.damageLimit = .2f; }, [] { Goals::AddPlayerDamage(25); }, 0, lostLevel},
  };
  for (const auto& [description, setGoal, drive, placement, expectedState] : cases) {
    SCOPED_TRACE(description);
    engine::Reset();  // clears all global state, as between two tests
    RaceBench bench;
    StartRace(bench, setGoal);
    bench.Run(.1f);
    ASSERT_EQ(bench.race->EngineState(), running);
    drive();
    if (placement) FinishAt(placement);
    bench.Run(.1f);
    EXPECT_EQ(bench.race->EngineState(), expectedState);
  }
}

TEST(Goals, CountThePlayersAirTime) {
  RaceBench bench;
  StartRace(bench, [](DRace& race) { race.requiredAirTime = 1.5f; });
  bench.player->object->Transform()->SetPosition({0, 30, 0});
  bench.Run(2.2f);  // the fall takes longer than 1.5 s
  FinishAt(1);
  bench.Run(.1f);
  EXPECT_EQ(bench.race->EngineState(), wonLevel);
}

TEST(Goals, CountThePlayersDamageButNotThatOfRivals) {
  RaceBench bench;
  StartRace(bench, [](DRace& race) { race.damageLimit = .2f; });
  bench.AddRival("civic", {0, 0, 40}, {.isTarget = false})->ApplyDamage(25);
  bench.Run(.1f);
  EXPECT_EQ(bench.race->EngineState(), running);
  bench.player->ApplyDamage(25);
  bench.Run(.1f);
  EXPECT_EQ(bench.race->EngineState(), lostLevel);
}

TEST(Goals, ASurvivalRaceIsWonAfterItsSurvivalTime) {
  RaceBench bench;
  StartRace(bench, [](DRace& race) {
    race.raceMode = DRace::eRaceMode::Survival;
    race.requiredPlacement = 0;
    race.survivalTime = 3;
  });
  bench.Run(2.5f);
  EXPECT_EQ(bench.race->EngineState(), running);
  bench.Run(1);
  EXPECT_EQ(bench.race->EngineState(), wonLevel);
}
