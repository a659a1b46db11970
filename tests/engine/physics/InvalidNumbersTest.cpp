/*
 * Gives NaN, infinite and out-of-range numbers to bodies and queries, and expects one line in the
 * log for each mistake and no lasting damage. The first test runs a table of calls that must be
 * refused at once, before any step. The fixture's tests bring bad numbers in by other ways, a sum
 * of forces and a transform, and check after the steps that both touching boxes still have finite
 * positions.
 */
#include "tests/World.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(Physics, RefusesAndLogsInvalidNumbers) {
  auto body = AddBoxBody("box", {0, 1, 0});
  body->SetVelocity({1, 0, 0});
  constexpr Vector3 invalid(0, NAN, 0), infinite(0, INFINITY, 0);
  const struct {
    const char* call;
    std::function<void()> run;
  } cases[] = {
      {"SetVelocity", [&] { body->SetVelocity(invalid); }},
      {"SetAngularVelocity", [&] { body->SetAngularVelocity(infinite); }},
      {"AddForce", [&] { body->AddForce(invalid); }},
      {"AddTorque", [&] { body->AddTorque(invalid, ForceMode::Impulse); }},
      {"AddForceAtPosition, position", [&] { body->AddForceAtPosition(Vector3One, invalid); }},
      {"AddForceAtPosition, force", [&] { body->AddForceAtPosition(invalid, Vector3One); }},
      {"SetMass, no number", [&] { body->SetMass(NAN); }},
      {"SetMass, zero", [&] { body->SetMass(0); }},
      {"SetDrag", [&] { body->SetDrag(-1); }},
      {"SetCenterOfMass", [&] { body->SetCenterOfMass(invalid); }},
      {"Raycast, origin", [&] { Physics::Raycast(invalid, Vector3Up); }},
      {"Raycast, direction", [&] { Physics::Raycast(Vector3Zero, infinite); }},
      {"OverlapSphere", [&] { Physics::OverlapSphere(invalid, 1); }},
  };
  for (const auto& [call, run] : cases) {
    // Each case gets a log of its own, so a call that logs twice can't make up for one that stays
    // silent.
    const world::CapturedLog log;
    run();
    EXPECT_EQ(log.lines.size(), 1u) << call;
  }
  ExpectNear(body->Velocity(), {1, 0, 0});
}

namespace {
// A moving box for tests with invalid numbers, and a box that touches it, to which the errors could spread.
struct PhysicsAfterErrors : testing::Test {
  PhysicsAfterErrors() {
    for (const auto& box : {body, neighbor}) box->SetUseGravity(false);
    body->SetVelocity({1, 0, 0});
  }
  void ExpectBodiesToBeValid() const {
    ExpectNear(body->Velocity(), {1, 0, 0}, .1f);
    EXPECT_TRUE(IsFinite(PositionOf(*body)));
    EXPECT_TRUE(IsFinite(PositionOf(*neighbor)));
  }
  Ref<RigidBody> body = AddBoxBody("box", {0, 1, 0});
  Ref<RigidBody> neighbor = AddBoxBody("neighbor", {0, 0, 0});
  const world::CapturedLog log;
};
}  // namespace

TEST_F(PhysicsAfterErrors, IgnoresAnInfiniteForce) {
  // The largest float is about 3.4e38, so 3e38 passes as a number, while two of them add up to
  // 6e38, which overflows to infinity.
  constexpr Vector3 almostInfinite(3e38f);
  body->AddForce(almostInfinite);  // each force is finite, but not their sum
  body->AddForce(almostInfinite);
  RunSteps(1);
  EXPECT_EQ(log.lines.size(), 1u);
  ExpectBodiesToBeValid();
}

TEST_F(PhysicsAfterErrors, IgnoresAnInvalidPosition) {
  RunSteps(1);
  body->object->Transform()->SetPosition({0, NAN, 0});
  // The second step must not log the same error again, since one line is expected for both.
  RunSteps(2);
  EXPECT_EQ(log.lines.size(), 1u);
  ExpectBodiesToBeValid();
}
