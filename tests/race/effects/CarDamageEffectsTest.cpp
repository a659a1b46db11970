// The visible effects of hits and crashes on a car.
#include <gtest/gtest.h>
#include "game/race/effects/CarEffects.h"
#include "game/race/effects/Explosion.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/race/RaceBench.h"
#include "tests/race/effects/ParticlesOf.h"

using namespace engine;

TEST(CarDamageEffects, SparksFlyFromTheCornerThatIsHit) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(40);
  const Ref<FxSpark> sparks = bench.player->vehicle->SparkPoint;
  const Transform& car = *bench.player->object->Transform();
  for (float side : {-1.f, 1.f}) {
    bench.player->SparksCollision(/*strength=*/1, car.TransformPoint({side * 2, .4f, -3}));  // the car is hit at a rear corner
    bench.Run(.05f);
    const Vector3 position = car.InverseTransformPoint(sparks->object->Transform()->Position());
    EXPECT_GT(position.x * side, .4f);
    EXPECT_LT(position.z, 0);
    EXPECT_TRUE(sparks->particleScratchLines->IsPlaying());
    EXPECT_FALSE(sparks->particleScratchBurst->IsPlaying());  // bursts are for single knocks
  }
  EXPECT_GT(sparks->particleScratchLines->Count(), 0);
  bench.Run(2);
  EXPECT_EQ(sparks->particleScratchLines->Count(), 0);  // the sparks stop soon after a single contact
}

TEST(CarDamageEffects, DamagedTargetsSmokeUntilTheyRespawn) {
  RaceBench bench;
  bench.RaceForTakedowns(2);
  bench.AddRoad(2000);
  bench.AddPlayer();
  const Ref<KovraEngine::DriftCar> target = bench.AddRival("gtx", {0, 0, 30}, {.takedownHits = 4});
  bench.Run(.5f);
  EXPECT_EQ(ParticlesOf(*target, "fx_damageSmoke"), 0);
  target->TakeBumpDamage(5);  // of 100 points of health
  bench.Run(1);
  EXPECT_GT(ParticlesOf(*target, "fx_damageSmoke"), 3);
  target->Respawn();
  bench.Run(.1f);
  EXPECT_EQ(ParticlesOf(*target, "fx_damageSmoke"), 0);
}

TEST(CarDamageEffects, WindowsAreBrokenUntilTheCarIsReset) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(30);
  Ref<SceneObject> window = bench.player->vehicle->Visuals()->WindowTransform()->object;
  bench.player->vehicle->TriggerCrash();
  EXPECT_FALSE(window->IsActive());
  bench.Run(.1f);
  EXPECT_GT(ParticlesOf(*bench.player, "fx_glassParticles"), 300);
  const char* const collisionPlane = "GameEngine(Clone)/_collisionPlane";  // the splinters fall on to this plane
  EXPECT_TRUE(SceneObject::Find(collisionPlane));
  bench.player->vehicle->ResetCrash();
  EXPECT_TRUE(window->IsActive());
  EXPECT_FALSE(SceneObject::Find(collisionPlane));
}

using Doors = std::vector<Ref<FxDoor>>;  // including the bonnet

static std::vector<Quaternion> RotationsOf(const Doors& doors) {  // returns the doors' rotations relative to the car
  std::vector<Quaternion> rotations;
  for (const Ref<FxDoor>& door : doors) rotations.push_back(door->object->Transform()->LocalRotation());
  return rotations;
}

// Returns the largest angle in degrees by which each door opens. Calls beforeFrame with the number of each frame before it runs.
static std::vector<float> MaxAngles(
    RaceBench& bench, const Doors& doors, const std::vector<Quaternion>& closedRotations, int frames,
    const std::function<void(int)>& beforeFrame = [](int) {}) {
  std::vector<float> maxAngles(doors.size());
  for (int frame = 0; frame < frames; ++frame) {
    beforeFrame(frame);
    bench.Run(1 / 60.f);
    const std::vector<Quaternion> rotations = RotationsOf(doors);
    for (size_t i = 0; i < doors.size(); ++i) maxAngles[i] = std::max(maxAngles[i], Angle(rotations[i], closedRotations[i]));
  }
  return maxAngles;
}

TEST(CarDamageEffects, BonnetAndDoorsComeLoose) {
  RaceBench bench;
  bench.AddPlayer();
  const auto doors = bench.player->vehicle->object->All<FxDoor>(Scope::Descendants);
  ASSERT_EQ(doors.size(), 3u);  // the bonnet and two doors
  const std::vector<Quaternion> closedRotations = RotationsOf(doors);
  bench.SetSpeed(30);
  bench.player->vehicle->TriggerCrash();
  bench.Handling().carRB->SetAngularVelocity({-4, 3, 0});
  const std::vector<float> maxAngles = MaxAngles(bench, doors, closedRotations, /*frames=*/60);
  for (size_t i = 0; i < doors.size(); ++i) {
    SCOPED_TRACE(doors[i]->object->name);
    EXPECT_GT(maxAngles[i], 3);
    EXPECT_LT(maxAngles[i], 80);
    EXPECT_LT(Distance(doors[i]->object->Transform()->Position(), bench.Position()), 4);
  }
  bench.player->vehicle->ResetCrash();
  bench.Run(.2f);
  for (size_t i = 0; i < doors.size(); ++i) {
    EXPECT_LT(Angle(doors[i]->object->Transform()->LocalRotation(), closedRotations[i]), .1f);
    EXPECT_FALSE(doors[i]->object->Get<RigidBody>());
  }
}

TEST(CarDamageEffects, BackDoorsOfTrailersSwingWithoutACrash) {
  RaceBench bench;
  bench.AddPlayer("truckTrailer");
  const auto doors = bench.player->vehicle->object->All<FxDoor>(Scope::Descendants);
  ASSERT_EQ(doors.size(), 2u);
  const Transform& truck = *bench.player->object->Transform();
  const std::vector<Quaternion> closedRotations = RotationsOf(doors);
  bench.SetSpeed(20);
  const auto swerve = [&](int frame) {  // turns the car to the other side every half second
    bench.Handling().carRB->SetAngularVelocity({0, frame / 30 % 2 ? 1.f : -1.f, 0});
  };
  const std::vector<float> maxAngles = MaxAngles(bench, doors, closedRotations, /*frames=*/90, swerve);
  for (size_t i = 0; i < 2; ++i) {
    EXPECT_GT(maxAngles[i], 5);
    EXPECT_LT(truck.InverseTransformPoint(doors[i]->object->Transform()->Position()).z, -5);
  }
}

TEST(CarDamageEffects, TankersExplodeOnlyWhenTakenDown) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  const Ref<KovraEngine::DriftCar> tanker = bench.AddRival("truckTanker", {0, 0, 60});
  const auto explodes = [&] { return bool(tanker->object->Get<Explosion>(Scope::Descendants)); };
  tanker->vehicle->TriggerCrash();
  bench.Run(.1f);
  EXPECT_FALSE(explodes());
  tanker->vehicle->ResetCrash();
  tanker->TakenDown();
  bench.Run(.1f);
  EXPECT_TRUE(explodes());
}
