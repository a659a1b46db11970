#include "tests/engine/physics/Things.h"
using namespace engine;

TEST(RigidBody, ForcesAndTorquesChangeVelocities) {
  struct Case { ForceMode mode; float velocity, spin; };               // of a body of 2 t whose inertia is 2 * (1 + 1) / 12
  const float dt = Clock::step;
  for (float scale : {1.f, .25f})
    for (Case c : {Case{ForceMode::Force, 6 * dt / 2, 6 * dt * 3}, {ForceMode::Impulse, 3, 18}, {ForceMode::VelocityChange, 6, 6}, {ForceMode::Acceleration, 6 * dt, 6 * dt}}) {
      Clock::scale = scale, Clock::step = dt * scale;
      auto body = BoxBody("box", {0, 0, 0});
      body->SetMass(2), body->SetUseGravity(false), body->SetAngularDrag(0), body->SetMaxAngularVelocity(100);
      body->AddForce({6, 0, 0}, c.mode);
      body->AddTorque({0, 6, 0}, c.mode);
      const float share = c.mode == ForceMode::Force || c.mode == ForceMode::Acceleration ? scale : 1;
      Steps(1);
      Near(body->Velocity(), {c.velocity * share, 0, 0});
      Near(body->AngularVelocity(), {0, c.spin * share, 0});
      Steps(1);                                        // forces last one step
      Near(body->Velocity(), {c.velocity * share, 0, 0});
      body->object->Destroy();
    }
}

TEST(RigidBody, FallsAndRests) {
  Box("ground", {0, -.5f, 0}, {20, 1, 20});
  auto body = BoxBody("box", {0, 3, 0});
  Steps(25);
  EXPECT_NEAR(body->Velocity().y, -4.905f, 1e-3f);
  Steps(100);
  Near(body->object->Transform()->Position(), {0, .5f, 0}, .01f);
  Steps(150);
  EXPECT_TRUE(body->IsSleeping());
}
