// Fury mode in a race. FuryTest.cpp tests its meter and its duration.
#include <gtest/gtest.h>
#include "engine/physics/PhysicsQueries.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;
using Gameplay::EndlessTakedown::FuryMode, Gameplay::EndlessTakedown::FuryModeState;

namespace {
struct FuryModeInRace : testing::Test, TakedownRace {
  using TakedownRace::Run;  // testing::Test has a private function of the same name
  FuryModeState& fury = player->object->Add<FuryMode>()->State();

  void StartWithFullMeter() {
    fury.Start(/*poolPercentageOverride=*/1);
    Run(.1f);
  }

  // Returns how far the car's hull extends to the right, in m.
  float HalfWidthOfHull() const {
    constexpr float distance = 8, height = .5f;  // m; where the ray begins
    const Vector3 besideCar = Position() + Vector3(distance, height, 0);
    const RaycastHit hit = Physics::Raycast(besideCar, -Vector3Right, distance, LayerMasks::EnginePlayer);
    return distance - Distance(hit.point, besideCar);
  }
};
}  // namespace

TEST_F(FuryModeInRace, WidensTheCarsHull) {
  Run(.1f);
  const float normalWidth = HalfWidthOfHull();
  StartWithFullMeter();
  EXPECT_GT(HalfWidthOfHull(), normalWidth * 1.5f);
  fury.Stop();
  Run(.1f);
  EXPECT_NEAR(HalfWidthOfHull(), normalWidth, .1f);
}

TEST_F(FuryModeInRace, IsVisible) {
  StartWithFullMeter();
  EXPECT_TRUE(SceneObject::FindInScenes<FxFuryModeJetstream>()->IsVisible());
}

// At the end of a race, the car is invincible, so that nothing disturbs the final shot.
TEST_F(FuryModeInRace, LeavesTheCarInvincibleAfterTheRace) {
  StartWithFullMeter();
  player->SetInvincible(true);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::wonLevel});
  EXPECT_TRUE(player->invincible);
}

TEST_F(FuryModeInRace, ContinuesAfterAPause) {
  StartWithFullMeter();
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  EXPECT_TRUE(fury.Active());
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::running});
  EXPECT_TRUE(fury.Active());
}

TEST_F(FuryModeInRace, EndsIfThePlayerQuitsDuringAPause) {
  StartWithFullMeter();
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::lostLevel});
  EXPECT_FALSE(fury.Active());
}
