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
        .detail = Vector4(uv, 1, 1),  // position on the face and its size in m: see Surface::Plain
    });
  for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
}

static Owned<Mesh> MakeSquare() {
  Owned<Mesh> square(new Mesh);
  square->name = "square";
  AddFace(*square, Euler(0, 0, 0), /*distance=*/0);
  square->Changed();
  return square;
}

static Owned<Mesh> MakeCube() {
  constexpr float halfSide = .5f;
  Owned<Mesh> cube(new Mesh);
  cube->name = "cube";
  for (float yaw : {0.f, 90.f, 180.f, 270.f}) AddFace(*cube, Euler(0, yaw, 0), halfSide);
  for (float pitch : {90.f, -90.f}) AddFace(*cube, Euler(pitch, 0, 0), halfSide);
  cube->Changed();
  return cube;
}

// Both meshes are never destroyed, since static objects may still use them at exit.

Ref<Mesh> SquareMesh() {
  static Mesh* const square = MakeSquare().release();
  return square;
}

Ref<Mesh> CubeMesh() {
  static Mesh* const cube = MakeCube().release();
  return cube;
}

}  // namespace engine
