#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

namespace {

struct Ear : Component {  // records the contacts of its object
  struct Heard {
    std::string what;
    std::string object;  // name of the other object
    Vector3 normal;
    Vector3 relative;  // Contact::relativeVelocity
    Vector3 velocity;  // velocity of its own object during the callback
    int points;
  };
  std::vector<Heard> heard;
  std::function<void(const Contact&)> atContact;
  void Note(const char* what, const Contact& c) {
    auto body = object->Get<RigidBody>();
    heard.push_back({what, c.object->name, c.points.empty() ? Vector3Zero : c.points[0].normal, c.relativeVelocity,
        body ? body->Velocity() : Vector3Zero, int(c.points.size())});
    if (atContact) atContact(c);
  }
  void AtContactBegin(const Contact& c) override { Note("begin", c); }
  void AtContactStay(const Contact& c) override { Note("stay", c); }
  void AtContactEnd(const Contact& c) override { Note("end", c); }
  void AtTriggerEnter(Ref<Collider> c) override { heard.push_back({"enter", c->object->name}); }
  void AtTriggerExit(Ref<Collider> c) override { heard.push_back({"exit", c->object->name}); }
  int Count(std::string_view what) const {
    return int(std::count_if(heard.begin(), heard.end(), [&](auto& h) { return h.what == what; }));
  }
};

}  // namespace

TEST(Contact, NotifiesBothObjectsAfterTheSolver) {
  auto floor = AddBox("floor", {0, -.5f, 0}, {20, 1, 20})->object->Add<Ear>();
  auto ball = AddAt<SphereCollider>("ball", {0, .6f, 0})->object->Add<RigidBody>();
  auto ear = ball->object->Add<Ear>();
  ball->SetVelocity({1, -8, 0});
  RunSteps(4);
  ASSERT_EQ(ear->heard.size(), 3u);  // the contact begins in the second step, and lasts for two more
  EXPECT_EQ(ear->heard[0].what, "begin");
  EXPECT_EQ(ear->heard[0].object, "floor");
  EXPECT_EQ(ear->heard[1].what, "stay");
  ExpectNear(ear->heard[0].normal, Vector3Up);
  const float impactSpeed = 8 + 2 * 9.81f * Clock::step;           // 8 m/s, and the gravity of two steps
  ExpectNear(ear->heard[0].relative, {-1, impactSpeed, 0}, .05f);  // the floor's velocity minus its own, before the collision
  EXPECT_NEAR(ear->heard[0].velocity.y, 0, .01f);                  // the velocity after the collision
  ASSERT_EQ(floor->heard.size(), 3u);
  EXPECT_EQ(floor->heard[0].object, "ball");
  ExpectNear(floor->heard[0].normal, -Vector3Up);
  ExpectNear(floor->heard[0].relative, {1, -impactSpeed, 0}, .05f);

  ball->SetVelocity({0, 5, 0});
  RunSteps(5);
  EXPECT_EQ(ear->heard.back().what, "end");
  EXPECT_EQ(ear->Count("begin"), 1);
  EXPECT_EQ(ear->Count("end"), 1);
}

// A car drives through crates: its contact handler restores the car's velocity and destroys the crate.
TEST(Contact, HandlersWriteVelocitiesAndDestroyOthers) {
  auto car = AddBoxBody("car", {0, 1, 0}, {2, 1, 4});
  car->SetUseGravity(false);
  auto ear = car->object->Add<Ear>();
  std::vector<Ref<RigidBody>> crates;
  for (int i = 0; i < 10; ++i) {
    crates.push_back(AddBoxBody("crate", {0, 1, 10 + 6.f * i}));
    crates[i]->SetMass(.1f);
    crates[i]->SetUseGravity(false);
  }
  car->SetVelocity({0, 0, 60});
  ear->atContact = [&](const Contact& c) {
    EXPECT_LT(car->Velocity().z, 60);
    car->SetVelocity({0, 0, 60});
    car->SetAngularVelocity(Vector3Zero);
    c.object->Destroy();
  };
  RunSteps(70);
  EXPECT_EQ(ear->Count("begin"), 10);
  EXPECT_EQ(ear->Count("begin"), int(ear->heard.size()));
  for (auto& heard : ear->heard) ExpectNear(heard.relative, {0, 0, -60}, .01f);
  for (auto& crate : crates) EXPECT_FALSE(crate);
  ExpectNear(car->Velocity(), {0, 0, 60});
  constexpr float lossPerCrate = .12f;  // m, as measured: the car is a little slower in the step of the contact
  EXPECT_NEAR(car->object->Transform()->Position().z, 60 * 70 * Clock::step, 10 * lossPerCrate);
}

TEST(Contact, IsReportedOncePerBody) {
  AddBox("ground", {0, -.5f, 0}, {20, 1, 20});
  auto car = SceneObject::Create("car");
  car->Transform()->SetPosition({0, .5f, 0});
  car->Add<RigidBody>();
  auto ear = car->Add<Ear>();
  for (float side : {-1.f, 1.f}) {
    auto wheel = SceneObject::Create("wheel", car);
    wheel->Transform()->SetLocalPosition({side, 0, 0});
    wheel->Add<SphereCollider>();
  }
  auto hull = SceneObject::Create("hull", car)->Add<BoxCollider>();
  hull->SetSize({1.5f, 1, 3});
  RunSteps(10);
  ASSERT_FALSE(ear->heard.empty());
  EXPECT_EQ(ear->Count("begin"), 1);
  EXPECT_GE(ear->heard.back().points, 4);
  EXPECT_EQ(ear->Count("begin") + ear->Count("stay"), int(ear->heard.size()));
}

TEST(Trigger, ReportsEnteringAndLeavingObjects) {
  auto gate = AddBox("gate", {0, 0, 5}, {4, 4, 1});
  gate->SetTrigger(true);
  auto ear = gate->object->Add<Ear>();
  auto car = AddBoxBody("car", {0, 0, 0});
  car->SetUseGravity(false);
  car->SetDrag(0);
  auto carEar = car->object->Add<Ear>();
  car->SetVelocity({0, 0, 10});
  RunSteps(60);
  ASSERT_EQ(ear->heard.size(), 2u);
  EXPECT_EQ(ear->heard[0].what + " " + ear->heard[0].object, "enter car");
  EXPECT_EQ(ear->heard[1].what, "exit");
  ASSERT_EQ(carEar->heard.size(), 2u);
  EXPECT_EQ(carEar->heard[0].object, "gate");
  ExpectNear(car->Velocity(), {0, 0, 10});

  car->SetKinematic(true);  // is put into the trigger, and rests there
  car->object->Transform()->SetPosition({0, 0, 5});
  RunSteps(300);
  EXPECT_EQ(ear->heard.size(), 3u) << "a sleeping body stays inside: it enters, but doesn't leave";
  car->object->Transform()->SetPosition({0, 0, 9});
  RunSteps(5);
  EXPECT_EQ(ear->heard.size(), 4u) << "the body has left, but no exit was reported";
}

TEST(Contact, FollowsLayersSwitchesAndIgnoredPairs) {
  auto floor = AddBox("floor", {0, -.5f, 0}, {20, 1, 20});
  auto body = AddBoxBody("box", {0, .6f, 0});
  auto box = body->object->Get<BoxCollider>();
  struct Case {
    const char* what;
    std::function<void()> off, on;
  };
  const Case cases[] = {
      // The box is on layer 0, which collides with layer 11 (EngineGround), but not with layer 10 (EngineCollectable).
      {"layer", [&] { floor->object->layer = 10; }, [&] { floor->object->layer = 11; }},
      {"the floor's switch", [&] { floor->SetEnabled(false); }, [&] { floor->SetEnabled(true); }},
      {"its own switch", [&] { box->SetEnabled(false); }, [&] { box->SetEnabled(true); }},
      {"ignored pair", [&] { Physics::IgnoreCollision(floor, box); }, [&] { Physics::IgnoreCollision(box, floor, false); }},
      {"detection", [&] { body->SetDetectCollisions(false); }, [&] { body->SetDetectCollisions(true); }},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    body->object->Transform()->SetPositionAndRotation({0, .6f, 0}, Quaternion(1, 0, 0, 0));
    body->SetVelocity(Vector3Zero);
    c.on();
    RunSteps(30);
    EXPECT_NEAR(body->object->Transform()->Position().y, .5f, .01f);
    c.off();
    RunSteps(10);
    EXPECT_LT(body->object->Transform()->Position().y, .45f);
    c.on();
  }
}
