// Cars that hit walls or obstacles on real tracks get on quickly.
#include "game/vehicle/physics/CarInput.h"
#include "tests/race/PieceRace.h"
using namespace engine;
using namespace KovraEngine;

// ---- the island that divides the road at a fork

static constexpr float beforeIsland = 60;  // m from the start of a fork

static void ExpectToSlidePastIsland(const char* fork, const std::vector<CarPlacement>& placements) {
  const PieceRace race(fork);
  for (const CarPlacement& placement : placements) {
    SCOPED_TRACE(testing::Message() << placement.lateralOffset << " m to the right, heading " << placement.heading
                                    << " degrees, drifting by " << placement.driftAngle << " degrees");
    race.PlaceCar(placement);
    race.ExpectSpeedAbove(/*minSpeed=*/25, /*seconds=*/1.5f);
  }
}

TEST(RaceObstacles, ACarSlidesPastTheIslandOfAFork) {
  ExpectToSlidePastIsland("trackPiece_LA_DTN_fork_A",
      {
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
      });
}

TEST(RaceObstacles, ACarThatCrossesTheRoadTooLateSlidesPastTheIsland) {
  ExpectToSlidePastIsland("trackPiece_LA_QRY_fork_C",
      {
          {.z = beforeIsland, .lateralOffset = 5.5f, .heading = -7, .speed = 90},
          {.z = beforeIsland, .lateralOffset = 5.5f, .heading = -9, .speed = 90},
          {.z = beforeIsland, .lateralOffset = 6, .heading = -11, .speed = 90, .driftAngle = 18},
      });
}

// ---- walls

TEST(RaceObstacles, DoNotStopACarThatSlidesAlongAWall) {
  const struct {
    const char* obstacle;
    const char* piece;
    float z;              // m from the start of the piece
    float lateralOffset;  // m to the right
  } cases[] = {
      {"the leg of a crane", "trackPiece_LA_DKS_dip_C", 50, -10.8f},
      {"the entrance of a gallery", "trackPiece_LA_QRY_tunnel_B", 35, 10.5f},
      {"a blast door", "trackPiece_SI_BNK_crest_A", 60, -9.5f},
  };
  for (const auto& [obstacle, piece, z, lateralOffset] : cases) {
    SCOPED_TRACE(obstacle);
    Reset();
    const PieceRace race(piece);
    const float towardsWall = lateralOffset > 0 ? 2 : -2;  // degrees
    race.PlaceCar({.z = z, .lateralOffset = lateralOffset, .heading = towardsWall, .speed = 85});
    race.ExpectSpeedAbove(/*minSpeed=*/35, /*seconds=*/1);
  }
}

// Lets the AI drive until the car has landed after the start, and then gives the controls to the test.
static void TakeControlOnTheRoad(const WholeRace& session) {
  constexpr float afterLanding = 60;  // m from the start
  DriftCar& car = session.Player();
  ASSERT_TRUE(session.PlayUntil([&] { return car.TrackProgressVal() >= afterLanding; }, 20));
  ASSERT_TRUE(car.Handling()->IsTouchingGround());
  car.SwitchToPlayerControlled();
  car.CInput()->ClearSteering();  // the AI has left the steering as it was
  world::Play(1.1);               // the steering assistance continues for 1 s, see DriftHandling::SteerAlongRoadside
}

// Turns the car by this angle, in degrees to the right, and lets it drive in its new direction.
static void Turn(const DriftCar& car, float angle) {
  constexpr float speed = 45;  // m/s
  Transform& transform = *car.object->Transform();
  transform.SetRotation(AngleAxis(angle, Vector3Up) * transform.Rotation());
  car.Handling()->SetVelocity(transform.Forward() * speed);
}

TEST(RaceObstacles, ACarQuicklyRecoversFromAHeadOnCollision) {
  for (const float angle : {-80.f, -60.f}) {  // degrees from the road's direction to that of the car
    SCOPED_TRACE(angle);
    Reset();
    WholeRace session({.rivals = 0});
    session.Start();
    TakeControlOnTheRoad(session);
    if (HasFatalFailure()) return;
    const DriftCar& car = session.Player();
    Turn(car, angle);

    const auto speed = [&] { return Magnitude(car.Handling()->velocity()); };
    constexpr float maxSpeedAfterHit = 35;  // m/s
    ASSERT_TRUE(session.PlayUntil([&] { return speed() < maxSpeedAfterHit; }, 4)) << "the wall doesn't slow the car down";

    constexpr float goodSpeed = 25;  // m/s
    const auto drivesOn = [&] { return Dot(car.Handling()->velocity(), car.GetPlanarTrackForward()) >= goodSpeed; };
    float slowTime = 0;  // s
    for (float time = 0; !drivesOn(); time += 1 / 60.f) {
      ASSERT_LT(time, 2.6f) << "the car doesn't drive on along the road";
      world::Frames(1, 1 / 60.);
      if (speed() < goodSpeed) slowTime += 1 / 60.f;
    }
    EXPECT_LT(slowTime, 1.9f);
  }
}
