/*
 * Checks which contact and trigger callbacks objects receive, in which order, and with which
 * values. A ContactRecorder on an object turns its callbacks into a list of short texts and keeps
 * some of their data, and the tests compare these after a fixed number of physics steps. The two
 * fixtures put a recorder on both partners, so that both views of one encounter can be checked.
 * Through atBegin, a test can also change the scene from within a callback.
 */
#include "core/Layers.h"
#include "tests/World.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;
using testing::Each, testing::ElementsAre;

namespace {

// Records the contacts of its object.
struct ContactRecorder : Component {
  struct Begin {
    Vector3 normal;            // of the first point
    Vector3 relativeVelocity;  // Contact::relativeVelocity
    Vector3 ownVelocity;       // during the callback
  };
  // In order of arrival, with contacts and triggers in the same list, so tests can check whole
  // sequences.
  std::vector<std::string> events;  // with the name of the other object, such as "begin floor"
  std::vector<Begin> begins;
  size_t pointCount = 0;  // at the last "stay"
  std::function<void(const Contact&)> atBegin;

  // Counts exact matches only: "begin floor" doesn't include "stay floor".
  int Count(std::string_view event) const { return int(std::ranges::count(events, event)); }

  void AtContactBegin(const Contact& contact) override {
    events.push_back("begin " + contact.object->name);
    // Is null for an object without a body, such as the floor. Its own velocity is then recorded
    // as zero.
    const Ref<RigidBody> body = object->Get<RigidBody>();
    begins.push_back({
        .normal = contact.points[0].normal,
        .relativeVelocity = contact.relativeVelocity,
        .ownVelocity = body ? body->Velocity() : Vector3Zero,
    });
    // Comes last, so that the record holds the state before the handler changes velocities or
    // destroys the other object.
    if (atBegin) atBegin(contact);
  }
  void AtContactStay(const Contact& contact) override {
    events.push_back("stay " + contact.object->name);
    pointCount = contact.points.size();
  }
  void AtContactEnd(const Contact& contact) override { events.push_back("end " + contact.object->name); }
  void AtTriggerEnter(Ref<Collider> other) override { events.push_back("enter " + other->object->name); }
  void AtTriggerExit(Ref<Collider> other) override { events.push_back("exit " + other->object->name); }
};

// A ball that hits the floor in the second step.
struct BallContact : testing::Test {
  // The members below are initialized before this body runs, in the order of their declaration. So
  // the ball exists here, and it has to stay declared before its recorder.
  BallContact() { ball->SetVelocity({1, -8, 0}); }
  Ref<ContactRecorder> floorRecorder = AddBox("floor", {0, -.5f, 0}, {20, 1, 20})->object->Add<ContactRecorder>();
  Ref<RigidBody> ball = AddAt<SphereCollider>("ball", {0, .6f, 0})->object->Add<RigidBody>();
  Ref<ContactRecorder> ballRecorder = ball->object->Add<ContactRecorder>();
};

// A trigger, and a car without gravity in front of it.
struct Trigger : testing::Test {
  Trigger() {
    gate->SetTrigger(true);
    car->SetUseGravity(false);
  }
  // Reaches from z = 4.5 to z = 5.5, while the car starts around z = 0 and so outside of it.
  Ref<BoxCollider> gate = AddBox("gate", {0, 0, 5}, {4, 4, 1});
  Ref<ContactRecorder> gateRecorder = gate->object->Add<ContactRecorder>();
  Ref<RigidBody> car = AddBoxBody("car", {0, 0, 0});
  Ref<ContactRecorder> carRecorder = car->object->Add<ContactRecorder>();
};

}  // namespace

TEST_F(BallContact, NotifiesBothObjects) {
  RunSteps(4);
  // The contact begins in step 2, and steps 3 and 4 report one "stay" each.
  EXPECT_THAT(ballRecorder->events, ElementsAre("begin floor", "stay floor", "stay floor"));
  EXPECT_THAT(floorRecorder->events, ElementsAre("begin ball", "stay ball", "stay ball"));

  // Throws the ball up to end the contact. The counts below make sure that this gives one "end"
  // and no second "begin".
  ball->SetVelocity({0, 5, 0});
  RunSteps(5);
  EXPECT_EQ(ballRecorder->events.back(), "end floor");
  EXPECT_EQ(ballRecorder->Count("begin floor"), 1);
  EXPECT_EQ(ballRecorder->Count("end floor"), 1);
}

TEST_F(BallContact, ReportsTheVelocityOfTheImpact) {
  RunSteps(4);
  ASSERT_EQ(ballRecorder->begins.size(), 1u);
  // With steps of 0.02 s, this is 8 + 0.39 = 8.39 m/s.
  const float impactSpeed = 8 + 2 * 9.81f * Clock::step;  // 8 m/s, and the gravity of two steps
  const ContactRecorder::Begin& ofBall = ballRecorder->begins[0];
  ExpectNear(ofBall.normal, Vector3Up);
  ExpectNear(ofBall.relativeVelocity, {-1, impactSpeed, 0}, .05f);  // the floor's velocity minus the ball's, before the collision
  // The callback runs after the collision has been resolved, so the body's own velocity no longer
  // tells how hard the impact was. That is what relativeVelocity is for.
  EXPECT_NEAR(ofBall.ownVelocity.y, 0, .01f) << "the ball doesn't have its velocity after the collision yet";

  ASSERT_EQ(floorRecorder->begins.size(), 1u);
  const ContactRecorder::Begin& ofFloor = floorRecorder->begins[0];
  ExpectNear(ofFloor.normal, -Vector3Up);
  // The same impact from the floor's side: normal and relative velocity have the opposite sign.
  ExpectNear(ofFloor.relativeVelocity, {1, -impactSpeed, 0}, .05f);
}

TEST(Contact, HandlersCanDestroyWhatACarHitsAndRestoreItsSpeed) {
  constexpr Vector3 carVelocity(0, 0, 60);
  auto car = AddBoxBody("car", {0, 1, 0}, {2, 1, 4});
  car->SetUseGravity(false);
  car->SetVelocity(carVelocity);
  constexpr int crateCount = 10;
  std::vector<Ref<RigidBody>> crates;
  for (int i = 0; i < crateCount; ++i) {
    // The crates stand 6 m apart, from z = 10 to z = 64, all in the path of the car.
    crates.push_back(AddBoxBody("crate", {0, 1, 10 + 6.f * i}));
    crates.back()->SetMass(.1f);
    crates.back()->SetUseGravity(false);
  }

  auto recorder = car->object->Add<ContactRecorder>();
  recorder->atBegin = [&](const Contact& contact) {
    // The collision has already changed the car's velocity at this point, so what the handler sets
    // next is what remains.
    EXPECT_LT(car->Velocity().z, carVelocity.z) << "the crate has not slowed the car down";
    car->SetVelocity(carVelocity);
    car->SetAngularVelocity(Vector3Zero);
    // A destroyed crate sends neither "stay" nor "end", which is why the recorder has one event
    // per crate below.
    contact.object->Destroy();
  };
  // 1.4 s at 60 m/s are 84 m, enough to pass the last crate at 64 m.
  constexpr int steps = 70;
  RunSteps(steps);

  EXPECT_EQ(recorder->events.size(), size_t(crateCount));
  EXPECT_THAT(recorder->events, Each("begin crate"));
  for (const ContactRecorder::Begin& begin : recorder->begins) ExpectNear(begin.relativeVelocity, -carVelocity, .01f);
  // A Ref to a destroyed object tests as false.
  for (const auto& crate : crates) EXPECT_FALSE(crate);
  ExpectNear(car->Velocity(), carVelocity);
  constexpr float lossPerCrate = .12f;  // m, as measured: the car is a little slower in the step of the contact
  // Ten crates may cost 1.2 m of the 84 m in total.
  EXPECT_NEAR(PositionOf(*car).z, carVelocity.z * steps * Clock::step, crateCount * lossPerCrate);
}

TEST(Contact, IsReportedOnceForAllCollidersOfABody) {
  AddBox("ground", {0, -.5f, 0}, {20, 1, 20});
  auto car = SceneObject::Create("car");
  car->Transform()->SetPosition({0, .5f, 0});
  car->Add<RigidBody>();
  for (const float side : {-1.f, 1.f}) {
    // The wheels and the hull have colliders but no bodies of their own, so they belong to the
    // body of their parent, the car.
    auto wheel = SceneObject::Create("wheel", car);
    wheel->Transform()->SetLocalPosition({side, 0, 0});
    wheel->Add<SphereCollider>();
  }
  SceneObject::Create("hull", car)->Add<BoxCollider>()->SetSize({1.5f, 1, 3});

  auto recorder = car->Add<ContactRecorder>();
  constexpr int steps = 10;
  RunSteps(steps);
  // A sphere touches the flat ground in one point, so the two wheels alone couldn't give four.
  EXPECT_GE(recorder->pointCount, 4u) << "the points of hull and wheels aren't reported together";
  EXPECT_EQ(recorder->Count("begin ground"), 1);
  EXPECT_EQ(recorder->Count("end ground"), 0);
  // A step may give either a "begin" or a "stay", thus at most ten events in ten steps.
  EXPECT_LE(recorder->events.size(), size_t(steps)) << "there is more than one report in a step";
}

TEST_F(Trigger, ReportsEnteringAndLeavingObjects) {
  car->SetVelocity({0, 0, 10});
  // In 1.2 s the car moves 12 m, well past the far side of the gate.
  RunSteps(60);
  EXPECT_THAT(gateRecorder->events, ElementsAre("enter car", "exit car"));
  EXPECT_THAT(carRecorder->events, ElementsAre("enter gate", "exit gate"));
  // A trigger only notifies: it neither slows the car down nor deflects it.
  ExpectNear(car->Velocity(), {0, 0, 10});
}

TEST_F(Trigger, KeepsABodyThatFallsAsleepInside) {
  RunSteps(1);
  // A kinematic body isn't moved by forces, so the car stays inside the gate until the test moves
  // it.
  car->SetKinematic(true);
  car->object->Transform()->SetPosition(PositionOf(*gate));
  RunSteps(300);  // 6 s; bodies fall asleep after 2 s
  // Falling asleep must not look like leaving, and there must be no second "enter" either.
  EXPECT_THAT(gateRecorder->events, ElementsAre("enter car"));
  car->object->Transform()->SetPosition({0, 0, 9});
  RunSteps(5);
  EXPECT_THAT(gateRecorder->events, ElementsAre("enter car", "exit car"));
}

TEST(Contact, CanBeSwitchedOffInSeveralWays) {
  auto floor = AddBox("floor", {0, -.5f, 0}, {20, 1, 20});
  floor->object->layer = Layers::EngineGround;
  auto body = AddBoxBody("box", {0, .5f, 0});
  auto box = body->object->Get<BoxCollider>();
  // Each change has to be undone by its switchOn, since the next case starts with a box that rests
  // on the floor. The pair of colliders is passed in reverse order the second time, so the order
  // must not matter.
  const struct {
    const char* change;
    std::function<void()> switchOff;
    std::function<void()> switchOn;
  } cases[] = {
      {
          "the floor's layer",
          [&] { floor->object->layer = Layers::EngineCollectable; },  // doesn't collide with the box's default layer
          [&] { floor->object->layer = Layers::EngineGround; },
      },
      {"the floor's collider", [&] { floor->SetEnabled(false); }, [&] { floor->SetEnabled(true); }},
      {"the box's collider", [&] { box->SetEnabled(false); }, [&] { box->SetEnabled(true); }},
      {
          "this pair of colliders",
          [&] { Physics::IgnoreCollision(floor, box); },
          [&] { Physics::IgnoreCollision(box, floor, /*ignore=*/false); },
      },
      {"the body's collisions", [&] { body->SetDetectCollisions(false); }, [&] { body->SetDetectCollisions(true); }},
  };
  for (const auto& [change, switchOff, switchOn] : cases) {
    SCOPED_TRACE(change);
    // The previous case left the box below the surface and falling. It restarts 0.1 m above its
    // resting height, without speed or rotation.
    body->object->Transform()->SetPositionAndRotation({0, .6f, 0}, Euler(0, 0, 0));
    body->SetVelocity(Vector3Zero);
    RunSteps(30);
    EXPECT_NEAR(PositionOf(*body).y, .5f, .01f) << "the box doesn't rest on the floor";
    switchOff();
    // In 0.2 s, a free fall covers about 0.2 m, which takes the box from 0.5 to about 0.3 m,
    // clearly below the limit.
    RunSteps(10);
    EXPECT_LT(PositionOf(*body).y, .45f) << "the box doesn't fall through the floor";
    switchOn();
  }
}
