#include "engine/physics/HingeJoint.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// A car with a door on its right side. Once the door has come loose, it is a body of its own, which a hinge connects to the car.
struct HingeTest : testing::Test {
  static constexpr Vector3 doorOnCar{1.1f, 0, 0};  // position of the door's centre in the car's space
  static constexpr Vector3 hingeOnDoor{0, 0, .5f};

  HingeTest() {
    car->SetMass(1.2f);
    car->SetUseGravity(false);
    door->Transform()->SetLocalPosition(doorOnCar);
    door->Add<BoxCollider>()->SetSize({.1f, 1, 1});
  }
  void LoosenDoor() {
    doorBody = door->Add<RigidBody>();
    doorBody->SetMass(.05f);
    doorBody->SetUseGravity(false);
    doorBody->SetAngularDrag(0);
    hinge = door->Add<HingeJoint>();
    hinge->SetConnectedBody(car);
    hinge->SetAnchor(hingeOnDoor);
    hinge->SetAxis(Vector3Up);
  }
  // Returns the distance in m between the hinge's ends on the door and on the car.
  float Gap() const {
    const Vector3 endOnDoor = door->Transform()->TransformPoint(hingeOnDoor);
    const Vector3 endOnCar = car->object->Transform()->TransformPoint(doorOnCar + hingeOnDoor);
    return Distance(endOnDoor, endOnCar);
  }

  Ref<RigidBody> car = AddBoxBody("car", {0, 0, 0}, {2, 1, 4});
  Ref<SceneObject> door = SceneObject::Create("door", car->object);
  Ref<RigidBody> doorBody;
  Ref<HingeJoint> hinge;
};

TEST_F(HingeTest, LetsTheDoorSwingWithinItsLimits) {
  LoosenDoor();
  hinge->SetUseLimits(true);
  hinge->SetLimits(70, -1);  // the joint sorts its limits
  car->SetVelocity({0, 0, 20});
  doorBody->SetVelocity({0, 0, 20});
  doorBody->SetAngularVelocity({0, 3, 0});
  float widestAngle = 0;  // degrees
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    widestAngle = std::max(widestAngle, hinge->Angle());
  }
  EXPECT_NEAR(widestAngle, 70, 3);
  EXPECT_LT(Gap(), .02f);
}

TEST_F(HingeTest, ReleasesTheDoorWhenItIsDestroyed) {
  LoosenDoor();
  RunSteps(1);
  hinge->Destroy();
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_GT(Gap(), 5);
}

TEST_F(HingeTest, HoldsNothingIfTheCarWasDestroyedBeforeTheFirstStep) {
  LoosenDoor();
  car->Destroy();
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_GT(PositionOf(*doorBody).x, 5);
}

TEST_F(HingeTest, HoldsTheDoorAgainOnceTheCarIsEnabledAgain) {
  LoosenDoor();
  RunSteps(1);
  car->SetEnabled(false);
  RunSteps(1);
  car->SetEnabled(true);
  RunSteps(1);
  doorBody->SetVelocity({9, 0, 0});
  RunSteps(50);
  EXPECT_LT(Gap(), .1f);
}

// A crash loosens the door between two steps, while its car is shown up to one step late.
TEST_F(HingeTest, HoldsADoorThatComesLooseAtSpeed) {
  car->SetInterpolated(true);
  car->SetVelocity({0, 0, 80});
  for (int i = 0; i < 7; ++i) RunFrame(.015);  // 0.105 s: 5 steps of 0.02 s and a quarter of the next one
  LoosenDoor();
  doorBody->SetVelocity({0, 0, 80});
  for (int i = 0; i < 20; ++i) {
    RunFrame(.02);
    ExpectNear(car->object->Transform()->InverseTransformPoint(door->Transform()->Position()), doorOnCar, .02f);
  }
}
