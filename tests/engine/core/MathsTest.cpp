/*
 * Checks rotations and interpolation within tolerances, as floats don't give exact results.
 */
#include <gtest/gtest.h>
#include "engine/core/Maths.h"
using namespace engine;

static void ExpectEqual(Vector3 actual, Vector3 expected) {
  EXPECT_LT(Distance(actual, expected), 1e-4f) << actual.x << ' ' << actual.y << ' ' << actual.z;
}

TEST(Maths, EulerAnglesSurviveARoundTrip) {
  // Compares rotations instead of angles, since different angles can describe the same rotation.
  for (Vector3 angles : {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(90, 40, 0), Vector3(0, 0, 359)})
    EXPECT_LT(Angle(Euler(ToEuler(Euler(angles))), Euler(angles)), .1f);
}

TEST(Maths, RotationsTurnVectors) {
  ExpectEqual(Euler(0, 90, 0) * Vector3Forward, Vector3Right);
  ExpectEqual(LookRotation({0, 0, -2}) * Vector3Forward, {0, 0, -1});
  ExpectEqual(FromToRotation(Vector3Up, -Vector3Up) * Vector3Up, {0, -1, 0});
}

TEST(Maths, SlerpIsPreciseFarFromTheOrigin) {
  // Almost 3000 from the origin, points 0.3 apart differ by an angle of about 0.0001, whose cosine
  // rounds to 1 in a float.
  const Vector3 from(1900, 4, 2300);
  for (const float apart : {.3f, 1.f, 3.f})
    EXPECT_LT(Distance(Slerp(from, from + Vector3(apart, 0, 0), .5f), from + Vector3(apart / 2, 0, 0)), .002f) << apart;
}
