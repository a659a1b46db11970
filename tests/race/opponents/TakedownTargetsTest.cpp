// How the AI drives targets, the cars that the player has to take down. Targets must stay within the player's reach.
#include <gtest/gtest.h>
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

namespace {
// A race on a straight road, which leads along z.
struct TakedownTargets : testing::Test {
  RaceBench bench;

  TakedownTargets() {
    bench.RaceForTakedowns(/*required=*/3);
    bench.AddRoad(6000);
  }
  void AddPlayer() { bench.AddPlayerAt({0, 0, playerStart}); }
  // lead: m ahead of the player, or behind if it is negative. aside: m to the right of the player, so that cars don't collide
  Ref<DriftCar> AddTarget(float lead, float aside = 0) { return bench.AddRival("skylineR34", {aside, 0, playerStart + lead}); }
  // Returns the lead of a target that starts 300 m behind the player, after a moment.
  float LeadOfTargetLeftBehind() {
    AddPlayer();
    const Ref<DriftCar> target = AddTarget(/*lead=*/-300);
    bench.Run(.5f);
    return target->TrackProgress() - bench.player->TrackProgress();
  }
  TrackManager& AddTrackManager() {
    bench.level->trackManager = bench.level->object->Add<TrackManager>();
    return *bench.level->trackManager;
  }

 private:
  static constexpr float playerStart = 800;  // m along the road
};
}  // namespace

TEST_F(TakedownTargets, BoostOnlyNearThePlayer) {
  AddPlayer();
  const Ref<DriftCar> next = AddTarget(/*lead=*/10, /*aside=*/-4);
  const Ref<DriftCar> near = AddTarget(35, 4);
  const Ref<DriftCar> far = AddTarget(90);
  bench.Run(.5f);  // the targets compare their places several times per second
  EXPECT_FALSE(next->TDLogic->CanBoost()) << "the next target never boosts ahead of the player";
  EXPECT_TRUE(near->TDLogic->CanBoost());
  EXPECT_FALSE(far->TDLogic->CanBoost());
}

// During the first seconds of the race, targets near the player speed up, except for the next target.
TEST_F(TakedownTargets, TheNextOneGetsNoExtraSpeed) {
  AddPlayer();
  const Ref<DriftCar> next = AddTarget(/*lead=*/40);
  bench.Run(2);
  constexpr float tolerance = 1.05f;
  EXPECT_LE(next->Handling()->TopSpeed(), next->Handling()->TopSpeedBase() * tolerance);
}

TEST_F(TakedownTargets, ReappearAheadIfLeftBehindOnAnEndlessRoad) {
  AddTrackManager().useFixedTrackSet = false;  // makes the road endless
  EXPECT_GT(LeadOfTargetLeftBehind(), 200);
}

TEST_F(TakedownTargets, StayBehindOnARoadWithAnEnd) {
  AddTrackManager().useFixedTrackSet = true;
  EXPECT_LT(LeadOfTargetLeftBehind(), 0) << "the player has to wait for the target";
}
