#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// A physics step takes 0.02 s, so RunSteps(50) is a second.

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
  constexpr float force = 6, torque = 6;
  const float dt = Clock::step;
  const Case cases[] = {
      {ForceMode::Force, force * dt / boxMass, torque * dt / boxInertia},
      {ForceMode::Impulse, force / boxMass, torque / boxInertia},
      {ForceMode::VelocityChange, force, torque},
      {ForceMode::Acceleration, force * dt, torque * dt},
  };

  for (const Case& c : cases) {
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
  const float step = Clock::step * scale;
  Clock::scale = scale;
  Clock::step = step;
  auto body = FreeBox();
  body->AddForce({6, 0, 0}, ForceMode::Acceleration);
  RunSteps(1);
  ExpectNear(body->Velocity(), {6 * step, 0, 0});
  body->SetVelocity(Vector3Zero);
  body->AddForce({6, 0, 0}, ForceMode::Impulse);
  RunSteps(1);
  ExpectNear(body->Velocity(), {6 / boxMass, 0, 0});
}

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

TEST(RigidBody, ComputesItsCenterOfMassFromItsColliders) {
  auto body = AddBoxBody("car", {0, 5, 0}, {2, 1, 4});
  ExpectNear(body->CenterOfMass(), {0, 0, 0});
  auto trailer = SceneObject::Create("trailer", body->object);
  trailer->Transform()->SetLocalPosition({0, 0, 4});
  trailer->Add<BoxCollider>()->SetSize({2, 1, 4});
  ExpectNear(body->CenterOfMass(), {0, 0, 2});
}

TEST(RigidBody, KeepsACenterOfMassThatWasSet) {
  auto body = AddBoxBody("car", {0, 5, 0}, {2, 1, 4});
  body->SetUseGravity(false);
  body->SetCenterOfMass({0, -.3f, 0});
  auto trailer = SceneObject::Create("trailer", body->object);
  trailer->Transform()->SetLocalPosition({0, 0, 4});
  trailer->Add<BoxCollider>()->SetSize({2, 1, 4});
  ExpectNear(body->CenterOfMass(), {0, -.3f, 0});
  trailer->Get<BoxCollider>()->SetEnabled(false);
  ExpectNear(body->CenterOfMass(), {0, -.3f, 0});

  body->SetAngularVelocity({0, 3, 0});
  ExpectNear(body->PointVelocity({0, 5, 2}), {6, 0, 0});
  RunSteps(25);
  ExpectNear(body->WorldCenterOfMass(), {0, 4.7f, 0});  // the body rotates around it
  body->ResetCenterOfMass();
  ExpectNear(body->CenterOfMass(), {0, 0, 0});
  ExpectNear(PositionOf(*body), {0, 5, 0});
}

TEST(RigidBody, KeepsItsVelocityWhenItsTransformIsMoved) {
  auto body = AddBoxBody("box", {0, 0, 0});
  body->SetUseGravity(false);
  body->SetVelocity({5, 0, 0});
  RunSteps(1);
  body->object->Transform()->SetPosition({0, 50, 0});
  RunSteps(1);
  ExpectNear(PositionOf(*body), {.1f, 50, 0});
  ExpectNear(body->Velocity(), {5, 0, 0});
}

TEST(RigidBody, IgnoresForcesWhileItIsKinematic) {
  auto body = AddBoxBody("box", {0, 0, 0});
  body->SetUseGravity(false);
  body->SetVelocity({5, 0, 0});
  body->SetKinematic(true);
  body->AddForce({100, 0, 0});
  RunSteps(5);
  ExpectNear(PositionOf(*body), Vector3Zero);
  body->SetKinematic(false);
  RunSteps(1);
  ExpectNear(body->Velocity(), Vector3Zero);
  body->AddForce({1, 0, 0}, ForceMode::Impulse);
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

TEST(RigidBody, IsInterpolatedBetweenSteps) {
  struct Witness : Component {
    std::vector<float> steps, frames;
    void EachStep() override { steps.push_back(object->Transform()->Position().x); }
    void EachFrame() override { frames.push_back(object->Transform()->Position().x); }
  };
  auto body = AddBoxBody("box", {0, 0, 0});
  auto seen = body->object->Add<Witness>();
  body->SetUseGravity(false);
  body->SetInterpolated(true);
  body->SetVelocity({50, 0, 0});
  for (int i = 0; i < 40; ++i) RunFrame(.005);
  for (size_t i = 1; i < seen->steps.size(); ++i) EXPECT_NEAR(seen->steps[i] - seen->steps[i - 1], 1, 1e-3f);
  constexpr size_t firstInterpolated = 5;  // interpolation begins after the first steps
  for (size_t i = firstInterpolated; i < seen->frames.size(); ++i) EXPECT_NEAR(seen->frames[i] - seen->frames[i - 1], .25f, 1e-3f);

  const float at = seen->steps.back();
  body->object->Transform()->SetRotation(Euler(0, 90, 0));  // rotating a body between two steps doesn't move it
  RunSteps(1);
  EXPECT_NEAR(seen->steps.back(), at + 1, 1e-3f);
  EXPECT_NEAR(body->object->Transform()->EulerAngles().y, 90, .01f);
}

TEST(RigidBody, OnAChildObjectMovesIndependently) {
  auto car = AddBoxBody("car", {0, 0, 0}, {2, 1, 4});
  auto door = SceneObject::Create("door", car->object);
  door->Transform()->SetLocalPosition({3, 0, 0});
  auto panel = door->Add<BoxCollider>();
  car->SetUseGravity(false);
  car->SetVelocity({0, 0, 10});
  RunSteps(1);
  EXPECT_EQ(panel->Body(), car);
  EXPECT_NEAR(car->CenterOfMass().x, 3 / 9.f, 1e-3f);  // the car has 8 m³, the door 1 m³ at a distance of 3 m

  auto loose = door->Add<RigidBody>();  // the door comes off
  loose->SetUseGravity(false);
  loose->SetVelocity({1, 0, 0});
  RunSteps(50);
  EXPECT_EQ(panel->Body(), loose);
  ExpectNear(PositionOf(*car), {0, 0, 10.2f}, .01f);
  ExpectNear(door->Transform()->Position(), {4, 0, .2f}, .01f);

  loose->Destroy();  // the door belongs to the car again, at its current position
  RunSteps(50);
  EXPECT_EQ(panel->Body(), car);
  ExpectNear(door->Transform()->Position() - PositionOf(*car), {4, 0, -10}, .01f);
}

TEST(RigidBody, SleepsUntilItIsTouched) {
  AddBox("ground", {0, -.5f, 0}, {50, 1, 50});
  auto sleeper = AddBoxBody("sleeper", {0, .5f, 0}), runner = AddBoxBody("runner", {0, .5f, -10});
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  sleeper->object->Transform()->SetPosition({0, .5f, 1});  // moved by its transform and put to sleep, like traffic
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  ExpectNear(PositionOf(*sleeper), {0, .5f, 1});
  runner->SetVelocity({0, 0, 20});
  RunSteps(40);
  EXPECT_GT(PositionOf(*sleeper).z, 2);
}

TEST(RigidBody, RefusesInvalidNumbers) {
  std::vector<std::string> lines;
  LogListener listener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  auto body = AddBoxBody("box", {0, 1, 0});
  body->SetUseGravity(false);
  body->SetVelocity({1, 0, 0});
  const Vector3 bad(0, NAN, 0), far(0, INFINITY, 0);
  const std::vector<std::function<void()>> invalidCalls{[&] { body->SetVelocity(bad); }, [&] { body->SetAngularVelocity(far); },
      [&] { body->AddForce(bad); }, [&] { body->AddTorque(bad, ForceMode::Impulse); },
      [&] { body->AddForceAtPosition(Vector3One, bad); }, [&] { body->AddForceAtPosition(bad, Vector3One); },
      [&] { body->SetMass(NAN); }, [&] { body->SetMass(0); }, [&] { body->SetDrag(-1); }, [&] { body->SetCenterOfMass(bad); },
      [&] { Physics::Raycast(bad, Vector3Up); }, [&] { Physics::Raycast(Vector3Zero, far); },
      [&] { Physics::OverlapSphere(bad, 1); }};
  for (size_t i = 0; i < invalidCalls.size(); ++i) {
    invalidCalls[i]();
    EXPECT_EQ(lines.size(), i + 1);
  }
  ExpectNear(body->Velocity(), {1, 0, 0});
}

TEST(RigidBody, KeepsMovingAfterInfiniteForcesAndPositions) {
  std::vector<std::string> lines;
  LogListener listener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  auto body = AddBoxBody("box", {0, 1, 0}), neighbor = AddBoxBody("neighbor", {0, 0, 0});
  body->SetUseGravity(false);
  neighbor->SetUseGravity(false);
  body->SetVelocity({1, 0, 0});

  body->AddForce(Vector3(3e38f));  // each force is finite, but not their sum
  body->AddForce(Vector3(3e38f));
  RunSteps(1);
  EXPECT_EQ(lines.size(), 1u);
  body->object->Transform()->SetPosition({0, NAN, 0});
  RunSteps(2);
  EXPECT_EQ(lines.size(), 2u);

  ExpectNear(body->Velocity(), {1, 0, 0}, .1f);
  EXPECT_TRUE(IsFinite(PositionOf(*body)));
  EXPECT_TRUE(IsFinite(PositionOf(*neighbor)));
}

TEST(RigidBody, SlidesAsFarAsTheMaterialsAllow) {
  static PhysicMaterial asphalt, ice;
  asphalt.staticFriction = asphalt.dynamicFriction = .8f;
  ice.staticFriction = ice.dynamicFriction = 0;  // the ground's friction counts half, so the box still slows down
  auto ground = AddBox("ground", {0, -.5f, 0}, {200, 1, 200});
  ground->SetMaterial(&asphalt);
  struct Case {
    PhysicMaterial* material;
    float stoppingDistance;  // distance in m in which the box comes to rest from 10 m/s: v² / (2 μ g)
  };
  for (Case c : {Case{&asphalt, 100 / (2 * .8f * 9.81f)}, {&ice, 100 / (2 * .4f * 9.81f)}}) {
    auto body = AddBoxBody("box", {0, .5f, 0}, {4, 1, 4});
    body->object->Get<Collider>()->SetMaterial(c.material);
    body->SetVelocity({0, 0, 10});
    RunSteps(200);
    EXPECT_NEAR(PositionOf(*body).z, c.stoppingDistance, .3f);
    body->object->Destroy();
  }
}

TEST(RigidBody, BouncesAsHighAsItsMaterialAllows) {
  static PhysicMaterial rubber;
  rubber.bounciness = .8f;
  rubber.bounceCombine = Combine::Maximum;
  AddBox("ground", {0, -.5f, 0}, {200, 1, 200});
  constexpr float fall = 5, radius = .5f;  // m
  auto ball = AddAt<SphereCollider>("ball", {0, fall + radius, 0});
  ball->SetMaterial(&rubber);
  auto body = ball->object->Add<RigidBody>();
  float speedUpwards = 0;
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    speedUpwards = std::max(speedUpwards, body->Velocity().y);
  }
  const float impactSpeed = std::sqrt(2 * 9.81f * fall);
  EXPECT_NEAR(speedUpwards, rubber.bounciness * impactSpeed, .4f);
}

TEST(RigidBody, IsPushedOutOfOthersNoFasterThanAllowed) {
  struct Case {
    float limit;     // m/s
    float distance;  // m, after 0.1 s
  };
  for (Case c : {Case{0, 0}, {2, .2f}, {10, .8f}}) {
    auto wall = AddBox("wall", {0, 0, 0}, {4, 4, 4});
    auto body = AddBoxBody("box", {0, 0, 1.7f});  // 0.8 m inside the wall
    body->SetUseGravity(false);
    body->SetMaxDepenetrationVelocity(c.limit);
    RunSteps(5);
    EXPECT_NEAR(PositionOf(*body).z - 1.7f, c.distance, .05f) << c.limit;
    EXPECT_LT(Magnitude(body->Velocity()), .05f);
    wall->object->Destroy();
    body->object->Destroy();
  }
}

TEST(RigidBody, IsThrownByAnExplosion) {
  const auto thrown = [](Vector3 at, float lift) {
    auto body = AddBoxBody("box", at);
    body->SetUseGravity(false);
    body->SetMass(2);
    body->AddExplosionForce(/*force=*/40, /*center=*/{0, 0, 0}, /*radius=*/10, lift, ForceMode::Impulse);
    RunSteps(1);
    const Vector3 velocity = body->Velocity();
    body->object->Destroy();
    return velocity;
  };
  ExpectNear(thrown({5.5f, 0, 0}, 0), {10, 0, 0}, .05f);  // half of the force: the box's surface is at 5 m, half of the radius
  ExpectNear(thrown({0, 0, 11}, 0), Vector3Zero);
  EXPECT_GT(thrown({5.5f, 0, 0}, 3).y, 4);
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
  EXPECT_EQ(copy->object->Child("hull")->Get<BoxCollider>()->Size().z, 4);
  copy->AddForce({6, 0, 0}, ForceMode::Impulse);
  RunSteps(1);
  EXPECT_NEAR(copy->Velocity().x, 2 * (1 - .5f * Clock::step), 1e-4f);
}
