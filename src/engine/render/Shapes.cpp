#include "engine/render/Shapes.h"

namespace engine {

Ref<Mesh> SquareMesh() {
  static Mesh& square = *new Mesh;
  if (square.vertices.empty()) {
    square.name = "square";
    for (Vector2 at : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
      square.vertices.push_back({Vector3(at - 0.5f, 0), {0, 0, -1}, at, 0xFFFFFFFF, 0xFF000000, Vector4(at, 1, 1)});
    square.triangles = {0, 1, 2, 0, 2, 3};
    square.Changed();
  }
  return &square;
}

}  // namespace engine
