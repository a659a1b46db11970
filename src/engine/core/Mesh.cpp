#include "engine/core/Mesh.h"
#include <set>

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

Owned<Mesh> Mesh::Coarser(float step) const {
  Owned<Mesh> coarse(new Mesh);
  coarse->name = name;
  std::map<std::array<int, 3>, uint32_t> cells;
  std::vector<uint32_t> places;
  std::vector<float> counts;
  for (const Vertex& v : vertices) {
    const Vector3 cell = glm::round(v.position / step);
    auto [at, fresh] = cells.try_emplace({int(cell.x), int(cell.y), int(cell.z)}, uint32_t(coarse->vertices.size()));
    if (fresh) coarse->vertices.push_back(v), coarse->vertices.back().position = Vector3(0), counts.push_back(0);
    coarse->vertices[at->second].position += v.position, counts[at->second] += 1;
    places.push_back(at->second);
  }
  for (size_t i = 0; i < counts.size(); ++i) coarse->vertices[i].position /= counts[i];
  std::set<std::array<uint32_t, 3>> known;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    std::array<uint32_t, 3> corners{places[triangles[i]], places[triangles[i + 1]], places[triangles[i + 2]]};
    if (corners[0] == corners[1] || corners[1] == corners[2] || corners[2] == corners[0]) continue;
    std::rotate(corners.begin(), std::min_element(corners.begin(), corners.end()), corners.end());
    if (known.insert(corners).second) coarse->triangles.insert(coarse->triangles.end(), corners.begin(), corners.end());
  }
  coarse->Changed();
  return coarse;
}

}  // namespace engine
