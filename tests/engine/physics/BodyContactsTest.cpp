// How bodies slide, bounce and push each other.
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

static void AddGround(Ref<PhysicMaterial> material = nullptr) {
  // The box is 1 m thick and its centre is at -0.5 m, so the surface is at y = 0 and a box of
  // height 1 rests at y = 0.5.
  AddBox("ground", {0, -.5f, 0}, {200, 1, 200})->SetMaterial(material);
}

TEST(BodyContacts, MaterialsDetermineHowFarABodySlides) {
  PhysicMaterial asphalt, ice;
  asphalt.staticFriction = asphalt.dynamicFriction = .8f;
  ice.staticFriction = ice.dynamicFriction = 0;
  AddGround(&asphalt);
  const struct {
    PhysicMaterial* material;
    float friction;  // the average of box and ground
  } boxes[] = {{&asphalt, .8f}, {&ice, .4f}};
  for (const auto& [material, friction] : boxes) {
    constexpr float speed = 10;
    auto body = AddBoxBody("box", {0, .5f, 0}, {4, 1, 4});
    body->object->Get<Collider>()->SetMaterial(material);
    body->SetVelocity({0, 0, speed});
    // 4 s at 0.02 s per step. The longer slide, with friction 0.4, ends after 10 / (0.4 * 9.81) =
    // 2.5 s.
    RunSteps(200);
    // The distance in which friction uses up the kinetic energy: 100 / (2 * 0.8 * 9.81) = 6.4 m on
    // asphalt, and twice that for ice.
    const float stoppingDistance = speed * speed / (2 * friction * 9.81f);
    EXPECT_NEAR(PositionOf(*body).z, stoppingDistance, .3f);
    // The next box starts at the same place and needs a clear path.
    body->object->Destroy();
  }
}

TEST(BodyContacts, BouncinessDeterminesHowFastABodyBounces) {
  PhysicMaterial rubber;
  rubber.bounciness = .8f;
  // The larger bounciness of the two colliders counts, so the ground, which has no material, can't
  // reduce the ball's 0.8.
  rubber.bounceCombine = Combine::Maximum;
  AddGround();
  constexpr float fall = 5, radius = .5f;  // m
  auto ball = AddAt<SphereCollider>("ball", {0, fall + radius, 0});
  ball->SetMaterial(&rubber);
  auto body = ball->object->Add<RigidBody>();
  float speedUpwards = 0;
  // The fall takes about 1 s of these 2 s. The highest upward speed is the one just after the
  // first bounce, about 0.8 * 9.9 = 7.9 m/s.
  for (int i = 0; i < 100; ++i) {
    RunSteps(1);
    speedUpwards = std::max(speedUpwards, body->Velocity().y);
  }
  const float impactSpeed = std::sqrt(2 * 9.81f * fall);
  EXPECT_NEAR(speedUpwards, rubber.bounciness * impactSpeed, .4f);
}

TEST(BodyContacts, OverlappingBodiesAreSeparatedNoFasterThanAllowed) {
  constexpr float overlap = .8f;  // m
  const struct {
    float maxSpeed;  // m/s
    float distance;  // m, after 0.1 s
  } cases[] = {{0, 0}, {2, .2f}, {10, overlap}};
  for (const auto& [maxSpeed, distance] : cases) {
    SCOPED_TRACE(maxSpeed);
    auto wall = AddBox("wall", {0, 0, 0}, {4, 4, 4});
    const float start = 2 + .5f - overlap;  // half the wall's depth plus half the box's depth
    auto body = AddBoxBody("box", {0, 0, start});
    body->SetUseGravity(false);
    body->SetMaxDepenetrationVelocity(maxSpeed);
    RunSteps(5);
    EXPECT_NEAR(PositionOf(*body).z - start, distance, .05f);
    EXPECT_LT(Magnitude(body->Velocity()), .05f) << "the body has gained speed";
    wall->object->Destroy();
    body->object->Destroy();
  }
}

TEST(BodyContacts, ABodySleepsUntilItIsTouched) {
  AddGround();
  auto sleeper = AddBoxBody("sleeper", {0, .5f, 1});
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  auto runner = AddBoxBody("runner", {0, .5f, -10});
  runner->SetVelocity({0, 0, 20});
  // The gap between the boxes is 10 m, which takes at least 25 steps at 20 m/s. The rest is for
  // the push.
  RunSteps(40);
  EXPECT_GT(PositionOf(*sleeper).z, 2);
}

TEST(BodyContacts, ABodyCanBeMovedAndPutToSleepAgain) {
  AddGround();
  auto sleeper = AddBoxBody("sleeper", {0, .5f, 0});
  sleeper->Sleep();
  RunSteps(5);
  sleeper->object->Transform()->SetPosition({0, .5f, 1});  // wakes the body
  // Must follow the move, which would otherwise leave the body awake.
  sleeper->Sleep();
  RunSteps(5);
  EXPECT_TRUE(sleeper->IsSleeping());
  ExpectNear(PositionOf(*sleeper), {0, .5f, 1});
}
