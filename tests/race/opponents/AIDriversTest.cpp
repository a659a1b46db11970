// How AI drivers steer. All roads are straight and lead along z; x is the distance to the right of the driving line, in m.
#include <gtest/gtest.h>
#include "tests/race/RaceBench.h"

using namespace engine;
using namespace KovraEngine;

static constexpr float frameTime = 1 / 60.f;  // s
static constexpr float roadLength = 6000;     // m

// The grip of the tyres has to act in the physics step for which it was calculated. A step later, at this speed, it would throw the
// car aside.
TEST(AIDrivers, KeepTheirLineAtFullSpeed) {
  constexpr float speed = 70;            // m/s
  constexpr float sidewaysSpeed = 3;     // m/s
  constexpr float maxSidewaysSpeed = 5;  // m/s
  RaceBench bench;
  bench.AddRoad(roadLength);
  bench.AddPlayerAt({0, 0, 800});
  const Ref<DriftCar> rival = bench.AddRival("tdArmoured", {0, 0, 1000});
  rival->Handling()->SetVelocity({sidewaysSpeed, 0, speed});
  for (float time = 0; time < 4; time += frameTime) {
    bench.Run(frameTime);
    const Vector3 velocity = rival->Handling()->velocity();
    ASSERT_LT(std::abs(Dot(velocity, rival->object->Transform()->Right())), maxSidewaysSpeed) << "after " << time << " s";
    rival->Handling()->SetVelocity(Normalized(velocity) * speed);
  }
}

TEST(AIDrivers, OvertakeSlowerCars) {
  constexpr float speed = 30;      // m/s
  constexpr float slowSpeed = 20;  // m/s
  for (const float startsOnSide : {-1.f, 1.f}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(roadLength);
    bench.AddPlayerAt({-60, 0, 1060});  // ahead, and beside the road: rivals would wait for a player behind them
    const Ref<DriftCar> slow = bench.AddRival("skylineR34", {0, 0, 1040}, {.isTarget = false});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {startsOnSide, 0, 1000}, {.isTarget = false});
    rival->Handling()->SetVelocity({0, 0, speed});
    for (float time = 0; time < 8; time += frameTime) {
      slow->Handling()->SetVelocity({0, 0, slowSpeed});
      bench.Run(frameTime);
    }
    EXPECT_GT(PositionOf(*rival).z, PositionOf(*slow).z + 5) << startsOnSide;
  }
}

// Other cars can turn a rival until it faces the wall.
TEST(AIDrivers, GetAwayFromAWallInFrontOfThem) {
  for (const float side : {-1.f, 1.f}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(roadLength);
    bench.AddBox(Layers::EngineWall, /*center=*/{side * 10, 1, 1000}, /*size=*/{2, 4, 400});  // wall 9 m beside the driving line
    bench.AddPlayerAt({0, 0, 800});
    const Ref<DriftCar> rival = bench.AddRival("skylineR34", {side * 6.4f, 0, 1000}, {.isTarget = false});
    rival->object->Transform()->SetEulerAngles({0, side * 90, 0});  // faces the wall, close to it
    rival->Handling()->SetVelocity({side * 5, 0, 0});
    bench.Run(2.5f);  // after 3 s the car would respawn
    EXPECT_GT(PositionOf(*rival).z, 1005) << "the car hasn't left the place where it faced the wall; side: " << side;
    EXPECT_GT(rival->Handling()->VelocityMagnitude(), 8) << side;
  }
}

// Rivals search for the nearest node several times per second. Each new driver begins its searches a little later than the previous
// driver; this delay must not grow without limit.
TEST(AIDrivers, UpdateTheirNearestNodeRegularly) {
  RaceBench bench;
  bench.AddRoad(roadLength);        // this road has a node every 25 m
  bench.AddPlayerAt({0, 0, 1500});  // the rival wants to catch up with the player
  const Ref<AISteering> otherDriver = SceneObject::Create("driver")->Add<AISteering>();
  for (int cars = 0; cars < 500; ++cars) otherDriver->Setup();  // as if 500 cars had been created
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 1000}, {.isTarget = false});
  bench.Run(5);
  EXPECT_GT(PositionOf(*rival).z, 1100) << "the car stands still";
  EXPECT_LT(Distance(PositionOf(*rival->Navigator()->NearestNode()), PositionOf(*rival)), 50);
}

// The road behind cars is removed, and with it the nearest node of a driver who follows a target and doesn't search for nodes.
TEST(AIDrivers, FindANewNodeWhenTheNearestIsDestroyed) {
  RaceBench bench;
  bench.AddRoad(roadLength);
  bench.AddPlayerAt({0, 0, 1060});
  const Ref<DriftCar> rival = bench.AddRival("skylineR34", {0, 0, 1000});
  const Ref<AISteering> driver = rival->Navigator();
  bench.Run(.5f);  // the driver finds its nearest node
  const float progress = rival->TrackProgress();

  driver->targetingMode = TARGETING_MODE::objectTarget;
  driver->SetTargetTransform(bench.player->object->Transform());
  driver->NearestNode()->object->Destroy();
  bench.Run(frameTime);
  EXPECT_TRUE(driver->NearestNode());
  EXPECT_GE(rival->TrackProgress(), progress);
}
