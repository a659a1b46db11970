// Cars that touch walls, and the help that keeps players away from them. The road runs along the z axis; x points to the right.
#include <gtest/gtest.h>
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

// ---- help for players who steer towards the roadside

constexpr float halfRoadWidth = 8;  // m, as built by RaceBench::AddRoad

struct DriveToRoadside {
  float steeringTime = 0;                 // s of steering to the right
  float initialAngle = 0;                 // degrees to the right
  float widthOnTheRight = halfRoadWidth;  // m from the road's middle to its right side
  bool hasSideRoad = false;
};

// Returns how far to the right of the road's middle the drive ends, in m.
static float EndOf(const DriveToRoadside& drive) {
  RaceBench bench;
  bench.AddRoad(1000);
  bench.AddPlayer("civic", middling, Vector3Zero, drive.initialAngle);
  for (const Ref<AISteeringNode>& node : SceneObject::AllInScenes<AISteeringNode>()) {
    node->width.left = drive.widthOnTheRight;                   // NodeWidth::left is on the driver's right
    if (drive.hasSideRoad) node->altNextNode = node->nextNode;  // a node with two successors is a fork
  }
  bench.SetSpeed(55);
  bench.HoldSteering(1, {.seconds = drive.steeringTime});
  bench.HoldSteering(0, {.seconds = 1});
  return bench.Position().x;
}

TEST(Wall, PlayersWhoSteerForTooLongStayOnTheRoad) { EXPECT_LT(EndOf({.steeringTime = 1}), halfRoadWidth); }

TEST(Wall, PlayersWhoDoNotSteerGetNoHelp) { EXPECT_GE(EndOf({.initialAngle = 15}), halfRoadWidth); }

TEST(Wall, PlayersCanTakeASideRoad) { EXPECT_GE(EndOf({.steeringTime = 1, .hasSideRoad = true}), halfRoadWidth); }

TEST(Wall, PlayersCanUseAllOfAWideRoad) {
  EXPECT_GE(EndOf({.steeringTime = 1, .widthOnTheRight = 2 * halfRoadWidth}), halfRoadWidth);
}

// ---- collisions

struct Collision {
  float angle;        // degrees between the car's direction and the wall
  float speed;        // m/s
  float startX = -8;  // m
};

// Drives from the left into a long wall beside the z axis, until the car touches it. Returns the speed before the collision.
static float DriveIntoWall(RaceBench& bench, const Collision& collision) {
  bench.AddPlayer("skylineR34");
  bench.AddSurface(Layers::EngineWall, /*corner=*/{-.5f, -1, -50}, /*across=*/{0, 5, 0}, /*along=*/{0, 0, 2000});
  bench.player->RespawnAt({collision.startX, 0, 0}, AngleAxis(collision.angle, Vector3Up));
  bench.SetSpeed(collision.speed);
  const float speed = bench.Handling().VelocityMagnitude();
  bench.RunUntil([&] { return bench.player->collisionResolver->GrindTime() > 0; });
  return speed;
}

TEST(Wall, CarsSlideAlongAWall) {
  struct Case {
    float angle;         // degrees
    float minSpeedKept;  // share of the speed before the collision
  };
  for (const Case& each : {
           Case{.angle = 10, .minSpeedKept = .95f},
           Case{.angle = 20, .minSpeedKept = .9f},
           Case{.angle = 40, .minSpeedKept = .65f},
       }) {
    SCOPED_TRACE(testing::Message() << "collision at " << each.angle << " degrees");
    Reset();
    RaceBench bench;
    const float speedBefore = DriveIntoWall(bench, {.angle = each.angle, .speed = 40});
    bench.Run(.3f);
    const Vector3 velocity = bench.Handling().carRB->Velocity();
    EXPECT_GT(Magnitude(velocity), each.minSpeedKept * speedBefore) << "the wall stops the car";
    EXPECT_NEAR(velocity.x / velocity.z, 0, .12f) << "the car bounces off instead of sliding along the wall";
  }
}

TEST(Wall, CarsThatSteerTowardsAWallDoNotStickToIt) {
  for (const float degrees : {10, 20, 40}) {
    SCOPED_TRACE(testing::Message() << "collision at " << degrees << " degrees");
    Reset();
    RaceBench bench;
    const float speedBefore = DriveIntoWall(bench, {.angle = degrees, .speed = 40});
    bench.Run(.3f);
    bench.HoldSteering(1, {.seconds = 1});
    EXPECT_GT(bench.Handling().VelocityMagnitude(), .3f * speedBefore);
    EXPECT_LT(bench.Position().x, 0) << "the car has passed through the wall";
  }
}

TEST(Wall, CarsLeaveAWallAsSoonAsTheySteerAway) {
  constexpr float towardsWall = .5f, awayFromWall = -.5f;
  RaceBench bench;
  DriveIntoWall(bench, {.angle = 10, .speed = 60});
  bench.HoldSteering(towardsWall, {.seconds = 1});
  const float speedAtWall = bench.Handling().VelocityMagnitude();
  const float xAtWall = bench.Position().x;
  bench.HoldSteering(awayFromWall, {.seconds = 1.1f});
  EXPECT_LT(bench.Position().x, xAtWall - 1) << "the car is less than 1 m away from the wall";
  EXPECT_GT(bench.Handling().VelocityMagnitude(), speedAtWall - 3) << "the car has lost more than 3 m/s";
}

TEST(Wall, CarsCanLeaveTheOuterWallOfABend) {
  constexpr int framesPerSecond = 60;
  constexpr float centrifugalAcceleration = 18;           // m/s²
  constexpr float duration = 1.5f, maxTimeAtWall = .85f;  // s
  RaceBench bench;
  DriveIntoWall(bench, {.angle = 10, .speed = 60});
  int framesAtWall = 0;
  for (int frame = 0; frame < duration * framesPerSecond; ++frame) {
    bench.Controls().Steer(-.6f);
    bench.Run(1.f / framesPerSecond);
    const Vector3 outwardPush = Vector3Right * (centrifugalAcceleration / framesPerSecond);
    bench.Handling().SetVelocity(bench.Handling().velocity() + outwardPush);
    if (bench.Handling().IsGrinding()) ++framesAtWall;
  }
  EXPECT_LT(framesAtWall, maxTimeAtWall * framesPerSecond);
}

TEST(Wall, CarsRecoverFromAHeadOnCollision) {
  for (const float degrees : {75, 90, 110}) {
    SCOPED_TRACE(testing::Message() << "collision at " << degrees << " degrees");
    Reset();
    RaceBench bench;
    bench.AddRoad(2000);
    DriveIntoWall(bench, {.angle = degrees, .speed = 40, .startX = -12});
    EXPECT_LT(bench.player->Health(), 98) << "the collision should cost more than 2 % of the car's health";
    const float recoveryTime = bench.RunUntil([&] { return bench.Handling().velocity().z > 15; });  // m/s along the road
    EXPECT_LT(recoveryTime, 3);
  }
}
