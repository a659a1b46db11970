#include <gtest/gtest.h>
#include "engine/core/Maths.h"

using namespace engine;

static void ExpectNear(Vector3 a, Vector3 b) { EXPECT_LT(Distance(a, b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

TEST(Maths, VectorsTurnTheShorterWay) {
  const Vector3 right{2, 0, 0}, forward{0, 0, 4};
  const float half = std::sqrt(.5f) * 3;
  ExpectNear(Slerp(right, forward, .5f), {half, 0, half});
  ExpectNear(Slerp(right, forward, 2), forward);
  ExpectNear(Slerp(right, right * 2.f, .5f), {3, 0, 0});
  EXPECT_NEAR(Magnitude(Slerp(right, -right, .5f)), 2, 1e-4f);
  ExpectNear(Slerp(Vector3(0), forward, .5f), {0, 0, 2});
}

TEST(Maths, RotationsBlendTheShorterWay) {
  const Quaternion a = Euler(0, 10, 0), b = Euler(0, 350, 0);
  for (const Quaternion& middle : {Lerp(a, b, .5f), Slerp(a, b, .5f), Lerp(a, b * -1.f, .5f)}) ExpectNear(middle * Vector3Forward, Vector3Forward);
  ExpectNear(Vector3(TRS({1, 2, 3}, Euler(0, 90, 0), {1, 1, 2}) * Vector4(0, 0, 1, 1)), {3, 2, 3});
}

TEST(Maths, EulerAnglesComeBack) {
  for (Vector3 angles : {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(90, 40, 0), Vector3(0, 0, 359)})
    EXPECT_LT(Angle(Euler(ToEuler(Euler(angles))), Euler(angles)), .1f);
  ExpectNear(Euler(0, 90, 0) * Vector3Forward, Vector3Right);
  ExpectNear(LookRotation({0, 0, -2}) * Vector3Forward, {0, 0, -1});
  ExpectNear(FromToRotation(Vector3Up, -Vector3Up) * Vector3Up, {0, -1, 0});
}
