#include "engine/interface/ElementMesh.h"

namespace engine {

void ElementMesh::BeginNewVersion() {
  static uint64_t lastVersion = 0;
  version = ++lastVersion;
  vertices.clear();
  indices.clear();
  ownTexture = nullptr;
}

void ElementMesh::AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
  for (const uint32_t vertex : {a, b, c, a, c, d}) indices.push_back(vertex);
}

void ElementMesh::UpdateSummary() {
  canUsePlainShader = true;
  bounds = {Vector2(INFINITY), Vector2(-INFINITY)};
  for (const ElementVertex& vertex : vertices) {
    const Vector2 visiblePosition = glm::clamp(vertex.position, vertex.clip.min, vertex.clip.max);
    bounds = bounds.Union({visiblePosition, visiblePosition});
    const bool isClipped = visiblePosition != vertex.position;
    if (isClipped || vertex.needsSmoothing != 0) canUsePlainShader = false;
  }
}

}  // namespace engine
