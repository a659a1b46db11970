#include "engine/render/Shapes.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

namespace {

// Expects that a vertical line at this point goes through the bounds of the triangle.
void ExpectAtTriangle(Vector3 point, const Mesh& mesh, int triangleIndex) {
  Vector3 low(1e9f), high(-1e9f);
  for (int i = 0; i < 3; ++i) {
    const Vector3 corner = mesh.vertices[mesh.triangles[3 * triangleIndex + i]].position;
    low = glm::min(low, corner);
    high = glm::max(high, corner);
  }
  EXPECT_LE(low.x, point.x);
  EXPECT_LE(point.x, high.x);
  EXPECT_LE(low.z, point.z);
  EXPECT_LE(point.z, high.z);
}

Owned<Mesh> MakeRoad() { return Road(/*width=*/10, /*length=*/60, /*seamDistance=*/20); }

}  // namespace

TEST(Queries, RaysReportWhatTheyHit) {
  const Owned<Mesh> road = MakeRoad();
  auto ground = AddAt<MeshCollider>("ground", {0, 2, 0});
  ground->SetMesh(road.get());
  for (Vector3 at : {Vector3(1, 12, 5), {-4, 12, 19}, {4.9f, 12, 59}, {-3, 12, 41}}) {
    const RaycastHit hit = Physics::Raycast(at, /*direction, of any length*/ {0, -2, 0}, /*length=*/20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.collider, ground);
    EXPECT_NEAR(hit.distance, 10, 1e-4f);
    ExpectNear(hit.point, {at.x, 2, at.z});
    ExpectNear(hit.normal, Vector3Up);
    ExpectAtTriangle(at, *road, hit.triangleIndex);
  }
  EXPECT_FALSE(Physics::RaycastDown({1, 12, 5}, /*length=*/9.99f)) << "the ground is 10 m below";
}

TEST(Queries, RaysOnlyHitTheFrontOfAMesh) {
  const Owned<Mesh> road = MakeRoad();
  auto ground = AddAt<MeshCollider>("ground");
  ground->SetMesh(road.get());
  for (const float scale : {1.f, -1.f}) {  // a scale of -1 mirrors the mesh
    SCOPED_TRACE(scale);
    ground->object->Transform()->SetLocalScale({scale, 1, 1});
    EXPECT_TRUE(Physics::Raycast({1, 10, 5}, /*direction=*/{0, -1, 0}));
    EXPECT_FALSE(Physics::Raycast({1, -10, 5}, /*direction=*/{0, 1, 0}));
  }
}

TEST(Queries, RaysIgnoreCollidersAroundTheirOrigin) {
  AddBox("box", {0, 0, 0}, {2, 2, 2});
  AddAt<SphereCollider>("ball");
  auto hull = AddAt<MeshCollider>("hull");
  hull->SetMesh(CubeMesh());
  hull->object->Transform()->SetLocalScale(Vector3(2));
  hull->SetConvex(true);
  auto beyond = AddBox("beyond", {0, 0, 8}, {20, 20, 1});
  Random::Seed(1);
  for (int i = 0; i < 300; ++i) {
    const Vector3 from = RandomPoint(Vector3(-.25f), Vector3(.25f));
    const Vector3 direction = RandomPoint({-.5f, -.5f, 1}, {.5f, .5f, 1});
    ASSERT_EQ(Physics::Raycast(from, direction).collider, beyond);
  }
  EXPECT_EQ(Physics::SphereCast({0, 0, 0}, .2f, Vector3Forward).collider, beyond);
}

TEST(Queries, RaycastAllFindsEveryColliderInReach) {
  for (const float z : {0.f, 2.f, 4.f, 10.f}) AddBox("box", {0, 0, z}, Vector3One);
  RaycastHit hits[5];
  EXPECT_EQ(Physics::RaycastAll(hits, {0, 0, -5}, Vector3Forward), 4);
  EXPECT_EQ(Physics::RaycastAll(hits, {0, 0, -5}, Vector3Forward, /*length=*/10), 3);
  RaycastHit fewerHits[2];
  EXPECT_EQ(Physics::RaycastAll(fewerHits, {0, 0, -5}, Vector3Forward), 2) << "it should stop when the array is full";
}

TEST(Queries, ASingleColliderCanBeQueried) {
  auto near = AddBox("near", {0, 0, 0}, Vector3One);
  auto far = AddBox("far", {0, 0, 8}, Vector3One);
  EXPECT_TRUE(near->Raycast({0, 0, -5}, Vector3Forward, /*length=*/5));
  EXPECT_TRUE(far->Raycast({0, 0, -5}, Vector3Forward, /*length=*/13)) << "the other box is in the way";
  EXPECT_FALSE(far->Raycast({0, 0, -5}, Vector3Forward, /*length=*/12)) << "the box is 12.5 m away";
}

static constexpr float rayLength = 200;  // m

// Checks all triangles, and returns the distance at which the ray first hits the front of one; rayLength if it hits none. For
// meshes whose triangles share no vertices.
static float NearestByBruteForce(const Mesh& mesh, Vector3 from, Vector3 direction) {
  float nearest = rayLength;
  for (size_t t = 0; t < mesh.vertices.size(); t += 3) {
    const Vector3 a = mesh.vertices[t].position, b = mesh.vertices[t + 1].position, c = mesh.vertices[t + 2].position;
    const Vector3 normal = Cross(b - a, c - a);
    const float distance = Dot(a - from, normal) / Dot(direction, normal);
    const Vector3 at = from + direction * distance;
    const bool isWithin =
        Dot(Cross(b - a, at - a), normal) > 0 && Dot(Cross(c - b, at - b), normal) > 0 && Dot(Cross(a - c, at - c), normal) > 0;
    const bool isFromFront = Dot(direction, normal) < 0;
    if (isFromFront && isWithin && distance > 0) nearest = std::min(nearest, distance);
  }
  return nearest;
}

// The triangles have all sizes, and many are at the same place.
TEST(Queries, RayFindsTheNearestOfManyTriangles) {
  // With this seed, no ray passes just beside an edge. The solver would count that as a hit, unlike NearestByBruteForce.
  Random::Seed(2);
  const auto randomPoint = [](float maxCoordinate) { return RandomPoint(Vector3(-maxCoordinate), Vector3(maxCoordinate)); };
  Owned<Mesh> mesh(new Mesh);
  for (int i = 0; i < 600; ++i) {
    const bool isAtSamePlace = i % 3 == 0, isLarge = i % 10 == 0;
    const Vector3 middle = isAtSamePlace ? Vector3(10, 20, 30) : randomPoint(50);
    for (int corner = 0; corner < 3; ++corner) {
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back({.position = middle + randomPoint(isLarge ? 40 : 2)});
    }
  }
  mesh->Changed();
  AddAt<MeshCollider>("triangles")->SetMesh(mesh.get());

  int hits = 0;
  for (int i = 0; i < 1000; ++i) {
    const Vector3 from = randomPoint(80);
    const Vector3 direction = Normalized(randomPoint(40) - from);
    const RaycastHit hit = Physics::Raycast(from, direction, rayLength);
    EXPECT_NEAR(hit ? hit.distance : rayLength, NearestByBruteForce(*mesh, from, direction), .01f);
    hits += bool(hit);
  }
  EXPECT_GT(hits, 300) << "too few rays hit a triangle to test anything";
}

TEST(Queries, RespectLayersAndTriggers) {
  auto box = AddBox("box", {0, 0, 10}, Vector3One);
  constexpr int otherLayer = 9;
  constexpr int defaultMask = 1 << 0, otherMask = 1 << otherLayer, allLayers = -1;
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, defaultMask));
  box->object->layer = otherLayer;
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, defaultMask));
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, otherMask));
  box->SetTrigger(true);
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward));
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, allLayers, Triggers::Ignore));
}

// Each expected distance is that of the box's middle, minus half of the box's depth.
TEST(Queries, FollowMovesImmediately) {
  auto box = AddBox("box", {0, 0, 10}, Vector3One);
  auto parent = SceneObject::Create("parent");
  const auto expectDistance = [](const char* change, float distance) {
    EXPECT_NEAR(Physics::Raycast({0, 0, 0}, Vector3Forward).distance, distance, 1e-4f) << change;
  };

  const Ref<Transform> transform = box->object->Transform();
  transform->SetPosition({0, 0, 20});
  expectDistance("moved", 20 - .5f);
  transform->SetLocalScale({1, 1, 3});
  expectDistance("scaled", 20 - 1.5f);
  box->SetSize({1, 1, 2});
  expectDistance("resized", 20 - 3);

  box->object->SetParent(parent, KeptPose::Local);
  parent->Transform()->SetPosition({0, 0, 5});
  expectDistance("below another object", 25 - 3);
  parent->Add<RigidBody>()->SetKinematic(true);
  expectDistance("on a body", 25 - 3);
  parent->Transform()->SetPosition({0, 0, 1});
  expectDistance("moved with the body", 21 - 3);
  transform->SetLocalPosition({0, 0, 10});
  expectDistance("moved on the body", 11 - 3);
  transform->SetLocalPosition({0, 0, 12});
  expectDistance("moved again on the body", 13 - 3);

  transform->SetLocalPosition({0, 0, 10});
  box->object->SetParent(nullptr);
  parent->Transform()->SetPosition({0, 0, 90});
  expectDistance("alone again", 11 - 3);
  box->object->SetActive(false);
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward));
}

TEST(Queries, SpheresTouchNearbyColliders) {
  const Owned<Mesh> road = MakeRoad();
  AddAt<MeshCollider>("ground", {0, 0, 0})->SetMesh(road.get());
  AddBox("box", {20, 0, 0}, {2, 2, 2});
  AddAt<SphereCollider>("ball", {0, 0, -20});

  const struct {
    const char* place;
    Vector3 center;
    float radius;
    bool touches;
  } spheres[] = {
      {"above the road", {0, 3, 30}, 2.9f, false},
      {"down to the road", {0, 3, 30}, 3.1f, true},
      {"up to the road from below", {0, -3, 30}, 3.1f, true},
      {"inside the box", {20, 0, 0}, .1f, true},
      {"beside the box", {23, 0, 0}, 1.9f, false},
      {"up to the box", {23, 0, 0}, 2.1f, true},
      {"beside the ball", {0, 0, -22}, 1.4f, false},
      {"up to the ball", {0, 0, -22}, 1.6f, true},
      {"around everything", {0, 0, 30}, 500, true},
  };
  for (const auto& [place, center, radius, touches] : spheres)
    EXPECT_EQ(!Physics::OverlapSphere(center, radius).empty(), touches) << place;
  EXPECT_EQ(Physics::OverlapSphere({0, 0, 0}, 100).size(), 3u);
}

TEST(Queries, SphereCastsStopWhereTheSphereTouches) {
  const Owned<Mesh> road = MakeRoad();
  AddAt<MeshCollider>("ground")->SetMesh(road.get());
  constexpr float height = 5, radius = 1;  // m
  const RaycastHit hit = Physics::SphereCast({0, height, 30}, radius, /*direction=*/{0, -1, 0});
  EXPECT_NEAR(hit.distance, height - radius, .01f);
  ExpectNear(hit.normal, Vector3Up);
  EXPECT_FALSE(Physics::SphereCast({0, -height, 30}, radius, /*direction=*/{0, 1, 0})) << "the back of the road counts";
}
