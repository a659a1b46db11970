#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// A physics step takes 0.02 s, so RunSteps(50) is a second.

// ---- forces

static constexpr float boxMass = 2;                          // t
static constexpr float boxInertia = boxMass * (1 + 1) / 12;  // mass * (width² + depth²) / 12, for a box of 1 m

// Adds a box on which only the test's forces act.
static Ref<RigidBody> FreeBox() {
  auto body = AddBoxBody("box", {0, 0, 0});
  body->SetMass(boxMass);
  body->SetUseGravity(false);
  body->SetAngularDrag(0);
  body->SetMaxAngularVelocity(100);
  return body;
}

TEST(RigidBody, ForcesAndTorquesChangeVelocities) {
  struct Case {
    ForceMode mode;
    float velocity;  // m/s
    float spin;      // radians/s
  };
  constexpr float force = 6;   // kN
  constexpr float torque = 6;  // kN·m
  const float dt = Clock::step;
  const Case cases[] = {
      {ForceMode::Force, force * dt / boxMass, torque * dt / boxInertia},
      {ForceMode::Impulse, force / boxMass, torque / boxInertia},
      {ForceMode::VelocityChange, force, torque},
      {ForceMode::Acceleration, force * dt, torque * dt},
  };

  for (const Case& c : cases) {
    SCOPED_TRACE(EnumNames<ForceMode>::Of(c.mode));
    auto body = FreeBox();
    body->AddForce({force, 0, 0}, c.mode);
    body->AddTorque({0, torque, 0}, c.mode);
    RunSteps(1);
    ExpectNear(body->Velocity(), {c.velocity, 0, 0});
    ExpectNear(body->AngularVelocity(), {0, c.spin, 0});
    RunSteps(1);  // forces only last for one step
    ExpectNear(body->Velocity(), {c.velocity, 0, 0});
    body->object->Destroy();
  }
}

TEST(RigidBody, SlowMotionWeakensForcesButNotImpulses) {
  constexpr float scale = .25f;
  Clock::scale = scale;
  Clock::step *= scale;
  auto body = FreeBox();
  body->AddForce({6, 0, 0}, ForceMode::Acceleration);
  RunSteps(1);
  ExpectNear(body->Velocity(), {6 * Clock::step, 0, 0});
  body->SetVelocity(Vector3Zero);
  body->AddForce({6, 0, 0}, ForceMode::Impulse);
  RunSteps(1);
  ExpectNear(body->Velocity(), {6 / boxMass, 0, 0});
}

TEST(RigidBody, IgnoresForcesWhileItIsKinematic) {
  auto body = FreeBox();
  body->SetVelocity({5, 0, 0});
  body->SetKinematic(true);
  body->AddForce({100, 0, 0});
  RunSteps(5);
  ExpectNear(PositionOf(*body), Vector3Zero);
  body->SetKinematic(false);
  RunSteps(1);
  ExpectNear(body->Velocity(), Vector3Zero);
  body->AddForce({1, 0, 0}, ForceMode::VelocityChange);
  RunSteps(1);
  ExpectNear(body->Velocity(), {1, 0, 0});
}

TEST(RigidBody, IgnoresForcesWhileItIsFrozen) {
  auto body = FreeBox();
  body->SetVelocity({1, 0, 0});
  body->SetFrozen(true);
  body->AddForce({1, 0, 0}, ForceMode::Impulse);
  RunSteps(3);
  ExpectNear(body->Velocity(), Vector3Zero);
}

TEST(RigidBody, IsThrownByAnExplosion) {
  const auto velocityAfterExplosion = [](Vector3 position, float lift) {
    auto body = FreeBox();
    body->object->Transform()->SetPosition(position);
    body->AddExplosionForce(/*force=*/40, /*center=*/{0, 0, 0}, /*radius=*/10, lift, ForceMode::Impulse);
    RunSteps(1);
    const Vector3 velocity = body->Velocity();
    body->object->Destroy();
    return velocity;
  };
  // The box's surface is at 5 m, half of the radius, so half of the force acts.
  ExpectNear(velocityAfterExplosion({5.5f, 0, 0}, /*lift=*/0), {40 * .5f / boxMass, 0, 0}, .05f);
  ExpectNear(velocityAfterExplosion({0, 0, 11}, /*lift=*/0), Vector3Zero);
  EXPECT_GT(velocityAfterExplosion({5.5f, 0, 0}, /*lift=*/3).y, 4);
}

// ---- the centre of mass

// Adds a trailer of the same size as the car. The trailer's centre is 4 m ahead of the car's centre.
static Ref<BoxCollider> AddTrailer(const RigidBody& car) {
  auto trailer = SceneObject::Create("trailer", car.object);
  trailer->Transform()->SetLocalPosition({0, 0, 4});
  auto collider = trailer->Add<BoxCollider>();
  collider->SetSize({2, 1, 4});
  return collider;
}

TEST(RigidBody, ComputesItsCenterOfMassFromItsColliders) {
  auto car = AddBoxBody("car", {0, 5, 0}, {2, 1, 4});
  ExpectNear(car->CenterOfMass(), {0, 0, 0});
  AddTrailer(*car);
  ExpectNear(car->CenterOfMass(), {0, 0, 2});
}

TEST(RigidBody, KeepsACenterOfMassThatWasSet) {
  constexpr Vector3 center(0, -.3f, 0);
  auto car = AddBoxBody("car", {0, 5, 0}, {2, 1, 4});
  car->SetCenterOfMass(center);
  auto trailer = AddTrailer(*car);
  ExpectNear(car->CenterOfMass(), center);
  trailer->SetEnabled(false);
  ExpectNear(car->CenterOfMass(), center);
  car->ResetCenterOfMass();
  ExpectNear(car->CenterOfMass(), {0, 0, 0});
}

TEST(RigidBody, RotatesAroundItsCenterOfMass) {
  auto body = AddBoxBody("box", {0, 5, 0});
  body->SetUseGravity(false);
  body->SetCenterOfMass({0, 0, 1});
  body->SetAngularVelocity({0, 3, 0});
  ExpectNear(body->PointVelocity({0, 5, 3}), {6, 0, 0});  // 3 radians/s, 2 m ahead of the centre
  RunSteps(25);
  ExpectNear(body->WorldCenterOfMass(), {0, 5, 1});
  EXPECT_GT(Distance(PositionOf(*body), {0, 5, 0}), .5f) << "the object doesn't move around the centre";
}

// ---- movement

TEST(RigidBody, FallsAndRests) {
  AddBox("ground", {0, -.5f, 0}, {20, 1, 20});
  auto body = AddBoxBody("box", {0, 3, 0});
  RunSteps(25);
  EXPECT_NEAR(body->Velocity().y, Physics::Gravity.y / 2, 1e-3f) << "it has fallen for half a second";
  RunSteps(100);
  ExpectNear(PositionOf(*body), {0, .5f, 0}, .01f);
  RunSteps(150);
  EXPECT_TRUE(body->IsSleeping());
}

TEST(RigidBody, KeepsItsVelocityWhenItsTransformIsMoved) {
  auto body = FreeBox();
  body->SetVelocity({5, 0, 0});
  RunSteps(1);
  body->object->Transform()->SetPosition({0, 50, 0});
  RunSteps(1);
  ExpectNear(PositionOf(*body), {5 * Clock::step, 50, 0});
  ExpectNear(body->Velocity(), {5, 0, 0});
}

namespace {
// Records the x coordinate of its object.
struct PositionRecorder : Component {
  std::vector<float> inSteps;
  std::vector<float> inFrames;
  void EachStep() override { inSteps.push_back(PositionOf(*this).x); }
  void EachFrame() override { inFrames.push_back(PositionOf(*this).x); }
};
}  // namespace

// Adds an interpolated box, which moves by 1 m in each step, and runs four frames for each step.
static Ref<PositionRecorder> RecordInterpolatedBox() {
  auto body = FreeBox();
  body->SetInterpolated(true);
  body->SetVelocity({50, 0, 0});
  auto recorder = body->object->Add<PositionRecorder>();
  for (int i = 0; i < 40; ++i) RunFrame(.005);
  return recorder;
}

TEST(RigidBody, IsInterpolatedBetweenSteps) {
  const Ref<PositionRecorder> recorder = RecordInterpolatedBox();
  const std::vector<float>& inSteps = recorder->inSteps;
  for (size_t i = 1; i < inSteps.size(); ++i) EXPECT_NEAR(inSteps[i] - inSteps[i - 1], 1, 1e-3f);
  const std::vector<float>& inFrames = recorder->inFrames;
  constexpr size_t firstInterpolated = 5;  // interpolation begins after the first steps
  for (size_t i = firstInterpolated; i < inFrames.size(); ++i) EXPECT_NEAR(inFrames[i] - inFrames[i - 1], .25f, 1e-3f);
}

TEST(RigidBody, IsNotMovedByARotationBetweenSteps) {
  const Ref<PositionRecorder> recorder = RecordInterpolatedBox();
  const float lastPosition = recorder->inSteps.back();
  recorder->object->Transform()->SetRotation(Euler(0, 90, 0));
  RunSteps(1);
  EXPECT_NEAR(recorder->inSteps.back(), lastPosition + 1, 1e-3f);
  EXPECT_NEAR(recorder->object->Transform()->EulerAngles().y, 90, .01f);
}

// ---- child objects and copies

namespace {
// A car that drives along z, and a door on its right side, which can get a body of its own.
struct CarWithDoor : testing::Test {
  CarWithDoor() {
    car->SetUseGravity(false);
    car->SetVelocity({0, 0, 10});
    door->Transform()->SetLocalPosition({3, 0, 0});
  }
  Ref<RigidBody> LoosenDoor() {
    auto doorBody = door->Add<RigidBody>();
    doorBody->SetUseGravity(false);
    doorBody->SetVelocity({1, 0, 0});
    return doorBody;
  }
  Ref<RigidBody> car = AddBoxBody("car", {0, 0, 0}, {2, 1, 4});
  Ref<SceneObject> door = SceneObject::Create("door", car->object);
  Ref<BoxCollider> panel = door->Add<BoxCollider>();
};
}  // namespace

TEST_F(CarWithDoor, IsOneBody) {
  RunSteps(50);
  EXPECT_EQ(panel->Body(), car);
  ExpectNear(PositionOf(*panel), {3, 0, 10}, .01f);
  EXPECT_NEAR(car->CenterOfMass().x, 3 / 9.f, 1e-3f);  // the car has 8 m³, the door 1 m³ at a distance of 3 m
}

TEST_F(CarWithDoor, LosesADoorThatGetsItsOwnBody) {
  const Ref<RigidBody> doorBody = LoosenDoor();
  RunSteps(50);
  EXPECT_EQ(panel->Body(), doorBody);
  ExpectNear(PositionOf(*car), {0, 0, 10}, .01f);
  ExpectNear(PositionOf(*panel), {3 + 1, 0, 0}, .01f);
}

TEST_F(CarWithDoor, TakesTheDoorAlongAgainWhenTheDoorsBodyIsDestroyed) {
  const Ref<RigidBody> doorBody = LoosenDoor();
  RunSteps(50);
  const Vector3 offset = PositionOf(*panel) - PositionOf(*car);
  doorBody->Destroy();
  RunSteps(50);
  EXPECT_EQ(panel->Body(), car);
  ExpectNear(PositionOf(*panel) - PositionOf(*car), offset, .01f);
}

TEST(RigidBody, CopiesAreLikeTheOriginal) {
  auto car = SceneObject::CreateTemplate("car");
  auto body = car->Add<RigidBody>();
  body->SetMass(3);
  body->SetUseGravity(false);
  body->SetDrag(.5f);
  SceneObject::Create("hull", car.get())->Add<BoxCollider>()->SetSize({2, 1, 4});

  auto copy = car->Copy()->Get<RigidBody>();
  EXPECT_EQ(copy->Mass(), 3);
  EXPECT_EQ(copy->Drag(), .5f);
  EXPECT_EQ(copy->object->Child("hull")->Get<BoxCollider>()->Size().z, 4);
  RunSteps(50);
  ExpectNear(PositionOf(*copy), {0, 0, 0});  // without gravity
}
