#include "engine/core/Mesh.h"

namespace engine {

void Mesh::Changed() {
  ++version;
  bounds = vertices.empty() ? Bounds() : Bounds{vertices[0].position, Vector3Zero};
  for (const Vertex& v : vertices) bounds.Encapsulate(v.position);
}

void Mesh::Weld() {
  auto hash = [](const Vertex* v) { return std::hash<std::string_view>()({reinterpret_cast<const char*>(v), sizeof *v}); };
  auto same = [](const Vertex* a, const Vertex* b) { return std::memcmp(a, b, sizeof *a) == 0; };
  std::unordered_map<const Vertex*, uint32_t, decltype(hash), decltype(same)> places(vertices.size(), hash, same);
  std::vector<Vertex> kept;
  for (uint32_t& corner : triangles) {
    auto [known, fresh] = places.try_emplace(&vertices[corner], uint32_t(kept.size()));
    if (fresh) kept.push_back(vertices[corner]);
    corner = known->second;
  }
  vertices = std::move(kept);
  Changed();
}

}  // namespace engine
