#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// Lets boxes and balls fall onto hilly ground; one of them is fast and hits others. Returns a hash (FNV-1a) of all positions after
// three seconds.
static uint64_t SimulateFalls() {
  Random::Seed(7);
  const Owned<Mesh> hills = Road(80, 80, 4, [](float z) { return std::sin(z * .2f) * 2; });
  Make<MeshCollider>("hills", {0, 0, 0})->SetMesh(hills.get());
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 60; ++i) {
    const Vector3 at(Random::Range(-8.f, 8.f), Random::Range(4.f, 20.f), Random::Range(30.f, 50.f));
    bodies.push_back(i % 3 ? BoxBody("box", at, {1, 1, 2}) : Make<SphereCollider>("ball", at)->object->Add<RigidBody>());
  }
  bodies[0]->SetVelocity({0, 0, 90});
  RunSteps(150);
  uint64_t sum = 14695981039346656037u;
  for (auto& body : bodies) {
    const Vector3 at = body->object->Transform()->Position();
    // A body may only be below the ground if it has rolled off the edge.
    EXPECT_TRUE(at.y > -3 || std::abs(at.x) > 39 || std::abs(at.z - 40) > 39) << "fell through";
    for (int i = 0; i < 3; ++i) sum = (sum ^ std::bit_cast<uint32_t>(at[i])) * 1099511628211u;
  }
  return sum;
}

// Simulates the same scene twice, and then again in another process. All results must be equal.
TEST(Physics, TheSameStepsGiveTheSameResult) {
  const uint64_t first = SimulateFalls();
  Reset();
  EXPECT_EQ(SimulateFalls(), first);
  if (const char* other = std::getenv("PHYSICS_SUM")) EXPECT_EQ(std::to_string(first), other);
  else {
    const std::string command = "PHYSICS_SUM=" + std::to_string(first) + " '" + testing::internal::GetArgvs()[0] +
        "' --gtest_filter=Physics.TheSame* >/dev/null 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0);
  }
}
