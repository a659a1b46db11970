// How tyres hold the car: in slides, on slippery ground, in the air and after jumps.
#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>
#include <set>
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// Moves the car straight on for a second, while it points to the right. speedToWall: m/s, presses the car against a wall on the
// right
static void SlideStraightOn(RaceBench& bench, float speedToWall) {
  for (int frame = 0; frame < 60; ++frame) {
    bench.Handling().SetVelocity({speedToWall, bench.Handling().velocity().y, 40});
    bench.player->object->Transform()->SetEulerAngles({0, 30, 0});
    bench.Run(1 / 60.f);
  }
}

TEST(Grip, DriftsCountOnlyOnTheRoadAndAwayFromWalls) {
  struct Case {
    const char* place;
    float height = 0;        // m
    float wallDistance = 0;  // m, to the right; 0: no wall
    bool countsAsDrift = false;
    bool countsAsAirTime = false;
  };
  for (const Case& each : {
           Case{.place = "on the road", .countsAsDrift = true},
           Case{.place = "in a hop", .height = 1.2f, .countsAsDrift = true},
           Case{.place = "in the air", .height = 25, .countsAsAirTime = true},
           Case{.place = "along a wall", .wallDistance = 1.4f},
       }) {
    SCOPED_TRACE(each.place);
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, each.height, 0}, 30);
    std::set<Row<DStatsTracking>> changedStats;
    const Subscription listening =
        GameEngine::StatsTracking().StatChangeNotified.Add([&](Row<DStatsTracking> stat, float) { changedStats.insert(stat); });
    const bool hasWall = each.wallDistance > 0;
    if (hasWall) bench.AddSurface(Layers::EngineWall, {each.wallDistance, -1, -50}, {0, 5, 0}, {0, 0, 2000});
    SlideStraightOn(bench, hasWall ? 3 : 0);
    auto& stats = Data_Gameplay::StatsTracking();
    const float driftTime = GameEngine::StatsTracking().GetStat(stats.DriftTime());  // s
    constexpr float landingTime = .3f;  // s; shorter drifts also occur while the car lands
    EXPECT_EQ(driftTime > landingTime, each.countsAsDrift) << driftTime << " s";
    EXPECT_EQ(changedStats.contains(stats.DriftTime()), each.countsAsDrift);
    EXPECT_EQ(changedStats.contains(stats.AirTime()), each.countsAsAirTime);
  }
}

TEST(Grip, ACarTurnsLessInTheAir) {
  const auto turnFrom = [](float height) {  // returns degrees
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, height, 0});
    bench.SetSpeed(40);
    bench.HoldSteering(1, {.seconds = 1});
    return Angle(bench.player->object->Transform()->Forward(), Vector3Forward);
  };
  const float onGround = turnFrom(0), inAir = turnFrom(20);
  EXPECT_LT(inAir, .7f * onGround);
}

TEST(Grip, GripReturnsAfterAJump) {
  // Drops the car, waits until it has recovered from the landing, and turns it sideways. Returns its slip angle a second later, in
  // degrees.
  const auto slipAfterFallFrom = [](float height) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, height, 0});
    bench.SetSpeed(40);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(1.5f);
    bench.SetSpeed(40);
    bench.player->object->Transform()->SetEulerAngles({0, 25, 0});
    bench.Run(1);
    return std::abs(bench.SlipAngle());
  };
  const float withoutJump = slipAfterFallFrom(0), afterJump = slipAfterFallFrom(8);
  EXPECT_NEAR(afterJump, withoutJump, 2);
}

TEST(Grip, ARollingCarIsStabilisedInTheAir) {
  for (const float rollSpeed : {5.f, -5.f}) {  // rad/s
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    Transform& car = *bench.player->object->Transform();
    car.SetPosition({0, 14, 0});
    bench.SetSpeed(40);
    bench.Handling().carRB->SetAngularVelocity({0, 0, rollSpeed});
    float lowestUp = 1;  // cosine of the largest inclination
    bench.RunUntil([&] {
      lowestUp = std::min(lowestUp, car.Up().y);
      return bench.Handling().IsTouchingGround();
    });
    EXPECT_GT(lowestUp, .95f) << "a car that rolls at " << rollSpeed << " rad/s";
  }
}

TEST(Grip, FrontWheelsPointWhereTheCarSlides) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.HoldSteering(1, {.seconds = 1.5f});
  const Vector3 direction = Normalized(bench.Handling().velocity());
  EXPECT_LT(Dot(bench.player->object->Transform()->Forward(), direction), .97f);
  for (const int frontWheel : {frontLeft, frontRight})
    EXPECT_GT(Dot(bench.player->vehicle->WheelTransforms[frontWheel]->Forward(), direction), .98f);
}

TEST(Grip, PaintedGroundHasLessGrip) {
  const auto slipInBend = [](bool isIcy) {  // returns degrees
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    constexpr float lostGrip = .8f;
    if (isIcy) bench.PaintGround(lostGrip);
    bench.SetSpeed(50);
    bench.HoldSteering(1, {.seconds = 1.5f});
    return std::abs(bench.SlipAngle());
  };
  const float onAsphalt = slipInBend(false), onIce = slipInBend(true);
  EXPECT_GT(onIce, onAsphalt + 3);
}

// Covers the road from 60 m to 160 m after the start.
static void SpillOil() {
  constexpr int columns = 10, rows = 40;
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      const Ref<SceneObject> oil = Resources::Load<SceneObject>("Track/Oil")->Copy();
      oil->Transform()->SetPosition({1.5f * float(column) - 2, .02f, 60 + 2.5f * float(row)});
    }
}

TEST(Grip, OilReducesGripWithoutBumps) {
  struct Drive {
    float speed;  // m/s, on the oil
    float slip;   // degrees, in the bend after it
  };
  const auto drive = [](bool isOily) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (isOily) SpillOil();
    bench.SetSpeed(50);
    const float height = bench.Position().y;
    while (bench.Position().z < 80) {  // 20 m into the oil
      bench.Run(1 / 60.f);
      constexpr float springMovement = .09f;  // m
      EXPECT_NEAR(bench.Position().y, height, springMovement) << "the oil is a bump";
    }
    const float speed = bench.Handling().VelocityMagnitude();
    bench.HoldSteering(1, {.seconds = .8f});
    return Drive{speed, std::abs(bench.SlipAngle())};
  };
  const Drive dry = drive(false), oily = drive(true);
  EXPECT_GT(oily.slip, dry.slip + 2);
  EXPECT_NEAR(oily.speed, dry.speed, 1);
}
