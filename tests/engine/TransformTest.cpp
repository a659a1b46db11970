/*
 * Checks how poses pass from parents to children and into copies, and the rotation and
 * interpolation functions beneath them. Positions are compared by distance, since rotations leave
 * rounding errors.
 */
#include <gtest/gtest.h>
#include "engine/core/Transform.h"
using namespace engine;

static void Near(Vector3 a, Vector3 b) { EXPECT_LT(Distance(a, b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

TEST(Transform, FollowsItsParent) {
  auto car = SceneObject::Create("car"), wheel = SceneObject::Create("wheel", car);
  wheel->Transform()->SetLocalPosition({1, 0, 2});
  Near(wheel->Transform()->Position(), {1, 0, 2});
  car->Transform()->SetPosition({10, 0, 0});
  car->Transform()->SetEulerAngles({0, 90, 0});
  Near(wheel->Transform()->Position(), {12, 0, -1});  // +y rotates to the right: z becomes x, and x becomes -z
  Near(car->Transform()->InverseTransformPoint({12, 0, -1}), {1, 0, 2});
  // Without a second argument, SetParent keeps the pose in the world.
  wheel->SetParent(nullptr);
  Near(wheel->Transform()->Position(), {12, 0, -1});
  // Now the local numbers stay and the wheel jumps: turned by 90°, (12, 0, -1) becomes (-1, 0,
  // -12), and the car's x adds 10.
  wheel->SetParent(car, KeptPose::Local);
  Near(wheel->Transform()->LocalPosition(), {12, 0, -1});
  Near(wheel->Transform()->Position(), {9, 0, -12});
}

TEST(Transform, CopiesKeepTheirPositions) {
  auto car = SceneObject::Create("car"), wheel = SceneObject::Create("wheel", car);
  wheel->Transform()->SetLocalPosition({1, 2, 3});
  auto copy = car->Copy();
  copy->Transform()->SetPosition({5, 0, 0});
  Near(copy->Child("wheel")->Transform()->Position(), {6, 2, 3});
  EXPECT_EQ(copy->All<Transform>().size(), 1u);
}

TEST(Maths, EulerAnglesSurviveARoundTrip) {
  // Rotations are compared, not angles, as different angles can describe the same rotation. At a
  // pitch of 90°, yaw and roll turn about the same axis.
  for (Vector3 angles : {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(90, 40, 0), Vector3(0, 0, 359)})
    EXPECT_LT(Angle(Euler(ToEuler(Euler(angles))), Euler(angles)), .1f);
  Near(Euler(0, 90, 0) * Vector3Forward, Vector3Right);
  Near(LookRotation({0, 0, -2}) * Vector3Forward, {0, 0, -1});
  // Opposite vectors leave the axis of rotation open.
  Near(FromToRotation(Vector3Up, -Vector3Up) * Vector3Up, {0, -1, 0});
}

// Seen from the origin, these points are so close in direction that the cosine of their angle
// rounds to 1 in a float.
TEST(Maths, SlerpIsPreciseFarFromTheOrigin) {
  const Vector3 from(1900, 4, 2300);
  for (const float apart : {.3f, 1.f, 3.f})
    EXPECT_LT(Distance(Slerp(from, from + Vector3(apart, 0, 0), .5f), from + Vector3(apart / 2, 0, 0)), .002f) << apart;
}
