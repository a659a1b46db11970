#include "engine/interface/ElementMesh.h"

namespace engine {

void ElementMesh::UpdateBounds() {
  canUsePlainShader = std::ranges::all_of(vertices, [](const ElementVertex& c) {
    return c.rotated == 0 && c.position.x >= c.clip.x && c.position.y >= c.clip.y && c.position.x <= c.clip.z &&
        c.position.y <= c.clip.w;
  });
  bounds = {Vector2(INFINITY), Vector2(-INFINITY)};
  for (const ElementVertex& c : vertices) {
    const Vector2 visible = glm::clamp(c.position, Vector2(c.clip), Vector2(c.clip.z, c.clip.w));
    bounds = bounds.Union({visible, visible});
  }
}

void ElementMesh::Clear() {
  static uint64_t versions = 0;
  vertices.clear();
  indices.clear();
  version = ++versions;
}

}  // namespace engine
