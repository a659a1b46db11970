#include <random>
#include "engine/render/Shapes.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(Queries, RaysReportWhatTheyHit) {
  const Owned<Mesh> road = Road(10, 60, 20);
  auto ground = Make<MeshCollider>("ground", {0, 2, 0});
  ground->SetMesh(road.get());
  for (Vector3 at : {Vector3(1, 12, 5), {-4, 12, 19}, {4.9f, 12, 59}, {-3, 12, 41}}) {
    const RaycastHit hit = Physics::Raycast(at, {0, -2, 0}, 20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.collider, ground);
    EXPECT_NEAR(hit.distance, 10, 1e-4f);
    ExpectNear(hit.point, {at.x, 2, at.z});
    ExpectNear(hit.normal, Vector3Up);
    Vector3 low(1e9f), high(-1e9f);  // bounds of the triangle with that index
    for (int i = 0; i < 3; ++i) {
      const Vector3 corner = road->vertices[road->triangles[3 * hit.triangleIndex + i]].position;
      low = glm::min(low, corner);
      high = glm::max(high, corner);
    }
    EXPECT_LE(low.x, at.x);
    EXPECT_LE(at.x, high.x);
    EXPECT_LE(low.z, at.z);
    EXPECT_LE(at.z, high.z);
  }
  EXPECT_FALSE(Physics::RaycastDown({1, 12, 5}, 9.99f));
  EXPECT_FALSE(Physics::Raycast({1, -12, 5}, {0, 1, 0}));  // back faces don't count
  EXPECT_EQ(Physics::Raycast({1, 12, 5}, {0, -1, 0}).collider, ground);
  ground->object->Transform()->SetLocalScale({-1, 1, 1});  // mirrored, but still solid from above
  EXPECT_TRUE(Physics::Raycast({1, 12, 5}, {0, -1, 0}));
  EXPECT_FALSE(Physics::Raycast({1, -12, 5}, {0, 1, 0}));
}

TEST(Queries, RaysIgnoreCollidersAroundTheirOrigin) {
  Box("box", {0, 0, 0}, {2, 2, 2});
  auto ball = Make<SphereCollider>("ball");
  auto hull = Make<MeshCollider>("hull");
  hull->SetMesh(CubeMesh());
  hull->object->Transform()->SetLocalScale(Vector3(2));
  hull->SetConvex(true);
  auto beyond = Box("beyond", {0, 0, 8}, {20, 20, 1});
  Random::Seed(1);
  for (int i = 0; i < 300; ++i) {
    const Vector3 from(Random::Range(-.25f, .25f), Random::Range(-.25f, .25f), Random::Range(-.25f, .25f));
    ASSERT_EQ(Physics::Raycast(from, {Random::Range(-.5f, .5f), Random::Range(-.5f, .5f), 1}).collider, beyond);
  }
  EXPECT_EQ(Physics::SphereCast({0, 0, 0}, .2f, Vector3Forward).collider, beyond);
  RaycastHit hits[3];
  EXPECT_EQ(Physics::RaycastAll(hits, {0, 0, -5}, Vector3Forward), 3);  // of four, since the array is full
  EXPECT_EQ(Physics::RaycastAll(hits, {0, 0, -5}, Vector3Forward, 5), 3);
  EXPECT_TRUE(ball->Raycast({0, 0, -5}, Vector3Forward, 5));
  EXPECT_FALSE(beyond->Raycast({0, 0, -5}, Vector3Forward, 5));
}

// Returns the distance of the nearest front of a triangle on a ray, or 200.
static float NearestByBruteForce(const Mesh& mesh, Vector3 from, Vector3 way) {
  float nearest = 200;
  for (size_t t = 0; t < mesh.vertices.size(); t += 3) {
    const Vector3 a = mesh.vertices[t].position, b = mesh.vertices[t + 1].position, c = mesh.vertices[t + 2].position;
    const Vector3 up = Cross(b - a, c - a);
    const float distance = Dot(a - from, up) / Dot(way, up);
    const Vector3 at = from + way * distance;
    const bool within = Dot(Cross(b - a, at - a), up) > 0 && Dot(Cross(c - b, at - b), up) > 0 && Dot(Cross(a - c, at - c), up) > 0;
    if (Dot(way, up) < 0 && distance > 0 && within) nearest = std::min(nearest, distance);
  }
  return nearest;
}

// With triangles of all sizes, many of them at the same place.
TEST(Queries, RayFindsTheNearestOfManyTriangles) {
  std::mt19937 random(1);
  const auto number = [&](float most) { return std::uniform_real_distribution<float>(-most, most)(random); };
  const auto place = [&](float most) { return Vector3(number(most), number(most), number(most)); };
  Owned<Mesh> mesh(new Mesh);
  for (int i = 0; i < 600; ++i) {
    const Vector3 middle = i % 3 ? place(50) : Vector3(10, 20, 30);
    for (int corner = 0; corner < 3; ++corner) {
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back({.position = middle + place(i % 10 ? 2 : 40)});
    }
  }
  mesh->Changed();
  Make<MeshCollider>("triangles")->SetMesh(mesh.get());
  int hits = 0;
  for (int i = 0; i < 1000; ++i) {
    const Vector3 from = place(80), way = Normalized(place(40) - from);
    const RaycastHit hit = Physics::Raycast(from, way, 200);
    EXPECT_NEAR(hit ? hit.distance : 200, NearestByBruteForce(*mesh, from, way), .01f);
    hits += bool(hit);
  }
  EXPECT_GT(hits, 300);
}

TEST(Queries, FollowLayersTriggersAndMovesImmediately) {
  auto box = Box("box", {0, 0, 10}, Vector3One);
  auto parent = SceneObject::Create("parent");
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, 1 << 0));
  box->object->layer = 9;
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, 1 << 0));
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, 1 << 9));
  box->SetTrigger(true);
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward));
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, -1, Triggers::Ignore));
  box->SetTrigger(false);

  const auto expectDistance = [](const char* change, float distance) {
    EXPECT_NEAR(Physics::Raycast({0, 0, 0}, Vector3Forward).distance, distance, 1e-4f) << change;
  };
  const Ref<Transform> transform = box->object->Transform();
  transform->SetPosition({0, 0, 20});
  expectDistance("moved", 19.5f);
  transform->SetLocalScale({1, 1, 3});
  expectDistance("scaled", 18.5f);
  box->SetSize({1, 1, 2});
  expectDistance("resized", 17);
  box->object->SetParent(parent, KeptPose::Local);
  parent->Transform()->SetPosition({0, 0, 5});
  expectDistance("below another object", 22);
  parent->Add<RigidBody>()->SetKinematic(true);
  expectDistance("on a body", 22);
  parent->Transform()->SetPosition({0, 0, 1});
  expectDistance("moved with the body", 18);
  transform->SetLocalPosition({0, 0, 10});
  expectDistance("moved on the body", 8);
  box->object->SetParent(nullptr);
  parent->Transform()->SetPosition({0, 0, 90});
  expectDistance("alone again", 8);
  box->object->SetActive(false);
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward));
}

TEST(Queries, FindNearbyColliders) {
  const Owned<Mesh> road = Road(10, 60, 20);
  Make<MeshCollider>("ground", {0, 0, 0})->SetMesh(road.get());
  Box("box", {20, 0, 0}, {2, 2, 2});
  Make<SphereCollider>("ball", {0, 0, -20});
  struct Case {
    Vector3 at;
    float radius;
    bool found;
  };
  const Case cases[] = {
      {{0, 3, 30}, 2.9f, false},                             // above the road
      {{0, 3, 30}, 3.1f, true}, {{0, -3, 30}, 3.1f, true},   // below it
      {{20, 0, 0}, .1f, true},                               // inside the box
      {{23, 0, 0}, 1.9f, false},                             // next to it
      {{23, 0, 0}, 2.1f, true}, {{0, 0, -22}, 1.4f, false},  // next to the ball
      {{0, 0, -22}, 1.6f, true}, {{0, 0, 30}, 500, true},    // around everything
  };
  for (const Case& c : cases)
    EXPECT_EQ(Physics::CheckSphere(c.at, c.radius), c.found) << c.at.x << ' ' << c.at.y << ' ' << c.at.z << " within " << c.radius;
  EXPECT_EQ(Physics::OverlapSphere({0, 0, 0}, 100).size(), 3u);

  const RaycastHit hit = Physics::SphereCast({0, 5, 30}, 1, {0, -1, 0});
  EXPECT_NEAR(hit.distance, 4, .01f);
  ExpectNear(hit.normal, Vector3Up);
  EXPECT_FALSE(Physics::SphereCast({0, -5, 30}, 1, {0, 1, 0}));
}
