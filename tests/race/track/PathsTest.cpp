// Paths for cameras and other objects.
#include "core/splines/BezierSpline.h"
#include "core/splines/PointPathArray.h"
#include "game/race/track/Paths.h"
#include "tests/World.h"

using namespace engine;
using namespace KovraEngine;

TEST(Paths, AreParametrisedByLength) {
  PointPathArray path({{0, 0, 0}, {0, 0, 10}, {0, 0, 30}});
  EXPECT_FLOAT_EQ(path.GetPoint(.5f).z, 15);
  EXPECT_FLOAT_EQ(path.GetPoint(2.f).z, 30);  // paths end at 1
  EXPECT_FLOAT_EQ(path.GetNormalizedTime({5, 0, 20}), 2 / 3.f);
  path.SetSmoothing(.5f);
  EXPECT_EQ(path.GetPath().size(), 3u + 2 * 6) << "expected six more points in each of the two segments";
  EXPECT_FLOAT_EQ(path.GetPath().back().position.z, 30);
}

TEST(Paths, ATrajectoryFollowsGravity) {
  const Ref<TrajectoryPath> flight = world::Make<TrajectoryPath>();
  flight->object->Transform()->SetEulerAngles({0, /*yaw=*/90, 0});  // so the flight leads along x
  constexpr float speed = 10, duration = 2;                         // m/s; s
  flight->force = speed;
  flight->SetDuration(duration);
  const Vector3 end(speed * duration, -.5f * 9.81f * duration * duration, 0);  // falls by ½·g·t²
  EXPECT_LT(Distance(flight->GetPosition(1), end), .01f);
  EXPECT_NEAR(flight->GetNormalizedTime(flight->GetPosition(.6f)), .6f, .02f);
  flight->SetDrag(.5f);
  EXPECT_LT(Magnitude(flight->GetPosition(1)), Magnitude(end) - 1);
}

TEST(Paths, AFollowerMovesAlongASpline) {
  const Ref<Norv::Splines::BezierSpline> spline = world::Make<Norv::Splines::BezierSpline>();
  const Vector3 end(20, 0, 20);
  spline->m_Points = {{0, 0, 0}, {0, 0, 10}, {10, 0, 20}, end};
  const Ref<CameraDollyPath> path = spline->object->Add<CameraDollyPath>();
  EXPECT_LT(Distance(path->GetPosition(1), end), .01f);
  const Ref<PathFollower> follower = world::Make<PathFollower>();
  follower->path = path;
  follower->speed = 10;
  world::Play(1.5);
  const Vector3 position = PositionOf(*follower);
  EXPECT_LT(Distance(position, path->GetClosestPoint(position)), .5f);
  EXPECT_GT(Magnitude(position), 11) << "it should have moved 15 m along the curve, which is more than 11 m in a straight line";
  world::Play(4);
  EXPECT_LT(Distance(PositionOf(*follower), end), .5f);
}
