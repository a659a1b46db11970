/*
 * Checks rays, sphere casts and overlap queries against a few colliders whose distances can be
 * worked out by hand. No test runs a physics step: objects are added, moved or resized and then
 * queried straight away, so an answer must already reflect the latest change. For boxes, the
 * expected distance is that of the nearest face, half a box's depth before its centre. The road
 * has only a front, which shows how rays, casts and overlaps differ at the back of a mesh.
 */
#include "engine/render/Shapes.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// The road covers x from -5 to 5 and z from 0 to 60 at y = 0. It has three pieces of 20 m, each
// with a left and a right rectangle of two triangles.
static Owned<Mesh> MakeRoad() { return Road(/*width=*/10, /*length=*/60, /*seamDistance=*/20); }

// ---- rays

// Expects that a vertical line at this point goes through the bounds of the triangle.
static void ExpectAtTriangle(Vector3 point, const Mesh& mesh, int triangleIndex) {
  // The bounds start inside out, so that the first corner replaces both of them.
  Vector3 low(Infinity), high(-Infinity);
  for (int i = 0; i < 3; ++i) {
    const Vector3 corner = mesh.vertices[mesh.triangles[3 * triangleIndex + i]].position;
    low = glm::min(low, corner);
    high = glm::max(high, corner);
  }
  // Only x and z are compared, in the mesh's space, so the mesh may be moved up or down but not
  // sideways. The two triangles of a rectangle have the same bounds, so this tells the road's
  // rectangles apart, not their halves.
  EXPECT_LE(low.x, point.x);
  EXPECT_LE(point.x, high.x);
  EXPECT_LE(low.z, point.z);
  EXPECT_LE(point.z, high.z);
}

TEST(Queries, RaysReportWhatTheyHit) {
  const Owned<Mesh> road = MakeRoad();
  auto ground = AddAt<MeshCollider>("ground", {0, 2, 0});
  ground->SetMesh(road.get());
  // Each point is above another rectangle: right and left in the first piece, then right and left
  // in the last one. Some are close to a seam or to the road's edge.
  const Vector3 pointsAboveDifferentTriangles[] = {{1, 12, 5}, {-4, 12, 19}, {4.9f, 12, 59}, {-3, 12, 41}};
  for (Vector3 point : pointsAboveDifferentTriangles) {
    const RaycastHit hit = Physics::RaycastDown(point, /*length=*/20);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.collider, ground);
    EXPECT_NEAR(hit.distance, 10, 1e-4f);
    ExpectNear(hit.point, {point.x, 2, point.z});
    ExpectNear(hit.normal, Vector3Up);
    ExpectAtTriangle(point, *road, hit.triangleIndex);
  }
}

TEST(Queries, RaysIgnoreTheLengthOfTheirDirection) {
  // The near face is at 10.5 - 0.5 = 10 m. If the direction's length counted, a direction of 5
  // would reach 49.95 m with the shorter ray, and one of 0.1 only about 1 m with the longer ray.
  AddBox("box", {0, 0, 10.5f}, Vector3One);
  for (const float directionLength : {.1f, 1.f, 5.f}) {
    const Vector3 direction = Vector3Forward * directionLength;
    EXPECT_TRUE(Physics::Raycast({0, 0, 0}, direction, /*length=*/10.01f));
    EXPECT_FALSE(Physics::Raycast({0, 0, 0}, direction, /*length=*/9.99f)) << "the box is 10 m away";
  }
}

TEST(Queries, RaysOnlyHitTheFrontOfAMesh) {
  const Owned<Mesh> road = MakeRoad();
  auto ground = AddAt<MeshCollider>("ground");
  ground->SetMesh(road.get());
  for (const float scale : {1.f, -1.f}) {  // a scale of -1 mirrors the mesh
    SCOPED_TRACE(scale);
    // Mirroring reverses the order of the corners as seen from above, yet the front must stay on
    // top. The rays at x = 1 still meet the road, as it is symmetrical in x.
    ground->object->Transform()->SetLocalScale({scale, 1, 1});
    EXPECT_TRUE(Physics::Raycast({1, 10, 5}, -Vector3Up));
    EXPECT_FALSE(Physics::Raycast({1, -10, 5}, Vector3Up));
  }
}

TEST(Queries, RaysIgnoreCollidersAroundTheirOrigin) {
  AddBox("box", {0, 0, 0}, {2, 2, 2});
  AddAt<SphereCollider>("ball");
  auto hull = AddAt<MeshCollider>("hull");
  hull->SetMesh(CubeMesh());
  hull->object->Transform()->SetLocalScale(Vector3(2));
  hull->SetConvex(true);
  // The near face is at z = 7.5. A ray moves sideways by at most half of its way along z, so it
  // arrives about 4 m from the middle at most, well within the 10 m to each side.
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
  // One more place than there are boxes, so that the array doesn't limit the count.
  RaycastHit hits[5];
  EXPECT_EQ(Physics::RaycastAll(hits, {0, 0, -5}, Vector3Forward), 4);
  // The near faces are 4.5, 6.5, 8.5 and 14.5 m from the origin of the ray, so 10 m reach three of
  // them.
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

TEST(Queries, RespectLayersAndTriggers) {
  auto box = AddBox("box", {0, 0, 10}, Vector3One);
  constexpr int otherLayer = 9;
  // A mask has one bit for each layer; -1 has all bits set.
  constexpr int defaultMask = 1 << 0, otherMask = 1 << otherLayer, allLayers = -1;
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, defaultMask));
  box->object->layer = otherLayer;
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, defaultMask));
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, otherMask));
  box->SetTrigger(true);
  EXPECT_TRUE(Physics::Raycast({0, 0, 0}, Vector3Forward));
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward, 100, allLayers, Triggers::Ignore));
}

// ---- changes between two queries, without a step

namespace {
// A box of 1 m at z = 10.
struct QueriesAfterChanges : testing::Test {
  Ref<BoxCollider> box = AddBox("box", {0, 0, 10}, Vector3One);
  Ref<Transform> transform = box->object->Transform();

  // Expects that a ray from the origin hits the box, and that the middle of the box is at this z.
  static void ExpectBoxAt(float z, float depth = 1) {
    // For example, a box at z = 20 with a depth of 6 must be hit at 20 - 3 = 17 m.
    EXPECT_NEAR(Physics::Raycast({0, 0, 0}, Vector3Forward).distance, z - depth / 2, 1e-4f);
  }
};
}  // namespace

TEST_F(QueriesAfterChanges, FindANewPositionAndSize) {
  ExpectBoxAt(10);
  transform->SetPosition({0, 0, 20});
  ExpectBoxAt(20);
  transform->SetLocalScale({1, 1, 3});
  ExpectBoxAt(20, /*depth=*/3);
  box->SetSize({1, 1, 2});
  // The size is multiplied by the scale, which is still 3: 2 * 3 = 6.
  ExpectBoxAt(20, /*depth=*/6);
  box->object->SetActive(false);
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, Vector3Forward));
}

TEST_F(QueriesAfterChanges, FindAColliderWhoseParentHasMoved) {
  ExpectBoxAt(10);
  auto parent = SceneObject::Create("parent");
  // Keeping the local pose lets the box move with its new parent, so its z is added to the
  // parent's.
  box->object->SetParent(parent, KeptPose::Local);
  parent->Transform()->SetPosition({0, 0, 5});
  ExpectBoxAt(5 + 10);
  // Without KeptPose::Local, the box stays where it is in the world, at 15. Moving the former
  // parent afterwards shows that the box no longer follows it.
  box->object->SetParent(nullptr);
  parent->Transform()->SetPosition({0, 0, 90});
  ExpectBoxAt(5 + 10);
}

TEST_F(QueriesAfterChanges, FindAColliderOnAMovedBody) {
  ExpectBoxAt(10);
  auto body = SceneObject::Create("body");
  box->object->SetParent(body, KeptPose::Local);
  body->Add<RigidBody>()->SetKinematic(true);
  ExpectBoxAt(10);
  body->Transform()->SetPosition({0, 0, 1});
  ExpectBoxAt(1 + 10);
  transform->SetLocalPosition({0, 0, 12});
  ExpectBoxAt(1 + 12);
  // The box is moved within its body a second time, because a query has taken place since the
  // first move and this change must be noticed too.
  transform->SetLocalPosition({0, 0, 14});
  ExpectBoxAt(1 + 14);
  box->object->SetParent(nullptr);
  body->Transform()->SetPosition({0, 0, 90});
  ExpectBoxAt(1 + 14);
}

// ---- spheres

TEST(Queries, SpheresTouchNearbyColliders) {
  const Owned<Mesh> road = MakeRoad();
  AddAt<MeshCollider>("ground")->SetMesh(road.get());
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
  // Three, since the road counts once, however many of its triangles the sphere touches.
  EXPECT_EQ(Physics::OverlapSphere({0, 0, 0}, 100).size(), 3u);
}

TEST(Queries, SphereCastsStopWhereTheSphereTouches) {
  const Owned<Mesh> road = MakeRoad();
  AddAt<MeshCollider>("ground")->SetMesh(road.get());
  constexpr float height = 5, radius = 1;  // m
  // The sphere comes down on the edge between the road's left and right halves, where the normal
  // must still point straight up. Its centre stops one radius above the road, after 5 - 1 = 4 m.
  const RaycastHit hit = Physics::SphereCast({0, height, 30}, radius, -Vector3Up);
  EXPECT_NEAR(hit.distance, height - radius, .01f);
  ExpectNear(hit.normal, Vector3Up);
  EXPECT_FALSE(Physics::SphereCast({0, -height, 30}, radius, Vector3Up)) << "the back of the road counts";
}
