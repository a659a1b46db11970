#include "engine/render/Shapes.h"

namespace engine {

// Adds a square of 1 m at this distance from the origin, facing away from it. Without rotation, it faces -z.
static void AddFace(Mesh& mesh, Quaternion rotation, float distance) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  for (Vector2 uv : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
    mesh.vertices.push_back({
        .position = rotation * Vector3(uv - 0.5f, -distance),
        .normal = rotation * Vector3(0, 0, -1),
        .uv = uv,
        .detail = Vector4(uv, 1, 1),  // see Surface::Plain
    });
  for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
}

// ---- shared meshes

// They are never destroyed, since static objects may still use them at exit. They are filled again if their vertices were freed.

Ref<Mesh> SquareMesh() {
  static Mesh& square = *new Mesh;
  if (square.vertices.empty()) {
    AddFace(square, Euler(0, 0, 0), 0);
    square.name = "square";
    square.Changed();
  }
  return &square;
}

Ref<Mesh> CubeMesh() {
  static Mesh& cube = *new Mesh;
  if (cube.vertices.empty()) {
    for (int side = 0; side < 4; ++side) AddFace(cube, Euler(0, float(side) * 90, 0), 0.5f);
    AddFace(cube, Euler(90, 0, 0), 0.5f);
    AddFace(cube, Euler(-90, 0, 0), 0.5f);
    cube.name = "cube";
    cube.Changed();
  }
  return &cube;
}

}  // namespace engine
