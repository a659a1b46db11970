// Cars in races: their wheels, their reuse, and collisions.
#include <gtest/gtest.h>
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

constexpr float fullKnock = 1 / 3.f;  // how far the strongest hit turns the steering wheel, as a share of full lock

TEST(RaceCar, StandsOnAllItsWheels) {
  RaceBench bench;
  const auto& truck = *bench.AddPlayer("truckTrailer")->vehicle;
  bench.Run(1);
  // Without any cosmetic wheels, the loop below would pass without checking anything.
  ASSERT_FALSE(truck.CosmeticWheels.empty());
  const float frontWheelHeight = truck.WheelTransforms[0]->Position().y;
  for (auto& wheel : truck.CosmeticWheels) EXPECT_NEAR(wheel->Position().y, frontWheelHeight, .02f);
}

TEST(RaceCar, CanBeReusedFromAPool) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  bench.SetSpeed(60);
  bench.Run(2);
  // The car has been driven and crashed before the reset, so there is old state that could leak
  // into the next use. Setup then also changes the model.
  car->Crash();
  car->Reset();
  car->Setup(DriftCar::DRIVERTYPE::Player, {.carPI = 600, .carData = "Car=gtx", .ghost = bench.MakeGhost(strong, "gtx")});
  EXPECT_EQ(car->object->All<CarCollisionResolver>(Scope::Descendants).size(), 1u) << "the old component should be reused";
  EXPECT_EQ(car->object->All<CarStabiliser>(Scope::Descendants).size(), 1u);
  EXPECT_EQ(car->vehicle->CarData->id, "gtx");
  EXPECT_FALSE(car->DidCrash);
  // Starts from a standstill, so more than 35 m/s after 4 s can only come from the car's own
  // acceleration.
  bench.SetSpeed(0);
  bench.Run(4);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), 35) << "it should accelerate like a new car";
  EXPECT_TRUE(bench.Handling().IsTouchingGround());
}

// In endless takedown races, a target that was taken down comes again a moment later. It must not keep the effects of the hit.
TEST(RaceCar, AReusedTargetForgetsItsHits) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  const Ref<DriftCar> target = bench.AddRival("civic", {0, 0, 30});
  EXPECT_FALSE(target->HasBeenHitByPlayer());
  target->HitByPlayer();
  target->CInput()->KnockSteering(1);
  EXPECT_TRUE(target->HasBeenHitByPlayer());
  const float steeringBefore = target->CInput()->CurrentSteer();
  // No frame runs between the two readings, so the knock cannot fade by itself. Comparing them,
  // instead of expecting 0, leaves out any steering of the rival's own.
  target->ResetState();
  EXPECT_FALSE(target->HasBeenHitByPlayer());
  EXPECT_NEAR(steeringBefore - target->CInput()->CurrentSteer(), fullKnock, .01f) << "the hit still turns the steering wheel";
}

TEST(RaceCar, AReusedTargetForgetsItsPlace) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  const Ref<DriftCar> target = bench.AddRival("civic", {0, 0, 30});
  bench.Run(1);
  const Vector3 newPosition{0, 1, 500};
  target->ResetState();
  target->object->Transform()->SetPosition(newPosition);
  bench.Run(.5f);
  // Asks for 5 s although only half a second has passed since the reset. If older places were
  // kept, the target would land near its start, more than 400 m away.
  target->Rewind(5);
  EXPECT_LT(Distance(PositionOf(*target), newPosition), 50) << "the target went back to where it was taken down";
}

TEST(RaceCar, NoWallLetsAFastCarThrough) {
  // At 30 m/s the car just has time to reach the wall. At 110 m/s it moves about 1.8 m in each
  // frame, so a thin wall could fall between two positions.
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
      // The car speeds up by itself, so staying at or below 40 shows that the hit cost speed, and
      // going above it shows that nothing was in the way.
      EXPECT_LE(bench.Handling().VelocityMagnitude(), 40);
    } else {
      EXPECT_GT(bench.Handling().VelocityMagnitude(), 40);
    }
  }
}

TEST(RaceCar, AKnockOfTheSteeringWheelFades) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.Controls().KnockSteering(1);
  // The waits add up: the checks come 0, 1, 2 and 3.5 s after the knock. The first wait runs no
  // frame, so it sees the full knock.
  for (auto [seconds, expectedSteering] : {std::pair(0.f, fullKnock), {1.f, .15f}, {1.f, .06f}, {1.5f, 0.f}}) {
    bench.Run(seconds);
    EXPECT_NEAR(bench.Controls().CurrentSteer(), expectedSteering, .01f);
  }
}
