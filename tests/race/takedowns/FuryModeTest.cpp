// Fury mode in a race. FuryTest.cpp tests its meter and its duration.
#include <gtest/gtest.h>
#include "engine/physics/PhysicsQueries.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;
using Gameplay::EndlessTakedown::FuryMode, Gameplay::EndlessTakedown::FuryModeState;

// Returns how far the car's hull extends to the side, in m.
static float HalfWidthOfHull(TakedownRace& race) {
  constexpr float distance = 8;  // m
  race.Run(.1f);
  const Vector3 besideCar = race.Position() + Vector3(distance, .5f, 0);
  const RaycastHit hit = Physics::Raycast(besideCar, -Vector3Right, distance, LayerMasks::EnginePlayer);
  return distance - Distance(hit.point, besideCar);
}

TEST(FuryMode, WidensTheCarsHull) {
  TakedownRace race;
  FuryModeState& fury = race.player->object->Add<FuryMode>()->State();
  const float normalWidth = HalfWidthOfHull(race);
  fury.Start(/*poolPercentageOverride=*/1);
  EXPECT_GT(HalfWidthOfHull(race), normalWidth * 1.5f);
  EXPECT_TRUE(SceneObject::FindInScenes<FxFuryModeJetstream>()->IsVisible()) << "the fury effect is invisible";
  fury.Stop();
  EXPECT_NEAR(HalfWidthOfHull(race), normalWidth, .1f);
}

// At the end of a race, the car is invincible, so that nothing disturbs the final shot.
TEST(FuryMode, LeavesTheCarInvincibleAfterTheRace) {
  TakedownRace race;
  race.player->object->Add<FuryMode>()->State().Start(1);
  race.player->SetInvincible(true);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::wonLevel});
  EXPECT_TRUE(race.player->invincible);
}

TEST(FuryMode, ContinuesAfterAPauseUnlessThePlayerQuits) {
  using enum ENGINESTATE;
  TakedownRace race;
  FuryModeState& fury = race.player->object->Add<FuryMode>()->State();
  fury.Start(1);
  GameEvents::BroadcastStateChanged({running, paused});
  EXPECT_TRUE(fury.Active());
  GameEvents::BroadcastStateChanged({paused, running});
  EXPECT_TRUE(fury.Active());
  GameEvents::BroadcastStateChanged({running, paused});
  GameEvents::BroadcastStateChanged({paused, lostLevel});
  EXPECT_FALSE(fury.Active());
}
