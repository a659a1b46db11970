// What takedowns contribute to the race: time, and in the end the victory.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {
struct TakedownGoal : testing::Test, TakedownRace {
  using TakedownRace::Run;  // testing::Test has a private function of the same name

  TakedownGoal() : TakedownRace(/*required=*/2) {}

  // Returns how much a takedown extends the time limit, in s.
  float TimeForTakedown() {
    const auto timeLimit = [&] { return race->TimeLeft() + race->TimeElapsed(); };
    const float previousLimit = timeLimit();
    AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    return timeLimit() - previousLimit;
  }

  void SteerTowards(Vector3 position) {
    constexpr float gain = 2;  // how strongly the player steers
    const Vector3 heading = player->object->Transform()->Forward();
    // The sum of velocity and heading also has a direction while the car stands still.
    const Vector3 movement = Normalized(Handling().velocity() + heading);
    const Vector3 toPosition = Normalized(position - Position());
    Controls().Steer(Clamp(gain * Cross(heading + movement, toPosition).y, -1, 1));
  }

  // Drives the player's car into the target until the target is taken down.
  void Ram(const DriftCar& target) {
    const auto steerUntilTakenDown = [&] {
      SteerTowards(PositionOf(target));
      return target.DidGetTakenDown;
    };
    RunUntil(steerUntilTakenDown, /*limit=*/80);
    ASSERT_TRUE(target.DidGetTakenDown);
  }
};
}  // namespace

TEST_F(TakedownGoal, TakedownsAdd20SecondsByDefault) { EXPECT_FLOAT_EQ(TimeForTakedown(), 20); }

TEST_F(TakedownGoal, RacesCanChangeTheAddedTime) {
  rules.secondsPerTakedown = 7;
  EXPECT_FLOAT_EQ(TimeForTakedown(), 7);
}

TEST_F(TakedownGoal, EnoughTakedownsWinTheRace) {
  const Ref<DriftCar> first = AddRival("gtx", {-3, 0, 40});
  const Ref<DriftCar> second = AddRival("skylineR34", {3, 0, 70});
  Ram(*first);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::running);
  Ram(*second);
  Run(.1f);
  EXPECT_EQ(race->EngineState(), ENGINESTATE::wonLevel);
  EXPECT_EQ(race->CarManager()->HowManyRivalCars(), 0);

  // The goal, the scores and the statistics, for which the results screen pays cash, count separately.
  EXPECT_EQ(LevelGoalCheck::NumTakedowns(), 2);
  EXPECT_EQ(race->TakedownEventManager()->Scores()->TotalTakedownCount(), 2);
  EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Takedowns()), 2);
}
