#include "engine/core/Mesh.h"

namespace engine {

void Mesh::Changed() {
  ++version;
  bounds = vertices.empty() ? Bounds() : Bounds{.center = vertices[0].position};
  for (const Vertex& v : vertices) bounds.Encapsulate(v.position);
}

void Mesh::Weld() {
  static_assert(sizeof(Vertex) == 15 * sizeof(float), "vertices are compared as bytes, so they mustn't have padding");
  auto hash = [](const Vertex* v) { return std::hash<std::string_view>()({reinterpret_cast<const char*>(v), sizeof *v}); };
  auto equal = [](const Vertex* a, const Vertex* b) { return std::memcmp(a, b, sizeof *a) == 0; };
  // Maps each different vertex to its index in uniqueVertices. The keys point into `vertices`, which is therefore replaced last.
  std::unordered_map<const Vertex*, uint32_t, decltype(hash), decltype(equal)> newIndices(vertices.size(), hash, equal);
  std::vector<Vertex> uniqueVertices;
  for (uint32_t& index : triangles) {
    auto [entry, isNew] = newIndices.try_emplace(&vertices[index], uint32_t(uniqueVertices.size()));
    if (isNew) uniqueVertices.push_back(vertices[index]);
    index = entry->second;
  }
  uniqueVertices.shrink_to_fit();
  triangles.shrink_to_fit();
  vertices = std::move(uniqueVertices);
  Changed();
}

}  // namespace engine
