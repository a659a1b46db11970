// How the cars drive that the player has to take down.
#include <gtest/gtest.h>
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

// The next target never boosts ahead of the player, and the others only near the player; otherwise, the player couldn't catch them.
TEST(TakedownTargets, BoostOnlyNearThePlayer) {
  for (const auto& [lead, mayBoost] : {std::pair(35.f, true), {90.f, false}}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.AddPlayerAt({0, 0, 800});
    const Ref<DriftCar> next = bench.AddRival("skylineR34", {-4, 0, 810});
    const Ref<DriftCar> further = bench.AddRival("skylineR34", {4, 0, 800 + lead});
    bench.Run(.5f);
    EXPECT_FALSE(next->TDLogic->CanBoost()) << "the next target may boost ahead of the player";
    EXPECT_EQ(further->TDLogic->CanBoost(), mayBoost) << lead;
  }
}

TEST(TakedownTargets, TheNextTargetGetsNoExtraSpeed) {
  RaceBench bench;
  bench.RaceForTakedowns(3);
  bench.AddRoad(6000);
  bench.AddPlayerAt({0, 0, 800});
  const Ref<DriftCar> next = bench.AddRival("skylineR34", {0, 0, 840});
  bench.Run(2);
  EXPECT_LE(next->Handling()->TopSpeed(), next->Handling()->TopSpeedBase() * 1.05f);
}

TEST(TakedownTargets, ReappearAheadOnEndlessRoadsIfLeftBehind) {
  for (const bool hasEnd : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(6000);
    bench.level->trackManager = bench.level->object->Add<TrackManager>();
    bench.level->trackManager->useFixedTrackSet = hasEnd;  // false: an endless road
    bench.AddPlayerAt({0, 0, 3500});
    const Ref<DriftCar> target = bench.AddRival("skylineR34", {0, 0, 3200});
    bench.Run(.5f);
    const bool hasReappeared = target->TrackProgress() > bench.player->TrackProgress() + 200;
    EXPECT_EQ(hasReappeared, !hasEnd) << "on a road with an end, the player has to wait for the target";
  }
}
