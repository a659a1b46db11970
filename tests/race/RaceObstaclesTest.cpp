// Cars that hit walls or obstacles on real tracks get on quickly.
#include "content/tracks/PieceTemplates.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/CarInput.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

TEST(WholeRace, ACarSlidesPastARoadIsland) {
  struct Course {
    float lateralOffset;  // m to the right of the road's centre
    float heading;        // degrees to the right
    float driftAngle;     // degrees to the right, between the heading and the car's orientation
    float speed = 60;     // m/s
  };
  const std::pair<const char*, std::vector<Course>> forks[] = {
      {"DTN_fork_A", {{0, 0, 0}, {.4f, 0, 0}, {-.8f, 0, 0}, {5.3f, -8, 0}, {4.4f, -8, 0}, {4.4f, -8, 15}, {-2.6f, 4, -30}}},
      {"QRY_fork_C", {{5.5f, -7, 0, 90}, {5.5f, -9, 0, 90}, {6, -11, 18, 90}}}};  // too late to change sides
  for (const auto& [name, courses] : forks) {
    Reset();
    const std::string fork = std::string("trackPiece_LA_") + name;
    WholeRace alone({.rivals = 0});
    alone.rules.level = "track_LA_" + std::string(name, 3) + "_Endless";
    TrackManager::overrideTrackPieces = {fork};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    for (const Course& course : courses) {
      const Transform& piece = *alone.race->Level()->trackManager->ActiveTrackPieces().at(2)->object->Transform();
      const content::Piece& model = content::ModelOf(fork);
      const float road = model.Yaw(60) * Rad2Deg + course.heading;
      car.RespawnAt(piece.TransformPoint(model.PositionAt(60, course.lateralOffset, .5f)), Euler(0, road + course.driftAngle, 0));
      car.Handling()->SetVelocity(Euler(0, road, 0) * Vector3(0, 0, course.speed));
      for (int i = 0; i < 90; ++i) {
        world::Frames(1, 1 / 60.);
        ASSERT_GT(Magnitude(car.Handling()->velocity()), 25)
            << name << ' ' << course.lateralOffset << " m aside, " << course.heading << " and " << course.driftAngle
            << " degrees, after " << i << " frames";
      }
    }
  }
}

TEST(WholeRace, ACarQuicklyRecoversFromAHeadOnCollision) {
  for (const float turned : {-80.f, -60.f}) {  // degrees relative to the road
    Reset();
    WholeRace alone({.rivals = 0});
    alone.Start();
    DriftCar& car = alone.Player();
    while (car.TrackProgressVal() < 60) world::Frames(1, 1 / 60.);  // m; the car is in the air until there
    ASSERT_TRUE(car.Handling()->IsTouchingGround());
    car.SwitchToPlayerControlled();
    car.CInput()->ClearSteering();  // the AI has left the steering as it was
    world::Play(1.1);               // waits until the car no longer follows the road by itself
    Transform& transform = *car.object->Transform();
    transform.SetRotation(AngleAxis(turned, Vector3Up) * transform.Rotation());
    car.Handling()->SetVelocity(transform.Forward() * 45.f);

    constexpr float goodSpeed = 25;  // m/s along the road
    const auto hasRecovered = [&] { return Dot(car.Handling()->velocity(), car.GetPlanarTrackForward()) >= goodSpeed; };
    float recoveryTime = 0;  // s
    float slowTime = 0;      // s
    bool hasHitWall = false;
    for (; recoveryTime < 4 && !(hasHitWall && hasRecovered()); recoveryTime += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      hasHitWall |= car.Handling()->VelocityMagnitude() < 35;
      if (car.Handling()->VelocityMagnitude() < goodSpeed) slowTime += 1 / 60.f;
    }
    EXPECT_TRUE(hasHitWall) << "the wall doesn't slow the car down";
    EXPECT_LT(slowTime, 1.9f) << turned;
    EXPECT_LT(recoveryTime, 2.6f) << turned;
  }
}

TEST(WholeRace, ObstaclesBesideAWallDoNotStopASlidingCar) {
  struct Course {
    const char* level;
    const char* piece;
    float z;              // m
    float lateralOffset;  // m
  };
  for (const Course& course : {Course{"track_LA_DKS_Endless", "trackPiece_LA_DKS_dip_C", 50, -10.8f},  // past the leg of a crane
           {"track_LA_QRY_Endless", "trackPiece_LA_QRY_tunnel_B", 35, 10.5f},                          // into a gallery
           {"track_SI_BNK_Endless", "trackPiece_SI_BNK_crest_A", 60, -9.5f}}) {                        // past a blast door
    Reset();
    WholeRace alone({.rivals = 0});
    alone.rules.level = course.level;
    TrackManager::overrideTrackPieces = {course.piece};
    alone.Start();
    DriftCar& car = alone.Player();
    car.SwitchToPlayerControlled();
    const Transform& piece = *alone.race->Level()->trackManager->ActiveTrackPieces().at(2)->object->Transform();
    const content::Piece& model = content::ModelOf(course.piece);
    const Quaternion heading = Euler(0, model.Yaw(course.z) * Rad2Deg + (course.lateralOffset > 0 ? 2 : -2), 0);
    car.RespawnAt(piece.TransformPoint(model.PositionAt(course.z, course.lateralOffset, .5f)), heading);
    car.Handling()->SetVelocity(heading * Vector3(0, 0, 85));
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      ASSERT_GT(Magnitude(car.Handling()->velocity()), 35) << course.piece << ", after " << i << " frames";
    }
  }
}
