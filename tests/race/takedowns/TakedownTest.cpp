// Which crashes of targets are takedowns, and what happens to the cars.
#include <gtest/gtest.h>
#include "tests/race/KillZoneAhead.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {
struct Takedown : testing::Test, TakedownRace {
  using TakedownRace::Run;  // testing::Test has a private function of the same name
};
}  // namespace

// ---- what counts as a takedown

TEST_F(Takedown, CountsOnlyOnce) {
  const Ref<DriftCar> target = AddRival("skylineR34", {0, 0, 40});
  target->TakenDown();
  target->TakenDown();
  EXPECT_EQ(takedowns.size(), 1u);
}

TEST_F(Takedown, CountsIfThePlayerPushesATargetOffTheRoad) {
  const Ref<DriftCar> target = AddRival("gtx", {0, 0, 40});
  target->HitByPlayer();
  AddKillZoneAhead(*target, /*distance=*/0);  // the target touches it at once
  Run(.2f);
  EXPECT_TRUE(target->DidCrash);
  EXPECT_TRUE(target->DidGetTakenDown);
}

TEST_F(Takedown, DoesNotCountIfATargetLeavesTheRoadByItself) {
  const Ref<DriftCar> target = AddRival("gtx", {0, 0, 40});
  AddKillZoneAhead(*target, /*distance=*/0);
  Run(.2f);
  EXPECT_TRUE(target->DidCrash);
  EXPECT_FALSE(target->DidGetTakenDown);
}

// ---- the target

TEST_F(Takedown, OnlyTargetsThatCrashByThemselvesRespawn) {
  const Ref<DriftCar> crashed = AddRival("gtx", {0, 0, 40});
  const Ref<DriftCar> takenDown = AddRival("gtx", {8, 0, 40});
  crashed->Crash();
  takenDown->TakenDown();
  Run(1);
  EXPECT_TRUE(crashed->DidCrash);
  EXPECT_TRUE(takenDown->DidCrash);
  Run(1.2f);  // targets respawn after two seconds
  EXPECT_FALSE(crashed->DidCrash);
  EXPECT_TRUE(takenDown->DidCrash);
}

TEST_F(Takedown, EndsTheTargetsBoost) {
  const Ref<DriftCar> target = AddRival("skylineR34", {0, 0, 1000});
  target->Handling()->RefillBoost(1);
  target->Handling()->TriggerBoost();
  target->ApplyDamage(1000);
  ASSERT_TRUE(target->DidGetTakenDown);
  EXPECT_FALSE(target->Handling()->IsBoosting());
}

TEST(TakedownWreck, DoesNotAccelerate) {
  constexpr float speed = 110;                   // m/s
  for (const float yaw : {20.f, 90.f, 135.f}) {  // degrees between the wreck's heading and its movement
    SCOPED_TRACE(yaw);
    Reset();
    TakedownRace bench;
    const Ref<DriftCar> target = bench.AddRival("skylineR34", {0, 0, 40});
    bench.Run(1);
    target->TakenDown();
    bench.Place(target, PositionOf(*target), yaw);
    target->Handling()->SetVelocity({0, 0, speed});
    const auto isFaster = [&] { return Magnitude(target->Handling()->velocity()) > speed + 1; };
    bench.RunUntil(isFaster, /*limit=*/2);
    EXPECT_FALSE(isFaster());
  }
}

// ---- the player

TEST_F(Takedown, LandingOnATruckDoesNotThrowThePlayerUp) {
  const Ref<DriftCar> truck = AddRival("truckTrailer", {0, 0, 40}, {.takedownHits = 4});
  Run(.5f);
  truck->Handling()->SetVelocity({0, 0, 40});
  player->object->Transform()->SetPosition(PositionOf(*truck) + Vector3(0, 4, -4));  // above its rear
  Handling().SetVelocity({0, -2, 60});
  const float startHeight = Position().y;
  const auto isThrownUp = [&] { return Position().y > startHeight + 2; };
  RunUntil(isThrownUp, /*limit=*/2);
  EXPECT_FALSE(isThrownUp());
  EXPECT_TRUE(truck->HasBeenHitByPlayer());
}

// ---- endless races

TEST_F(Takedown, TargetsOfEndlessRacesBecomeStrongerThanThePlayersCar) {
  DEndlessTakedown endlessRules;
  rules.endlessTakedownMode = &endlessRules;
  MakeEndless();
  const Ref<DriftCar> target = AddRival("skylineR34", {0, 0, 1000});
  int previousPI = 0;
  for (const int targetsSoFar : {1, 10, 20, 30, 40}) {
    target->SetOpponentStats(targetsSoFar, /*hits=*/1, target->carUpgradeData);
    EXPECT_GT(target->PI(), previousPI);
    previousPI = target->PI();
    EXPECT_EQ(target->PI() > player->PI(), targetsSoFar > 10) << "only later targets may be stronger than the player";
  }
}
