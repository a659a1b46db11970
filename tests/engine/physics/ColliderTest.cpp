#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

TEST(MeshCollider, RefusesBrokenMeshes) {
  std::vector<std::string> lines;
  LogListener listener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  struct Fault {
    const char* name;
    void (*apply)(Mesh& mesh);
  };
  const Fault faults[] = {
      {"no triangles", [](Mesh& mesh) { mesh.triangles.clear(); }},
      {"an invalid index", [](Mesh& mesh) { mesh.triangles[7] = 4000; }},
      {"an invalid position", [](Mesh& mesh) { mesh.vertices[3].position.x = NAN; }},
      {"no area",
          [](Mesh& mesh) {
            for (auto& vertex : mesh.vertices) vertex.position = Vector3One;
          }},
  };
  for (bool convex : {false, true})
    for (const Fault& fault : faults) {
      Owned<Mesh> mesh = Road(10, 20, 10);
      fault.apply(*mesh);
      auto collider = AddAt<MeshCollider>("broken");
      collider->SetConvex(convex);
      collider->SetMesh(mesh.get());
      lines.clear();
      EXPECT_FALSE(Physics::Raycast({0, 5, 5}, {0, -1, 0}));
      RunSteps(2);
      EXPECT_EQ(lines.size(), 1u) << fault.name << " should be reported once, not in each query and step";
      collider->object->Destroy();
    }
}
