// Cars that touch walls, and the help that keeps players away from them.
#include <gtest/gtest.h>
#include <utility>
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

struct Collision {
  float angle;        // degrees between the car's direction and the wall
  float speed;        // m/s
  float startX = -8;  // m
};

// Drives from the left into a long wall along the road, at x = -.5 m, until the car touches it. Returns the speed before the
// collision.
static float DriveIntoWall(RaceBench& bench, const Collision& collision) {
  bench.AddPlayer("skylineR34");
  bench.AddSurface(Layers::EngineWall, {-.5f, -1, -50}, {0, 5, 0}, {0, 0, 2000});
  bench.player->RespawnAt({collision.startX, 0, 0}, AngleAxis(collision.angle, Vector3Up));
  bench.SetSpeed(collision.speed);
  const float speed = bench.Handling().VelocityMagnitude();
  bench.RunUntil([&] { return bench.player->collisionResolver->GrindTime() > 0; });
  return speed;
}

TEST(Wall, PlayersWhoSteerAreKeptOnTheRoad) {
  constexpr float roadside = 8;  // m to the right of the road's middle
  struct Case {
    const char* behaviour;
    float steeringTime = 0;           // s
    float initialAngle = 0;           // degrees
    float roomOnTheRight = roadside;  // m
    bool isFork = false;
    bool staysOnRoad = false;
  };
  for (const Case& each : {
           Case{.behaviour = "steers for too long", .steeringTime = 1, .staysOnRoad = true},
           Case{.behaviour = "sleeps", .initialAngle = 15},
           Case{.behaviour = "takes a side road", .steeringTime = 1, .isFork = true},
           Case{.behaviour = "has enough room", .steeringTime = 1, .roomOnTheRight = 16},
       }) {
    SCOPED_TRACE(testing::Message() << "a player who " << each.behaviour);
    Reset();
    RaceBench bench;
    bench.AddRoad(1000);
    bench.AddPlayer("civic", middling, engine::Vector3Zero, each.initialAngle);
    for (const auto& node : engine::SceneObject::AllInScenes<AISteeringNode>()) {
      node->width.left = each.roomOnTheRight;               // NodeWidth::left is on the driver's right
      if (each.isFork) node->altNextNode = node->nextNode;  // a node with two successors is a fork
    }
    bench.SetSpeed(55);
    bench.HoldSteering(1, each.steeringTime);
    bench.HoldSteering(0, 1);
    EXPECT_EQ(bench.Position().x < roadside, each.staysOnRoad) << bench.Position().x << " m";
  }
}

TEST(Wall, ScrapesAlongAWall) {
  for (auto [degrees, leastSpeedKept] : {std::pair{10.f, .95f}, {20, .9f}, {40, .65f}}) {
    SCOPED_TRACE(testing::Message() << "collision at " << degrees << " degrees");
    Reset();
    RaceBench bench;
    const float speedBefore = DriveIntoWall(bench, {.angle = degrees, .speed = 40});
    bench.Run(.3f);
    const Vector3 velocity = bench.Handling().carRB->Velocity();
    EXPECT_GT(Magnitude(velocity), leastSpeedKept * speedBefore) << "the wall stops the car";
    EXPECT_NEAR(velocity.x / velocity.z, 0, .12f) << "the car bounces off instead of sliding along the wall";
    bench.HoldSteering(1, 1);  // towards the wall
    EXPECT_GT(bench.Handling().VelocityMagnitude(), .3f * speedBefore) << "the car stuck to the wall";
    EXPECT_LT(bench.Position().x, 0);
  }
}

TEST(Wall, LeavesAWallAsSoonAsItIsSteeredAway) {
  RaceBench bench;
  DriveIntoWall(bench, {.angle = 10, .speed = 60});
  bench.HoldSteering(.5f, 1);
  const float speed = bench.Handling().VelocityMagnitude(), xAtWall = bench.Position().x;
  bench.HoldSteering(-.5f, 1.1f);
  EXPECT_LT(bench.Position().x, xAtWall - 1);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), speed - 3);
}

TEST(Wall, ACarCanLeaveTheOuterWallOfABend) {
  RaceBench bench;
  DriveIntoWall(bench, {.angle = 10, .speed = 60});
  constexpr int framesPerSecond = 60;
  constexpr float duration = 1.5f, maxTimeAtWall = .85f;  // s
  int framesAtWall = 0;
  for (int frame = 0; frame < duration * framesPerSecond; ++frame) {
    bench.Controls().Steer(-.6f);
    bench.Run(1.f / framesPerSecond);
    bench.Handling().SetVelocity(bench.Handling().velocity() + Vector3Right * .3f);  // pushed outwards, as in a bend
    if (bench.Handling().IsGrinding()) ++framesAtWall;
  }
  EXPECT_LT(framesAtWall, maxTimeAtWall * framesPerSecond);
}

TEST(Wall, RecoversFromAHeadOnCollisionWithAWall) {
  for (const float degrees : {75, 90, 110}) {
    SCOPED_TRACE(testing::Message() << "collision at " << degrees << " degrees");
    Reset();
    RaceBench bench;
    bench.AddRoad(2000);
    DriveIntoWall(bench, {.angle = degrees, .speed = 40, .startX = -12});
    EXPECT_LT(bench.player->Health(), 98) << "the collision should cost more than 2 % of the car's health";
    EXPECT_LT(bench.RunUntil([&] { return bench.Handling().velocity().z > 15; }), 3);
  }
}
