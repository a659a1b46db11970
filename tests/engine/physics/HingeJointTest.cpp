#include "engine/physics/HingeJoint.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// A car with a door, which is a body of its own and hangs on the car by a hinge.
struct HingeTest : testing::Test {
  HingeTest() {
    car->SetMass(1.2f);
    car->SetUseGravity(false);
    door->Transform()->SetLocalPosition({1.1f, 0, 0});
    door->Add<BoxCollider>()->SetSize({.1f, 1, 1});
  }
  void HangDoor() {
    doorBody = door->Add<RigidBody>();
    doorBody->SetMass(.05f);
    doorBody->SetUseGravity(false);
    doorBody->SetAngularDrag(0);
    hinge = door->Add<HingeJoint>();
    hinge->SetConnectedBody(car);
    hinge->SetAnchor({0, 0, .5f});
    hinge->SetAxis(Vector3Up);
  }
  // The distance in m between the hinge's two halves.
  float Gap() const {
    const Vector3 onDoor = door->Transform()->TransformPoint({0, 0, .5f});
    const Vector3 onCar = car->object->Transform()->TransformPoint({1.1f, 0, .5f});
    return Distance(onDoor, onCar);
  }
  Ref<RigidBody> car = AddBoxBody("car", {0, 0, 0}, {2, 1, 4});
  Ref<SceneObject> door = SceneObject::Create("door", car->object);
  Ref<RigidBody> doorBody;
  Ref<HingeJoint> hinge;
};

TEST_F(HingeTest, LetsADoorSwingWithinItsLimits) {
  HangDoor();
  hinge->SetUseLimits(true);
  hinge->SetLimits(70, -1);  // the joint sorts its limits
  car->SetVelocity({0, 0, 20});
  doorBody->SetVelocity({0, 0, 20});
  doorBody->SetAngularVelocity({0, 3, 0});
  float widest = 0;  // degrees
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    widest = std::max(widest, hinge->Angle());
  }
  EXPECT_NEAR(widest, 70, 3);
  EXPECT_LT(Gap(), .02f);
}

TEST_F(HingeTest, TheDoorFliesAwayWithoutIt) {
  HangDoor();
  RunSteps(1);
  hinge->Destroy();
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_GT(Gap(), 5);
}

TEST_F(HingeTest, HoldsNothingIfTheOtherBodyWasDestroyedBefore) {
  HangDoor();
  car->Destroy();
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_GT(PositionOf(*doorBody).x, 5);
}

TEST_F(HingeTest, HoldsAgainOnceTheOtherBodyIsEnabledAgain) {
  HangDoor();
  RunSteps(1);
  car->SetEnabled(false);
  RunSteps(1);
  car->SetEnabled(true);
  RunSteps(1);
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_LT(Gap(), .1f);
}

// In a crash, a door becomes a body between two steps, while its car is rendered up to one step late.
TEST_F(HingeTest, HoldsADoorThatComesLooseAtSpeed) {
  car->SetInterpolated(true);
  car->SetVelocity({0, 0, 80});
  for (int i = 0; i < 7; ++i) RunFrame(.015);  // ends between two steps
  HangDoor();
  doorBody->SetVelocity({0, 0, 80});
  for (int i = 0; i < 20; ++i) {
    RunFrame(.02);
    ExpectNear(car->object->Transform()->InverseTransformPoint(door->Transform()->Position()), {1.1f, 0, 0}, .02f);
  }
}
