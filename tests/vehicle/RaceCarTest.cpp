#include <gmock/gmock.h>
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/track/Triggers.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(RaceCar, IsRestoredAfterACrash) {
  RaceBench bench;
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // in the tutorials, players can't wreck their car
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  DriftHandling& handling = bench.Handling();
  Owned<PhysicMaterial> roughMaterial(new PhysicMaterial);
  handling.crashedPhysicsMaterial = roughMaterial.get();
  const auto allCollidersHave = [&](Ref<PhysicMaterial> material) {
    return std::ranges::all_of(
        car->vehicle->object->All<Collider>(Scope::Descendants), [&](auto& collider) { return collider->Material() == material; });
  };
  bench.SetSpeed(40);

  int crashes = 0;
  for (int round = 0; round < 2; ++round) {  // the second crash must work like the first
    const auto counting = car->Crashed.Add([&](Ref<DriftCar>) { ++crashes; });
    car->Crash();
    bench.Run(.2f);
    EXPECT_TRUE(car->DidCrash);
    EXPECT_TRUE(car->IsDead());
    EXPECT_TRUE(allCollidersHave(roughMaterial.get()));
    EXPECT_GT(Magnitude(handling.carRB->AngularVelocity()), 1) << "the wreck should tumble";
    car->Crash();  // a wreck can't crash again

    if (round == 0) car->Respawn({.enableCameraSequence = true});
    else car->Rewind(1);
    EXPECT_FALSE(car->DidCrash);
    EXPECT_FALSE(car->IsDead());
    EXPECT_TRUE(allCollidersHave(handling.pMaterial));
    bench.SetSpeed(20);
    bench.Run(3);
    EXPECT_GT(handling.VelocityMagnitude(), 40);
  }
  EXPECT_EQ(crashes, 2);
}

TEST(RaceCar, RewindRestoresPlaceAndSpeed) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  bench.Run(3);
  const Vector3 position = bench.Position();
  const float speed = bench.Handling().VelocityMagnitude();
  bench.HoldSteering(1, 2);
  car->Rewind(2);
  EXPECT_LT(Distance(bench.Position(), position), .35f * speed);
  EXPECT_NEAR(bench.Handling().VelocityMagnitude(), speed, 9);
  car->Rewind(100);  // further back than the recording: the oldest state
  EXPECT_LT(bench.Position().z, 20);
}

// A sliding wreck triggers what is in its way. After a second chance, the player must meet it again.
TEST(RaceCar, RewindResetsWhatTheWreckHasTriggered) {
  struct Bridge : Triggerable {
    bool hasFallen = false;
    void Trigger() override { hasFallen = true; }
    void Reset() override { hasFallen = false; }
  };
  RaceBench bench;
  bench.AddRoad(2000);
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  bench.Run(4);
  car->Crash();
  bench.race->SetEngineState(ENGINESTATE::playerDied);
  const float wreckZ = bench.Position().z + 28;
  const Ref<Bridge> bridge = SceneObject::Create("bridge")->Add<Bridge>();
  const Ref<GenericEventNode> event = SceneObject::Create("event")->Add<GenericEventNode>();
  event->triggerableTarget = bridge;
  const auto nodes = SceneObject::AllInScenes<AISteeringNode>();
  const auto nearestNode = std::ranges::min_element(nodes, {}, [&](auto& node) { return std::abs(node->Position().z - wreckZ); });
  (*nearestNode)->resetNodesOnRespawn = {event};
  car->object->Transform()->SetPosition({0, .3f, wreckZ});
  bridge->Trigger();
  car->Rewind(2);
  EXPECT_LT(bench.Position().z, wreckZ - 40);
  EXPECT_FALSE(bridge->hasFallen);
}

TEST(RaceCar, StandsOnAllItsWheels) {
  RaceBench bench;
  const auto& truck = *bench.AddPlayer("truckTrailer")->vehicle;
  bench.Run(1);
  ASSERT_FALSE(truck.CosmeticWheels.empty());
  for (auto& wheel : truck.CosmeticWheels) EXPECT_NEAR(wheel->Position().y, truck.WheelTransforms[0]->Position().y, .02f);
}

// A car that lies on its roof is put back on the road after 4 s.
TEST(RaceCar, RespawnsAfterLyingOnItsRoof) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  int respawns = 0;
  const auto counting = car->DidRespawn.Add([&](Vector3) { ++respawns; });
  auto lieOnTheRoof = [&](float seconds) {
    for (float time = 0; time < seconds && !respawns; time += 1 / 60.f) {
      car->object->Transform()->SetPositionAndRotation({0, 3, 0}, AngleAxis(180, Vector3Forward));
      bench.Run(1 / 60.f);
    }
  };
  lieOnTheRoof(3.5f);
  EXPECT_EQ(respawns, 0);
  lieOnTheRoof(1);
  EXPECT_EQ(respawns, 1);
}

TEST(RaceCar, RespawnsTwoSecondsAfterFallingThroughTheRoad) {
  RaceBench bench;
  bench.AddRoad(2000);
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  bench.Run(2);
  car->object->Transform()->SetPosition(bench.Position() - Vector3Up * 20.f);
  EXPECT_NEAR(bench.RunUntil([&] { return bench.Position().y > 0; }), 2, .5f);
}

TEST(RaceCar, CanBeReusedFromAPool) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(60);
  bench.Run(2);
  car->Crash();
  car->Reset();
  car->Setup(DriftCar::DRIVERTYPE::Player, {.carPI = 600, .carData = "Car=gtx", .ghost = bench.MakeGhost(strong, "gtx")});
  EXPECT_EQ(car->object->All<CarCollisionResolver>(Scope::Descendants).size(), 1u);
  EXPECT_EQ(car->object->All<CarStabiliser>(Scope::Descendants).size(), 1u);
  EXPECT_EQ(car->vehicle->CarData->id, "gtx");
  EXPECT_FALSE(car->DidCrash);
  bench.SetSpeed(0);
  bench.Run(4);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), 35);
  EXPECT_TRUE(bench.Handling().IsTouchingGround());
}

// In endless takedown races, a target that was taken down comes again a moment later. It must not keep the effects of the hit:
// less grip for a second, and a later escape.
TEST(RaceCar, AReusedTargetForgetsItsHits) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  const Ref<DriftCar> target = bench.AddRival("civic", {0, 0, 30});
  EXPECT_FALSE(target->HasBeenHitByPlayer());
  target->HitByPlayer();
  target->CInput()->KnockSteering(1);
  EXPECT_TRUE(target->HasBeenHitByPlayer());
  const float steeringBefore = target->CInput()->CurrentSteer();
  target->ResetState();
  EXPECT_FALSE(target->HasBeenHitByPlayer());
  EXPECT_NEAR(steeringBefore - target->CInput()->CurrentSteer(), .33f, .01f) << "the hit still turns the steering wheel";

  bench.Run(1);
  const Vector3 newPosition{0, 1, 500};
  target->ResetState();
  target->object->Transform()->SetPosition(newPosition);
  bench.Run(.5f);
  target->Rewind(5);
  EXPECT_LT(Distance(PositionOf(*target), newPosition), 50) << "the target went back to where it was taken down";
}

TEST(RaceCar, NoWallLetsAFastCarThrough) {
  for (float speed : {30.f, 110.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("agera", strong);
    bench.AddSurface(Layers::EngineWall, {-20, -1, 60}, {40, 0, 0}, {0, 6, 0});
    bench.SetSpeed(speed);
    bench.Run(2);
    EXPECT_LT(bench.Position().z, 60) << "the car passed the wall at " << speed << " m/s";
  }
}

TEST(RaceCar, PassesThroughRivalsWithoutCollisions) {
  for (const bool mayTouch : {true, false}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 40});
    rival->SetAllowCollisionsWithPlayer(mayTouch);
    bench.SetSpeed(40);
    bench.Run(1.5f);
    EXPECT_EQ(rival->HasBeenHitByPlayer(), mayTouch);
    if (mayTouch) {
      EXPECT_LE(bench.Handling().VelocityMagnitude(), 40);
    } else {
      EXPECT_GT(bench.Handling().VelocityMagnitude(), 40);
    }
  }
}

static void Damage(DriftCar& car) { car.ApplyDamage({30, CarDamageFlags::IgnoreCooldown}); }

TEST(RaceCar, RepairsNeverExceedOrLowerItsHealth) {
  RaceBench bench;
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  Damage(*car);
  EXPECT_EQ(car->Health(), 70);
  car->ResetHealth(.1f);
  EXPECT_EQ(car->Health(), 70) << "ResetHealth must not lower the car's health";
  car->AddHealth(90);
  EXPECT_EQ(car->Health(), 100);
}

TEST(RaceCar, IsInvincibleForATime) {
  RaceBench bench;
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  car->SetInvincible(.5f);
  bench.Run(.4f);
  Damage(*car);
  EXPECT_EQ(car->Health(), 100);
  bench.Run(.2f);
  Damage(*car);
  EXPECT_EQ(car->Health(), 70);
}

TEST(RaceCar, PermanentInvincibilityReplacesATimedOne) {
  RaceBench bench;
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  car->SetInvincible(.5f);
  bench.Run(.2f);
  car->SetInvincible(true);
  bench.Run(1);
  Damage(*car);
  EXPECT_EQ(car->Health(), 100);
}

TEST(RaceCar, AKnockOfTheSteeringWheelFades) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.Controls().KnockSteering(1);
  for (auto [seconds, expectedSteering] : {std::pair(0.f, .33f), {1.f, .15f}, {1.f, .06f}, {1.5f, 0.f}}) {
    bench.Run(seconds);
    EXPECT_NEAR(bench.Controls().CurrentSteer(), expectedSteering, .01f);
  }
}

TEST(RaceCar, AStuckPlayerIsOfferedARespawn) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.AddSurface(Layers::EngineWall, {-20, -1, 10}, {40, 0, 0}, {0, 6, 0});
  bool isOffered = false;
  const auto listening = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    isOffered = event.eventType == HUD_EVENT_TYPE::showManualRespawnButton ||
        (isOffered && event.eventType != HUD_EVENT_TYPE::hideManualRespawnButton);
  });
  bench.SetSpeed(10);
  bench.RunUntil([&] { return isOffered; }, 3);
  EXPECT_TRUE(isOffered);
  bench.player->object->Transform()->SetPositionAndRotation({0, .5f, 50}, {1, 0, 0, 0});
  bench.SetSpeed(40);
  bench.Run(3);
  EXPECT_FALSE(isOffered);
  EXPECT_GT(bench.Position().z, 130) << "a car that drove again was put back";
}

TEST(RaceCar, DrivingTheWrongWayWarnsAndThenRespawns) {
  RaceBench bench;
  bench.AddRoad(6000);
  const Ref<DriftCar> car = bench.AddPlayer("skylineR34", middling, {0, 0, 3000}, 180);
  std::vector<HUD_EVENT_TYPE> events;
  const auto listening = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    using enum HUD_EVENT_TYPE;
    if (event.eventType == wrongWay || event.eventType == showManualRespawnButton || event.eventType == respawn)
      events.push_back(event.eventType);
  });
  bench.SetSpeed(15);
  EXPECT_NEAR(bench.RunUntil([&] { return !events.empty(); }), 1.6f, .3f);
  EXPECT_NEAR(bench.RunUntil([&] { return events.back() == HUD_EVENT_TYPE::respawn; }), 6.1f, .3f);
  EXPECT_THAT(
      events, testing::ElementsAre(HUD_EVENT_TYPE::wrongWay, HUD_EVENT_TYPE::showManualRespawnButton, HUD_EVENT_TYPE::respawn));
  bench.Run(.1f);
  EXPECT_TRUE(car->IsFacingCorrectDirection());
}

TEST(RaceCar, TurningRoundOrACrashEndsTheWrongWayWarning) {
  for (const bool crashes : {false, true}) {
    SCOPED_TRACE(crashes ? "crash" : "turn");
    Reset();
    RaceBench bench;
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // in the tutorials, players can't wreck their car
    bench.AddRoad(6000);
    bench.AddPlayer("skylineR34", middling, {0, 0, 3000}, 180);
    bool isWarned = false, isRespawnOffered = false;
    const auto listening = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
      using enum HUD_EVENT_TYPE;
      isWarned = event.eventType == wrongWay || (isWarned && event.eventType != wrongWayCorrected);
      isRespawnOffered =
          event.eventType == showManualRespawnButton || (isRespawnOffered && event.eventType != hideManualRespawnButton);
    });
    bench.SetSpeed(15);
    bench.RunUntil([&] { return isWarned; });
    EXPECT_TRUE(isWarned);
    if (crashes) bench.player->Crash();
    else {
      bench.player->object->Transform()->SetEulerAngles(Vector3Zero);
      bench.SetSpeed(15);
    }
    bench.Run(1);
    EXPECT_FALSE(isWarned);
    EXPECT_FALSE(isRespawnOffered);
  }
}
