#include <gtest/gtest.h>
#include "engine/core/Transform.h"
using namespace engine;

namespace {

void ExpectPosition(Vector3 actual, Vector3 expected) {
  EXPECT_LT(Distance(actual, expected), 1e-4f) << actual.x << ' ' << actual.y << ' ' << actual.z;
}

// A car that has turned to the right at x = 10, and one of its wheels.
struct TransformTest : testing::Test {
  TransformTest() {
    wheel->Transform()->SetLocalPosition({1, 0, 2});
    car->Transform()->SetPosition({10, 0, 0});
    car->Transform()->SetEulerAngles({0, 90, 0});
  }
  Ref<SceneObject> car = SceneObject::Create("car");
  Ref<SceneObject> wheel = SceneObject::Create("wheel", car);
  const Vector3 wheelPosition{12, 0, -1};  // the car's z axis points to the world's x, its x axis to the world's -z
};

}  // namespace

TEST_F(TransformTest, FollowsItsParent) {
  ExpectPosition(wheel->Transform()->Position(), wheelPosition);
  ExpectPosition(car->Transform()->InverseTransformPoint(wheelPosition), {1, 0, 2});
}

TEST_F(TransformTest, KeepsItsWorldPositionWithoutItsParent) {
  wheel->SetParent(nullptr);
  ExpectPosition(wheel->Transform()->Position(), wheelPosition);
}

TEST_F(TransformTest, KeepsItsLocalPositionBelowANewParent) {
  auto truck = SceneObject::Create("truck");
  truck->Transform()->SetPosition({0, 5, 0});
  wheel->SetParent(truck, KeptPose::Local);
  ExpectPosition(wheel->Transform()->LocalPosition(), {1, 0, 2});
  ExpectPosition(wheel->Transform()->Position(), {1, 5, 2});
}

TEST_F(TransformTest, CopiesKeepTheirPositions) {
  auto copy = car->Copy();
  copy->Transform()->SetPosition({20, 0, 0});
  ExpectPosition(copy->Child("wheel")->Transform()->Position(), wheelPosition + Vector3(10, 0, 0));
  EXPECT_EQ(copy->All<Transform>().size(), 1u) << "the copied Transform was added to the default one";
}
