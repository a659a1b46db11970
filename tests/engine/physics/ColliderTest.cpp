#include "tests/World.h"
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

static void ExpectOneError(const char* fault, Ref<Mesh> mesh, bool convex) {
  const world::CapturedLog log;
  auto collider = AddAt<MeshCollider>("broken");
  collider->SetConvex(convex);
  collider->SetMesh(mesh);
  EXPECT_FALSE(Physics::Raycast({0, 5, 5}, {0, -1, 0}));
  RunSteps(2);
  EXPECT_EQ(log.lines.size(), 1u) << fault << " should be reported once, not in each query and step";
  collider->object->Destroy();
}

TEST(MeshCollider, RefusesBrokenMeshes) {
  struct Fault {
    const char* name;
    void (*apply)(Mesh& mesh);
  };
  const Fault faults[] = {
      {"no triangles", [](Mesh& mesh) { mesh.triangles.clear(); }},
      {"an invalid index", [](Mesh& mesh) { mesh.triangles[7] = 4000; }},  // there are fewer vertices
      {"an invalid position", [](Mesh& mesh) { mesh.vertices[3].position.x = NAN; }},
      {"no area",
          [](Mesh& mesh) {
            for (auto& vertex : mesh.vertices) vertex.position = Vector3One;
          }},
  };
  for (const Fault& fault : faults) {
    const Owned<Mesh> mesh = Road(10, 20, 10);
    fault.apply(*mesh);
    for (bool convex : {false, true}) ExpectOneError(fault.name, mesh.get(), convex);
  }
}
