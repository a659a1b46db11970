// How targets are taken down, and what happens to them.
#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/KillZoneAhead.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;

// ---- styles

TEST(Takedown, StyleDependsOnThePositionsOfTheCars) {
  const struct {
    const char* style;
    Vector3 player;
    Vector3 target;
    float playerYaw = 0;  // degrees
    float secondsAfterHit = 0;
  } cases[] = {
      {.style = "rear", .player = {0, 0, -4.5f}, .target = {0, 0, 0}},
      {.style = "side", .player = {2.3f, 0, .5f}, .target = {0, 0, 0}},
      {.style = "tbone", .player = {-3.2f, 0, 0}, .target = {0, 0, 0}, .playerYaw = 90},
      {.style = "dfa", .player = {0, 2, 0}, .target = {0, 0, 0}},  // death from above
      {.style = "midair", .player = {0, 6, -4.5f}, .target = {0, 6, 0}},
      // The player is beside the target, but the hit was too long ago for its direction to count.
      {.style = "rear", .player = {2.3f, 0, .5f}, .target = {0, 0, 0}, .secondsAfterHit = .5f},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.style);
    Reset();
    TakedownRace race;
    const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 40});
    target->HitByPlayer();
    race.Run(each.secondsAfterHit);
    race.Place(race.player, each.player, each.playerYaw);
    race.Place(target, each.target);
    race.Run(.05f);
    target->TakenDown({.playSequence = true});
    target->TakenDown({.playSequence = true});  // a wreck can't be taken down again
    ASSERT_EQ(race.takedowns.size(), 1u);
    ASSERT_EQ(race.takedowns[0].TakedownStyles.size(), 1u);
    EXPECT_EQ(race.takedowns[0].TakedownStyles[0].Type->id, each.style);
  }
}

TEST(Takedown, HasTheStandardStyleIfTheRaceDoesNotDistinguishStyles) {
  TakedownRace race;
  const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 40});
  // Each evaluator adds its style only if the takedown has none yet.
  race.race->TakedownEventManager()->Evaluators = {&StandardTakedown, &StandardTakedown, &RearTakedown};
  target->HitByPlayer();
  target->TakenDown({.playSequence = true});
  ASSERT_EQ(race.takedowns.size(), 1u);
  ASSERT_EQ(race.takedowns[0].TakedownStyles.size(), 1u);
  EXPECT_EQ(race.takedowns[0].TakedownStyles[0].Type->id, "standard");
}

// ---- crashes

TEST(Takedown, WrecksDoNotAccelerate) {
  constexpr float speed = 110;  // m/s
  for (const float yaw : {20.f, 90.f, 135.f}) {
    SCOPED_TRACE(yaw);
    Reset();
    TakedownRace race;
    const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 40});
    race.Run(1);
    target->TakenDown();
    race.Place(target, PositionOf(*target), yaw);
    target->Handling()->SetVelocity({0, 0, speed});
    float maxSpeed = 0;
    for (int frame = 0; frame < 120; ++frame) {
      race.Run(1 / 60.f);
      maxSpeed = std::max(maxSpeed, Magnitude(target->Handling()->velocity()));
    }
    EXPECT_LT(maxSpeed, speed + 1);
  }
}

TEST(Takedown, LandingOnATruckDoesNotThrowThePlayerUp) {
  TakedownRace race;
  const Ref<DriftCar> truck = race.AddRival("truckTrailer", {0, 0, 40}, {.takedownHits = 4});
  race.Run(.5f);
  truck->Handling()->SetVelocity({0, 0, 40});
  race.player->object->Transform()->SetPosition(PositionOf(*truck) + Vector3(0, 4, -4));
  race.Handling().SetVelocity({0, -2, 60});
  const float startHeight = race.Position().y;
  for (int frame = 0; frame < 120; ++frame) {
    race.Run(1 / 60.f);
    ASSERT_LT(race.Position().y, startHeight + 2);
  }
  EXPECT_TRUE(truck->HasBeenHitByPlayer());
}

TEST(Takedown, CountsIfThePlayerPushesATargetOffTheRoad) {
  for (const bool isHitByPlayer : {false, true}) {
    Reset();
    TakedownRace race;
    const Ref<DriftCar> target = race.AddRival("gtx", {0, 0, 40});
    if (isHitByPlayer) target->HitByPlayer();
    AddKillZoneAhead(*target, /*distance=*/0);  // the target touches it at once
    race.Run(.2f);
    EXPECT_TRUE(target->DidCrash);
    EXPECT_EQ(target->DidGetTakenDown, isHitByPlayer);
  }
}

TEST(Takedown, OnlyTargetsThatCrashByThemselvesRespawn) {
  TakedownRace race;
  const Ref<DriftCar> crashed = race.AddRival("gtx", {0, 0, 40});
  const Ref<DriftCar> takenDown = race.AddRival("gtx", {8, 0, 40});
  crashed->Crash();
  takenDown->TakenDown();
  race.Run(1);
  EXPECT_TRUE(crashed->DidCrash);
  EXPECT_TRUE(takenDown->DidCrash);
  race.Run(1.2f);  // targets respawn after two seconds
  EXPECT_FALSE(crashed->DidCrash);
  EXPECT_FALSE(crashed->DidGetTakenDown);
  EXPECT_TRUE(takenDown->DidCrash);
  EXPECT_TRUE(takenDown->DidGetTakenDown);
}

TEST(Takedown, EndsTheTargetsBoost) {
  TakedownRace race;
  const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 1000});
  target->Handling()->RefillBoost(1);
  target->Handling()->TriggerBoost();
  target->ApplyDamage(1000);
  ASSERT_TRUE(target->DidGetTakenDown);
  EXPECT_FALSE(target->Handling()->IsBoosting());
}

// ---- the race

// Steers the player's car into the target until the target is taken down.
static void RamUntilTakenDown(TakedownRace& race, const DriftCar& target) {
  constexpr float gain = 2;  // how strongly the player steers towards the target
  const auto steer = [&] {
    const Vector3 heading = race.player->object->Transform()->Forward();
    // The sum of velocity and heading also has a direction while the car stands still.
    const Vector3 movement = Normalized(race.Handling().velocity() + heading);
    const Vector3 toTarget = Normalized(PositionOf(target) - race.Position());
    race.Controls().Steer(Clamp(gain * Cross(heading + movement, toTarget).y, -1, 1));
    return target.DidGetTakenDown;
  };
  race.RunUntil(steer, /*limit=*/80);
}

TEST(Takedown, AddsTime) {
  TakedownRace race;
  const auto timeLimit = [&] { return race.race->TimeLeft() + race.race->TimeElapsed(); };
  const struct {
    float secondsPerTakedown;
    float addedTime;  // s
  } cases[] = {
      {.secondsPerTakedown = 0, .addedTime = 20},  // the default
      {.secondsPerTakedown = 7, .addedTime = 7},
  };
  for (const auto& [secondsPerTakedown, addedTime] : cases) {
    race.rules.secondsPerTakedown = secondsPerTakedown;
    const float previousLimit = timeLimit();
    race.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    EXPECT_EQ(timeLimit(), previousLimit + addedTime);
  }
}

TEST(Takedown, EnoughTakedownsWinTheRace) {
  TakedownRace race(/*required=*/2);
  const Ref<DriftCar> first = race.AddRival("gtx", {-3, 0, 40});
  const Ref<DriftCar> second = race.AddRival("skylineR34", {3, 0, 70});
  RamUntilTakenDown(race, *first);
  ASSERT_TRUE(first->DidGetTakenDown);
  EXPECT_EQ(race.race->EngineState(), ENGINESTATE::running);
  RamUntilTakenDown(race, *second);
  ASSERT_TRUE(second->DidGetTakenDown);
  race.Run(.1f);
  EXPECT_EQ(race.race->EngineState(), ENGINESTATE::wonLevel);
  EXPECT_EQ(LevelGoalCheck::NumTakedowns(), 2);
  // The results screen pays cash for this statistic.
  EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Takedowns()), 2);
  EXPECT_EQ(race.race->TakedownEventManager()->Scores()->TotalTakedownCount(), 2);
  EXPECT_EQ(race.race->CarManager()->HowManyRivalCars(), 0);
}

TEST(Takedown, TargetsOfEndlessRacesBecomeStrongerThanThePlayersCar) {
  TakedownRace race;
  DEndlessTakedown rules;
  DGameMode mode;
  race.rules.endlessTakedownMode = &rules;
  race.rules.gameMode = &mode;
  race.rules.raceMode = DRace::eRaceMode::Takedown;
  race.rules.isEndless = true;
  const Ref<DriftCar> target = race.AddRival("skylineR34", {0, 0, 1000});
  int previousPI = 0;
  for (const int targetsSoFar : {1, 10, 20, 30, 40}) {
    target->SetOpponentStats(targetsSoFar, /*hits=*/1, target->carUpgradeData);
    EXPECT_GT(target->PI(), previousPI);
    previousPI = target->PI();
    EXPECT_EQ(target->PI() > race.player->PI(), targetsSoFar > 10) << "only later targets may be stronger than the player";
  }
}
