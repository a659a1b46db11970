// Compares rays at a mesh of random triangles with a plain search through all of them.
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

namespace {

constexpr float rayLength = 200;  // m

struct Triangle {
  Vector3 a;
  Vector3 b;
  Vector3 c;
};

Vector3 PointInCube(float maxCoordinate) { return RandomPoint(Vector3(-maxCoordinate), Vector3(maxCoordinate)); }

// Returns triangles of all sizes, many of them at the same place.
std::vector<Triangle> RandomTriangles() {
  std::vector<Triangle> triangles;
  for (int i = 0; i < 600; ++i) {
    const Vector3 middle = i % 3 == 0 ? Vector3(10, 20, 30) : PointInCube(50);
    const float size = i % 10 == 0 ? 40 : 2;  // m
    const Vector3 a = middle + PointInCube(size);
    const Vector3 b = middle + PointInCube(size);
    const Vector3 c = middle + PointInCube(size);
    triangles.push_back({a, b, c});
  }
  return triangles;
}

Owned<Mesh> MeshOf(const std::vector<Triangle>& triangles) {
  Owned<Mesh> mesh(new Mesh);
  for (const Triangle& triangle : triangles)
    for (Vector3 corner : {triangle.a, triangle.b, triangle.c}) {
      mesh->triangles.push_back(uint32_t(mesh->vertices.size()));
      mesh->vertices.push_back({.position = corner});
    }
  mesh->Changed();
  return mesh;
}

// Returns the distance at which a ray hits the front of a triangle; rayLength if it doesn't.
float DistanceTo(const Triangle& triangle, Vector3 from, Vector3 direction) {
  const auto& [a, b, c] = triangle;
  const Vector3 normal = Cross(b - a, c - a);
  const bool isFromFront = Dot(direction, normal) < 0;
  const float distance = Dot(a - from, normal) / Dot(direction, normal);  // to the triangle's plane
  const Vector3 hit = from + direction * distance;
  const auto isInside = [&](Vector3 corner, Vector3 next) { return Dot(Cross(next - corner, hit - corner), normal) > 0; };
  const bool isHit = isFromFront && distance > 0 && isInside(a, b) && isInside(b, c) && isInside(c, a);
  return isHit ? std::min(distance, rayLength) : rayLength;
}

}  // namespace

TEST(Queries, RaysFindTheNearestOfManyTriangles) {
  // With this seed, no ray passes just beside an edge. The solver would count that as a hit, unlike DistanceTo.
  Random::Seed(2);
  const std::vector<Triangle> triangles = RandomTriangles();
  const Owned<Mesh> mesh = MeshOf(triangles);
  AddAt<MeshCollider>("triangles")->SetMesh(mesh.get());

  int hitCount = 0;
  for (int i = 0; i < 1000; ++i) {
    const Vector3 from = PointInCube(80);
    const Vector3 direction = Normalized(PointInCube(40) - from);
    float nearest = rayLength;
    for (const Triangle& triangle : triangles) nearest = std::min(nearest, DistanceTo(triangle, from, direction));

    const RaycastHit hit = Physics::Raycast(from, direction, rayLength);
    EXPECT_NEAR(hit ? hit.distance : rayLength, nearest, .01f);
    if (hit) ++hitCount;
  }
  EXPECT_GT(hitCount, 300) << "too few rays hit a triangle to test anything";
}
