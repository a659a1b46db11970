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
  auto equal = [](const Vertex* a, const Vertex* b) { return std::memcmp(a, b, sizeof *a) == 0; };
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

static void DropUnused(Mesh& mesh) {
  constexpr uint32_t unused = UINT32_MAX;
  std::vector<uint32_t> newIndices(mesh.vertices.size(), unused);
  for (const uint32_t index : mesh.triangles) newIndices[index] = 0;
  uint32_t count = 0;
  for (size_t i = 0; i < newIndices.size(); ++i)
    if (newIndices[i] != unused) {
      mesh.vertices[count] = mesh.vertices[i];
      newIndices[i] = count++;
    }
  for (uint32_t& index : mesh.triangles) index = newIndices[index];
  mesh.vertices.resize(count);
  mesh.vertices.shrink_to_fit();
  mesh.triangles.shrink_to_fit();
}

// Hash of a vertex's appearance: colour, surface, detail and approximate normal. Vertices in one place only merge if it is equal.
static uint64_t AppearanceHash(const Vertex& v) {
  // Each axis of the normal is rounded to -1, 0 or 1, the details to eighths.
  const Vector3 normal = glm::round(v.normal * 1.4f) + 2.f, detail = glm::round(Vector3(v.detail) * 8.f);
  uint64_t hash = v.color;
  for (float value : {v.surface, normal.x, normal.y, normal.z, detail.x, detail.y, detail.z})
    hash = hash * 0x9E3779B97F4A7C15 + uint64_t(int64_t(value));
  return hash;
}

// Vertex clustering: all vertices in one cell of a grid move to their mean position, so that no gaps open.
Owned<Mesh> Mesh::Simplified(float size, bool keepsAppearance) const {
  struct Cell {
    Vector3 sum{0};
    float count = 0;
  };
  struct CoarseVertex {
    uint32_t cell;
    uint64_t appearance;
    bool operator==(const CoarseVertex&) const = default;
  };
  auto hashCell = [](const glm::ivec3& c) {
    return size_t(uint32_t(c.x) * 73856093u ^ uint32_t(c.y) * 19349663u ^ uint32_t(c.z) * 83492791u);
  };
  auto hashVertex = [](const CoarseVertex& c) { return size_t(c.appearance ^ c.cell * 0x9E3779B97F4A7C15); };
  std::unordered_map<glm::ivec3, uint32_t, decltype(hashCell)> cellIndices(vertices.size(), hashCell);
  std::unordered_map<CoarseVertex, uint32_t, decltype(hashVertex)> coarseIndices(vertices.size(), hashVertex);
  std::vector<Cell> cells;
  // cellOf: the cell of each coarse vertex; coarseIndexOf: the coarse vertex for each vertex of this mesh
  std::vector<uint32_t> cellOf, coarseIndexOf;
  Owned<Mesh> coarse(new Mesh);
  coarse->name = name;
  coarse->gridSize = size;
  // Glowing faces are visible from afar, however thin. So they use a finer grid, and move outwards, since coarse surfaces may have
  // grown over them. In the coarsest copy they would be smaller than a pixel.
  const bool keepsLamps = keepsAppearance && size < .4f;
  constexpr float lampGridScale = .25f;
  constexpr glm::ivec3 lampCellOffset(1 << 20, 0, 0);  // keeps the cells of lamps apart from those of other faces
  for (const Vertex& v : vertices) {
    const bool isLamp = keepsLamps && v.surface == float(Surface::Glow);
    const glm::ivec3 gridPosition = isLamp ? glm::ivec3(glm::round(v.position / (size * lampGridScale))) + lampCellOffset
                                           : glm::ivec3(glm::round(v.position / size));
    const uint32_t cell = cellIndices.try_emplace(gridPosition, uint32_t(cells.size())).first->second;
    if (cell == cells.size()) cells.emplace_back();
    cells[cell].sum += v.position;
    cells[cell].count += 1;
    const auto [entry, isNew] = coarseIndices.try_emplace({cell, keepsAppearance ? AppearanceHash(v) : 0}, uint32_t(cellOf.size()));
    if (isNew) {
      coarse->vertices.push_back(v);
      cellOf.push_back(cell);
    } else coarse->vertices[entry->second].normal += v.normal;
    coarseIndexOf.push_back(entry->second);
  }
  for (size_t i = 0; i < cellOf.size(); ++i) {
    Vertex& v = coarse->vertices[i];
    v.position = cells[cellOf[i]].sum / cells[cellOf[i]].count;
    v.normal = Normalized(v.normal);
    if (keepsLamps && v.surface == float(Surface::Glow)) v.position += v.normal * ((size - gridSize) * .25f);
  }

  std::set<std::array<uint32_t, 3>> faces;
  const size_t submeshCount = keepsAppearance ? submeshStarts.size() : 0;
  size_t submesh = 0;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    while (submesh < submeshCount && submeshStarts[submesh] <= i) {
      coarse->submeshStarts.push_back(uint32_t(coarse->triangles.size()));
      ++submesh;
    }
    std::array<uint32_t, 3> face{coarseIndexOf[triangles[i]], coarseIndexOf[triangles[i + 1]], coarseIndexOf[triangles[i + 2]]};
    if (cellOf[face[0]] == cellOf[face[1]] || cellOf[face[1]] == cellOf[face[2]] || cellOf[face[2]] == cellOf[face[0]]) continue;
    // The lowest index comes first, so that duplicate faces are equal.
    std::rotate(face.begin(), std::min_element(face.begin(), face.end()), face.end());
    if (faces.insert(face).second) coarse->triangles.insert(coarse->triangles.end(), face.begin(), face.end());
  }
  // The remaining submeshes have no triangles.
  coarse->submeshStarts.resize(submeshCount, uint32_t(coarse->triangles.size()));
  DropUnused(*coarse);  // vertices of collapsed faces
  coarse->Changed();
  return coarse;
}

Owned<Mesh> Mesh::SimplifiedShape(float size) const { return Simplified(size, /*keepsAppearance=*/false); }

// Skips a copy that saves too few triangles to be worth its memory.
void Mesh::AddLods(std::initializer_list<float> gridSizes) {
  constexpr float maxRatio = .6f;
  Mesh* last = this;
  for (float size : gridSizes) {
    Owned<Mesh> next = last->Simplified(size, /*keepsAppearance=*/true);
    if (float(next->triangles.size()) > float(last->triangles.size()) * maxRatio) continue;
    last->nextLod = std::move(next);
    last = last->nextLod.get();
  }
}

}  // namespace engine
