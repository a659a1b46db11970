// Cars that hit walls or obstacles on real tracks get on quickly.
#include "game/vehicle/physics/CarInput.h"
#include "tests/race/PieceRace.h"
using namespace engine;
using namespace KovraEngine;

static constexpr float beforeIsland = 60;  // m from the start of a fork; a little before the island that divides the road

TEST(RaceObstacles, ACarSlidesPastTheIslandOfAFork) {
  const CarPlacement placements[] = {
      // head-on
      {.z = beforeIsland, .lateralOffset = 0, .heading = 0, .speed = 60},
      {.z = beforeIsland, .lateralOffset = .4f, .heading = 0, .speed = 60},
      {.z = beforeIsland, .lateralOffset = -.8f, .heading = 0, .speed = 60},
      // from the side
      {.z = beforeIsland, .lateralOffset = 5.3f, .heading = -8, .speed = 60},
      {.z = beforeIsland, .lateralOffset = 4.4f, .heading = -8, .speed = 60},
      // drifting
      {.z = beforeIsland, .lateralOffset = 4.4f, .heading = -8, .speed = 60, .driftAngle = 15},
      {.z = beforeIsland, .lateralOffset = -2.6f, .heading = 4, .speed = 60, .driftAngle = -30},
  };
  const PieceRace race("trackPiece_LA_DTN_fork_A");
  for (const CarPlacement& placement : placements) {
    SCOPED_TRACE(testing::Message() << placement.lateralOffset << " m aside, " << placement.heading << ", " << placement.driftAngle
                                    << " degrees");
    race.PlaceCar(placement);
    race.ExpectSpeedAbove(/*minSpeed=*/25, /*seconds=*/1.5f);
  }
}

TEST(RaceObstacles, ACarThatCrossesTheRoadTooLateSlidesPastTheIsland) {
  const CarPlacement placements[] = {
      {.z = beforeIsland, .lateralOffset = 5.5f, .heading = -7, .speed = 90},
      {.z = beforeIsland, .lateralOffset = 5.5f, .heading = -9, .speed = 90},
      {.z = beforeIsland, .lateralOffset = 6, .heading = -11, .speed = 90, .driftAngle = 18},
  };
  const PieceRace race("trackPiece_LA_QRY_fork_C");
  for (const CarPlacement& placement : placements) {
    SCOPED_TRACE(testing::Message() << placement.lateralOffset << " m aside, " << placement.heading << " degrees");
    race.PlaceCar(placement);
    race.ExpectSpeedAbove(/*minSpeed=*/25, /*seconds=*/1.5f);
  }
}

TEST(RaceObstacles, DoNotStopACarThatSlidesAlongAWall) {
  const struct {
    const char* description;
    const char* piece;
    float z;              // m from the start of the piece
    float lateralOffset;  // m to the right
  } cases[] = {
      {"past the leg of a crane", "trackPiece_LA_DKS_dip_C", 50, -10.8f},
      {"into a gallery", "trackPiece_LA_QRY_tunnel_B", 35, 10.5f},
      {"past a blast door", "trackPiece_SI_BNK_crest_A", 60, -9.5f},
  };
  for (const auto& [description, piece, z, lateralOffset] : cases) {
    SCOPED_TRACE(description);
    Reset();
    const PieceRace race(piece);
    const float towardsWall = lateralOffset > 0 ? 2 : -2;  // degrees
    race.PlaceCar({.z = z, .lateralOffset = lateralOffset, .heading = towardsWall, .speed = 85});
    race.ExpectSpeedAbove(/*minSpeed=*/35, /*seconds=*/1);
  }
}

// Turns the car against a wall at speed, and measures how long it takes to drive on.
TEST(RaceObstacles, ACarQuicklyRecoversFromAHeadOnCollision) {
  for (const float turned : {-80.f, -60.f}) {  // degrees relative to the road
    SCOPED_TRACE(turned);
    Reset();
    WholeRace session({.rivals = 0});
    session.Start();
    DriftCar& car = session.Player();
    const DriftHandling& handling = *car.Handling();
    ASSERT_TRUE(session.PlayUntil([&] { return car.TrackProgressVal() >= 60; }, 20));  // m; the car has landed after the start
    ASSERT_TRUE(handling.IsTouchingGround());
    car.SwitchToPlayerControlled();
    car.CInput()->ClearSteering();  // the AI has left the steering as it was
    world::Play(1.1);               // the steering assistance continues for 1 s, see DriftHandling::SteerAlongRoadside
    Transform& transform = *car.object->Transform();
    transform.SetRotation(AngleAxis(turned, Vector3Up) * transform.Rotation());
    car.Handling()->SetVelocity(transform.Forward() * 45.f);

    constexpr float maxSpeedAfterHit = 35;  // m/s
    constexpr float goodSpeed = 25;         // m/s along the road
    float time = 0;                         // s, including the way to the wall
    float slowTime = 0;                     // s
    bool hasHitWall = false;
    const auto hasRecovered = [&] { return hasHitWall && Dot(handling.velocity(), car.GetPlanarTrackForward()) >= goodSpeed; };
    for (; time < 4 && !hasRecovered(); time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      hasHitWall |= handling.VelocityMagnitude() < maxSpeedAfterHit;
      if (handling.VelocityMagnitude() < goodSpeed) slowTime += 1 / 60.f;
    }
    EXPECT_TRUE(hasHitWall) << "the wall doesn't slow the car down";
    EXPECT_LT(slowTime, 1.9f);
    EXPECT_LT(time, 2.6f);
  }
}
