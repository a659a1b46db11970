#include "engine/physics/HingeJoint.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

namespace {
struct CarWithDoor {
  Ref<RigidBody> car = BoxBody("car", {0, 0, 0}, {2, 1, 4});
  Ref<SceneObject> door = SceneObject::Create("door", car->object);
  CarWithDoor() {
    car->SetMass(1.2f);
    car->SetUseGravity(false);
    door->Transform()->SetLocalPosition({1.1f, 0, 0});
    door->Add<BoxCollider>()->SetSize({.1f, 1, 1});
  }
};
}  // namespace

TEST(HingeJoint, LetsADoorSwingWithinItsLimits) {
  const auto [car, door] = CarWithDoor();
  auto body = door->Add<RigidBody>();
  body->SetMass(.05f);
  body->SetUseGravity(false);
  body->SetAngularDrag(0);
  auto hinge = door->Add<HingeJoint>();
  hinge->SetConnectedBody(car);
  hinge->SetAnchor({0, 0, .5f});
  hinge->SetAxis(Vector3Up);
  hinge->SetUseLimits(true);  // the limits are sorted, whatever their order
  hinge->SetLimits(70, -1);
  car->SetVelocity({0, 0, 20});
  body->SetVelocity({0, 0, 20});
  body->SetAngularVelocity({0, 3, 0});
  float widest = 0;  // degrees
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    widest = std::max(widest, hinge->Angle());
  }
  EXPECT_NEAR(widest, 70, 3);
  const auto gap = [&door = door, &car = car] {
    return Distance(door->Transform()->TransformPoint({0, 0, .5f}), car->object->Transform()->TransformPoint({1.1f, 0, .5f}));
  };
  EXPECT_LT(gap(), .02f);

  hinge->Destroy();
  body->SetVelocity({9, 0, 20});
  RunSteps(50);
  EXPECT_GT(gap(), 5);  // without the hinge, it flies away
}

// In a crash, a door becomes a body between two steps, while its car is rendered up to one step late.
TEST(HingeJoint, HoldsADoorThatComesLooseAtSpeed) {
  const auto [car, door] = CarWithDoor();
  car->SetInterpolated(true);
  car->SetVelocity({0, 0, 80});
  for (int i = 0; i < 7; ++i) RunFrame(.015);
  auto body = door->Add<RigidBody>();
  body->SetMass(.05f);
  body->SetVelocity({0, 0, 80});
  auto hinge = door->Add<HingeJoint>();
  hinge->SetConnectedBody(car);
  hinge->SetAxis(Vector3Up);
  for (int i = 0; i < 20; ++i) {
    RunFrame(.02);
    ExpectNear(car->object->Transform()->InverseTransformPoint(door->Transform()->Position()), {1.1f, 0, 0}, .02f);
  }
}
