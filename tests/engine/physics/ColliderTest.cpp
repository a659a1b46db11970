/*
 * Checks that a collider with an unusable mesh yields no hits and writes a single line to the log,
 * whether it is convex or not.
 */
#include "tests/World.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(MeshCollider, ReportsABrokenMeshOnlyOnce) {
  const struct {
    const char* fault;
    void (*apply)(Mesh& mesh);
  } cases[] = {
      {"no triangles", [](Mesh& mesh) { mesh.triangles.clear(); }},
      {"an index without a vertex", [](Mesh& mesh) { mesh.triangles[7] = uint32_t(mesh.vertices.size()); }},
      {"an invalid position", [](Mesh& mesh) { mesh.vertices[3].position.x = NAN; }},
      {"no area", [](Mesh& mesh) { std::ranges::fill(mesh.vertices, mesh.vertices[0]); }},
  };
  for (const auto& [fault, apply] : cases) {
    // Each fault gets a new mesh, because apply damages it. The mesh is declared outside the inner
    // loop and so outlives the colliders that point to it.
    const Owned<Mesh> mesh = Road(/*width=*/10, /*length=*/20, /*seamDistance=*/10);
    apply(*mesh);
    for (const bool isConvex : {false, true}) {
      SCOPED_TRACE(std::string(fault) + (isConvex ? ", convex" : ""));
      // Captures the log anew for each collider, so that every one has to report the fault itself.
      const world::CapturedLog log;
      auto collider = AddAt<MeshCollider>("broken");
      collider->SetConvex(isConvex);
      collider->SetMesh(mesh.get());

      // Queries and steps both try to use the mesh.
      EXPECT_FALSE(Physics::RaycastDown({0, 5, 5}, /*length=*/10));
      RunSteps(2);
      // One ray and two steps have passed by now, but only one report is expected.
      EXPECT_EQ(log.lines.size(), 1u);
      collider->object->Destroy();
    }
  }
}
