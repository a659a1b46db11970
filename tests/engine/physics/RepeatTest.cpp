#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

static constexpr float hillsSize = 80;  // m; the hills are centred on x = 0, and begin at z = 0

static void ExpectOnHills(Vector3 position) {
  constexpr float deepestValley = -2;  // m
  constexpr float distanceToEdge = hillsSize / 2 - 1;
  // Bodies that have rolled off the edge of the hills may be lower.
  const bool isBesideHills = std::abs(position.x) > distanceToEdge || std::abs(position.z - hillsSize / 2) > distanceToEdge;
  EXPECT_TRUE(position.y > deepestValley - 1 || isBesideHills) << "fell through the ground";
}

// Lets boxes and balls fall onto hills; one of them is fast and hits others. Returns a hash of all positions after three seconds.
static size_t SimulateFalls() {
  Random::Seed(7);
  const Owned<Mesh> hills = Road(hillsSize, hillsSize, /*seamDistance=*/4, [](float z) { return std::sin(z * .2f) * 2; });
  AddAt<MeshCollider>("hills")->SetMesh(hills.get());
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 60; ++i) {
    const Vector3 position = RandomPoint({-8, 4, 30}, {8, 20, 50});
    const bool isBall = i % 3 == 0;
    bodies.push_back(
        isBall ? AddAt<SphereCollider>("ball", position)->object->Add<RigidBody>() : AddBoxBody("box", position, {1, 1, 2}));
  }
  bodies[0]->SetVelocity({0, 0, 90});
  RunSteps(150);  // 3 s

  std::vector<Vector3> positions;
  for (const auto& body : bodies) positions.push_back(PositionOf(*body));
  for (Vector3 position : positions) ExpectOnHills(position);
  const std::string_view bytes(reinterpret_cast<const char*>(positions.data()), positions.size() * sizeof(Vector3));
  return std::hash<std::string_view>()(bytes);
}

static constexpr const char* expectedHash = "PHYSICS_HASH";  // environment variable that passes the hash to the other process

// Runs the test below in another process, which compares its own hash with this one. Returns false if they differ.
static bool IsSameInAnotherProcess(size_t hash) {
  const std::string command = std::string(expectedHash) + "=" + std::to_string(hash) + " '" + testing::internal::GetArgvs()[0] +
      "' --gtest_filter=Physics.TheSameStepsGiveTheSameResult >/dev/null 2>&1";
  return std::system(command.c_str()) == 0;
}

// Simulates the same scene twice, and then again in another process.
TEST(Physics, TheSameStepsGiveTheSameResult) {
  const size_t hash = SimulateFalls();
  Reset();
  EXPECT_EQ(SimulateFalls(), hash);
  const char* expected = std::getenv(expectedHash);
  if (expected) EXPECT_EQ(std::to_string(hash), expected);
  else EXPECT_TRUE(IsSameInAnotherProcess(hash));
}
