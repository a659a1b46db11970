// The sounds of collisions with walls, traffic and other cars.
#include "engine/storage/Resources.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/audio/AudibleCar.h"

using namespace engine;
using KovraEngine::CivilianCar;

// The race has begun, and the player's car drives: a standing car makes no sound at walls.
struct MovingCar : AudibleCar {
  MovingCar() {
    BeginAt(30);
    Run(.1f);
  }
};

TEST_F(AudibleCar, CollisionsAreSilentBeforeTheRace) {
  audio->WallKnock(/*force=*/1, /*impactPoint=*/{});
  audio->CarKnock(/*force=*/1, /*impactPoint=*/{}, /*isBigVehicle=*/false);
  audio->Landing(/*force=*/1, /*playCollisionSound=*/true);
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
  EXPECT_FALSE(Plays(Sounds().CarCollisionLand()));
}

// ---- walls

TEST_F(AudibleCar, GrindingSoundsOnlyWhileTheCarTouchesTheWall) {
  constexpr float distance = 3;  // m from the centre of the car to a wall on its right
  AddSurface(Layers::EngineWall, /*corner=*/{distance, -1, -50}, /*across=*/{0, 5, 0}, /*along=*/{0, 0, 2000});
  Begin();
  player->object->Transform()->SetEulerAngles({0, 10, 0});  // turns the car towards the wall
  SetSpeed(40);
  RunUntil([&] { return Handling().IsGrinding(); });
  Run(.1f);
  EXPECT_TRUE(Plays(Sounds().CarCollisionGrind()));

  player->object->Transform()->SetPosition(Position() - Vector3(30, 0, 0));  // away from the wall
  Run(1);
  EXPECT_FALSE(Plays(Sounds().CarCollisionGrind()));
}

TEST_F(AudibleCar, AWallMakesNoSoundForAStandingCar) {
  Begin();
  audio->WallKnock(/*force=*/1, /*impactPoint=*/{});
  EXPECT_FALSE(Plays(Sounds().CarCollision()));
}

TEST_F(MovingCar, ScrapingDoesNotInterruptAWallKnock) {
  constexpr float scraping = .05f;  // force
  const auto hitWall = [&](float force) { audio->WallKnock(force, /*impactPoint=*/{}); };
  const auto audibleForce = [&] { return Parameter(Sounds().CarCollision(), "force"); };
  hitWall(.6f);
  hitWall(scraping);
  EXPECT_FLOAT_EQ(audibleForce(), .6f);

  hitWall(.9f);
  EXPECT_FLOAT_EQ(audibleForce(), .9f) << "a stronger knock was drowned out";

  Run(1);
  hitWall(scraping);
  EXPECT_FLOAT_EQ(audibleForce(), scraping) << "the first knock still has an effect";
}

TEST_F(MovingCar, AWallCanSoundStrongerThanALanding) {
  audio->WallKnock(/*force=*/3, /*impactPoint=*/{});
  EXPECT_FLOAT_EQ(Parameter(Sounds().CarCollision(), "force"), 1);
  audio->Landing(/*force=*/1.1f, /*playCollisionSound=*/true);
  EXPECT_FLOAT_EQ(Parameter(Sounds().CarCollisionLand(), "force"), .5f);
}

// ---- other cars

TEST_F(MovingCar, CollisionsWithCarsSoundAsStrongAsTheirForceWithinLimits) {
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
    audio->CarKnock(force, /*impactPoint=*/{}, isBigVehicle);
    EXPECT_FLOAT_EQ(Parameter(Sounds().CarCollision(), "force"), audibleForce) << "force " << force;
  }
}

TEST_F(MovingCar, OnlyTheFinalHitSoundsLikeATakedown) {
  audio->Takedown(/*isFinalHit=*/false, /*targetCar=*/nullptr);
  EXPECT_FALSE(Plays(Sounds().CarCollisionTakedown()));
  audio->Takedown(/*isFinalHit=*/true, /*targetCar=*/nullptr);
  EXPECT_TRUE(Plays(Sounds().CarCollisionTakedown()));
  EXPECT_FALSE(Plays(Sounds().TankerExplodes()));
}

TEST_F(MovingCar, TheTakedownOfABigVehicleSoundsLikeAnExplosion) {
  const Ref<KovraEngine::DriftCar> tanker = AddRival("gtx", {0, 0, 200});
  tanker->Handling()->isBigVehicle = true;
  audio->Takedown(/*isFinalHit=*/true, tanker);
  EXPECT_TRUE(Plays(Sounds().TankerExplodes()));
}

// ---- traffic

TEST_F(AudibleCar, HittingTrafficMakesASound) {
  AddRoad(2000);
  const Ref<CivilianCar> prefab = Resources::Load<CivilianCar>("Vehicle/Civilian/Hatch");
  const Ref<CivilianCar> other = prefab->object->Copy(level->object)->Get<CivilianCar>();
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
