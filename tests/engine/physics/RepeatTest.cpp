#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// Lets boxes and balls fall onto hilly ground; one of them is fast and hits others. Returns a hash (FNV-1a) of all positions after
// three seconds.
static uint64_t SimulateFalls() {
  Random::Seed(7);
  constexpr float groundSize = 80;  // m, along x from its middle, along z from 0
  const Owned<Mesh> hills = Road(groundSize, groundSize, /*seamDistance=*/4, [](float z) { return std::sin(z * .2f) * 2; });
  AddAt<MeshCollider>("hills", {0, 0, 0})->SetMesh(hills.get());
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 60; ++i) {
    const Vector3 at = RandomPoint({-8, 4, 30}, {8, 20, 50});
    bodies.push_back(i % 3 ? AddBoxBody("box", at, {1, 1, 2}) : AddAt<SphereCollider>("ball", at)->object->Add<RigidBody>());
  }
  bodies[0]->SetVelocity({0, 0, 90});
  RunSteps(150);  // 3 s
  uint64_t hash = 14695981039346656037u;
  for (auto& body : bodies) {
    const Vector3 at = body->object->Transform()->Position();
    // A body may only be below the ground if it has rolled off the edge.
    constexpr float distanceToEdge = groundSize / 2 - 1;
    const bool isBesideGround = std::abs(at.x) > distanceToEdge || std::abs(at.z - groundSize / 2) > distanceToEdge;
    EXPECT_TRUE(at.y > -3 || isBesideGround) << "fell through";
    for (int i = 0; i < 3; ++i) hash = (hash ^ std::bit_cast<uint32_t>(at[i])) * 1099511628211u;
  }
  return hash;
}

// Runs the test below in another process, and passes it this result to compare with. Returns false if they differ.
static bool IsSameInAnotherProcess(uint64_t result) {
  const std::string command = "PHYSICS_HASH=" + std::to_string(result) + " '" + testing::internal::GetArgvs()[0] +
      "' --gtest_filter=Physics.TheSame* >/dev/null 2>&1";
  return std::system(command.c_str()) == 0;
}

// Simulates the same scene twice, and then again in another process. All results must be equal.
TEST(Physics, TheSameStepsGiveTheSameResult) {
  const uint64_t first = SimulateFalls();
  Reset();
  EXPECT_EQ(SimulateFalls(), first);
  const char* expected = std::getenv("PHYSICS_HASH");  // set in the other process
  if (expected) EXPECT_EQ(std::to_string(first), expected);
  else EXPECT_TRUE(IsSameInAnotherProcess(first));
}
