// The sounds of collisions with walls, traffic and other cars.
#include "engine/storage/Resources.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/audio/AudibleCar.h"

using namespace engine;
using KovraEngine::CivilianCar;

TEST_F(AudibleCar, GrindingSoundsOnlyWhileTheCarTouchesTheWall) {
  AddSurface(Layers::EngineWall, /*corner=*/{3, -1, -50}, /*across=*/{0, 5, 0}, /*along=*/{0, 0, 2000});  // 3 m to the right
  Begin();
  player->object->Transform()->SetEulerAngles({0, 10, 0});
  SetSpeed(40);
  RunUntil([&] { return Handling().IsGrinding(); });
  Run(.1f);
  EXPECT_TRUE(Plays(Sounds().CarCollisionGrind()));
  player->object->Transform()->SetPosition(Position() - Vector3(30, 0, 0));
  Run(1);
  EXPECT_FALSE(Plays(Sounds().CarCollisionGrind()));
}

TEST_F(AudibleCar, CollisionsAreSilentBeforeTheRace) {
  audio->CarKnock(/*force=*/1, /*impactPoint=*/{}, /*isBigVehicle=*/false);
  audio->Landing(/*force=*/1, /*playCollisionSound=*/true);
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
  EXPECT_FALSE(Plays(Sounds().CarCollisionLand()));
}

TEST_F(AudibleCar, AWallMakesNoSoundForAStandingCar) {
  Begin();
  audio->WallKnock(/*force=*/1, /*impactPoint=*/{});
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
}

TEST_F(AudibleCar, CollisionsWithCarsSoundAsStrongAsTheirForceWithinLimits) {
  BeginAt(30);
  Run(.1f);
  const struct {
    float force;
    bool isBigVehicle;
    float audibleForce;
  } knocks[] = {
      {.force = .05f, .isBigVehicle = false, .audibleForce = .1f},
      {.force = .2f, .isBigVehicle = false, .audibleForce = .2f},
      {.force = 2, .isBigVehicle = false, .audibleForce = .35f},
      {.force = .05f, .isBigVehicle = true, .audibleForce = 1},
  };
  for (auto& [force, isBigVehicle, audibleForce] : knocks) {
    audio->CarKnock(force, {}, isBigVehicle);
    EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), audibleForce) << "force " << force;
  }
}

TEST_F(AudibleCar, AWallCanSoundStrongerThanALanding) {
  BeginAt(30);
  Run(.1f);
  audio->WallKnock(/*force=*/3, /*impactPoint=*/{});
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), 1);
  audio->Landing(/*force=*/1.1f, /*playCollisionSound=*/true);
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollisionLand(), "force"), .5f);
}

TEST_F(AudibleCar, OnlyTheFinalHitSoundsLikeATakedown) {
  BeginAt(30);
  Run(.1f);
  audio->Takedown(/*isFinalHit=*/false, /*targetCar=*/nullptr);
  EXPECT_FALSE(Plays(Sounds().CarCollisionTakedown()));
  audio->Takedown(/*isFinalHit=*/true, /*targetCar=*/nullptr);
  EXPECT_TRUE(Plays(Sounds().CarCollisionTakedown()));
  EXPECT_FALSE(Plays(Sounds().TankerExplodes()));
  const Ref<KovraEngine::DriftCar> tanker = AddRival("gtx", {0, 0, 200});
  tanker->Handling()->isBigVehicle = true;
  audio->Takedown(/*isFinalHit=*/true, tanker);
  EXPECT_TRUE(Plays(Sounds().TankerExplodes()));
}

TEST_F(AudibleCar, ScrapingDoesNotInterruptAWallKnock) {
  BeginAt(30);
  Run(.1f);
  const auto scrape = [&] { audio->WallKnock(/*force=*/.05f, /*impactPoint=*/{}); };
  audio->WallKnock(/*force=*/.6f, /*impactPoint=*/{});
  scrape();
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .6f);
  audio->WallKnock(/*force=*/.9f, /*impactPoint=*/{});
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .9f);
  Run(1);
  scrape();
  EXPECT_FLOAT_EQ(Value(Sounds().CarCollision(), "force"), .05f);
}

TEST_F(AudibleCar, HittingTrafficMakesASound) {
  AddRoad(2000);
  const Ref<CivilianCar> other =
      Resources::Load<CivilianCar>("Vehicle/Civilian/Hatch")->object->Copy(level->object)->Get<CivilianCar>();
  other->object->Transform()->SetPosition({0, 0, 40});
  other->ResetState();
  BeginAt(30);
  EXPECT_FALSE(Plays(Sounds().CarCollisionAI()));
  RunUntil([&] { return Plays(Sounds().CarCollisionAI()); }, 3);
  EXPECT_TRUE(other->IsCrashed());
  EXPECT_TRUE(Plays(Sounds().CarCollisionAI()));
}

// Opponents ahead of the player are in the picture, those behind aren't.
TEST_F(AudibleCar, OnlyVisibleOpponentsAreHeardHittingTraffic) {
  AddRoad(500);
  const Ref<KovraEngine::DriftCar> rival = AddRival("gtx", {6, 0, 20}, {.isTarget = false});
  Begin();
  for (const float distanceAhead : {-60.f, 30.f}) {  // m
    rival->object->Transform()->SetPosition(Position() + Vector3(0, 0, distanceAhead));
    rival->Audio()->CivilianCollision(/*target=*/nullptr, /*force=*/1);
    EXPECT_EQ(Sounds().CarCollisionAI()->IsPlaying(rival->vehicle->object), distanceAhead > 0) << distanceAhead;
  }
}
