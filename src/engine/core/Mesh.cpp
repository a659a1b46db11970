#include "engine/core/Mesh.h"

namespace engine {

void Mesh::Changed() {
  ++version;
  bounds = vertices.empty() ? Bounds() : Bounds{vertices[0].position, Vector3Zero};
  for (const Vertex& v : vertices) bounds.Encapsulate(v.position);
}

}  // namespace engine
