#include <gtest/gtest.h>
#include "engine/core/Transform.h"
using namespace engine;

static void Near(Vector3 a, Vector3 b) { EXPECT_LT(Distance(a, b), 1e-4f) << a.x << ' ' << a.y << ' ' << a.z; }

TEST(Transform, FollowsTheOneAbove) {
  auto car = SceneObject::Create("car"), wheel = SceneObject::Create("wheel", car);
  wheel->Transform()->SetLocalPosition({1, 0, 2});
  Near(wheel->Transform()->Position(), {1, 0, 2});
  car->Transform()->SetPosition({10, 0, 0});
  car->Transform()->SetEulerAngles({0, 90, 0});
  Near(wheel->Transform()->Position(), {12, 0, -1});   // +y turns to the right: z comes to x, x to -z
  Near(car->Transform()->InverseTransformPoint({12, 0, -1}), {1, 0, 2});
  wheel->SetParent(nullptr);
  Near(wheel->Transform()->Position(), {12, 0, -1});
  wheel->SetParent(car, false);
  Near(wheel->Transform()->LocalPosition(), {12, 0, -1});
  Near(wheel->Transform()->Position(), {9, 0, -12});
}

TEST(Transform, CopiesKeepTheirPlaces) {
  auto car = SceneObject::Create("car"), wheel = SceneObject::Create("wheel", car);
  wheel->Transform()->SetLocalPosition({1, 2, 3});
  auto copy = car->Copy();
  copy->Transform()->SetPosition({5, 0, 0});
  Near(copy->Child("wheel")->Transform()->Position(), {6, 2, 3});
  EXPECT_EQ(copy->All<Transform>().size(), 1u);
}
