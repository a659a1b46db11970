// Makes coarser copies of meshes: levels of detail (AddLods), and simple shapes for shadows (SimplifiedShape).
#include <set>
#include "engine/core/Mesh.h"

namespace engine {

// Removes vertices that no triangle uses.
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

// Returns a hash of the vertex's colour, surface, detail and approximate normal. Vertices in one cell of the grid only become a
// single vertex if their hashes are equal.
static uint64_t AppearanceHash(const Vertex& v) {
  // Each axis of the normal is rounded to -1 (below -0.36), 0 or 1, and the details to eighths.
  const Vector3 normal = glm::round(v.normal * 1.4f);
  const Vector3 detail = glm::round(Vector3(v.detail) * 8.f);
  uint64_t hash = v.color;
  for (float value : {v.surface, normal.x, normal.y, normal.z, detail.x, detail.y, detail.z})
    hash = hash * 0x9E3779B97F4A7C15 + uint64_t(int64_t(value));
  return hash;
}

namespace {

// Vertex clustering: all vertices in one cell of a grid move to their mean position, so that no gaps open.
class Simplifier {
 public:
  enum class Keeps : uint8_t { Shape, Appearance };  // Appearance: also colours, surfaces and materials
  Simplifier(const Mesh& source, float gridSize, Keeps keeps)
      : source(source),
        gridSize(gridSize),
        keepsAppearance(keeps == Keeps::Appearance),
        keepsLamps(keepsAppearance && gridSize < maxLampGridSize),
        coarse(new Mesh) {}
  Owned<Mesh> Run() {
    cellByPosition.reserve(source.vertices.size());
    coarseVertexByKey.reserve(source.vertices.size());
    coarse->name = source.name;
    coarse->gridSize = gridSize;
    for (const Vertex& v : source.vertices) AddVertex(v);
    MoveVertices();
    AddTriangles();
    DropUnused(*coarse);  // vertices of collapsed faces
    coarse->Changed();
    return std::move(coarse);
  }

 private:
  // A cell of the grid, with the vertices in it
  struct Cell {
    Vector3 sum{0};
    float count = 0;  // number of vertices; a float, since the sum is divided by it
  };
  struct CellHash {
    size_t operator()(const glm::ivec3& c) const {
      return size_t(uint32_t(c.x) * 73856093u ^ uint32_t(c.y) * 19349663u ^ uint32_t(c.z) * 83492791u);
    }
  };
  // Identifies a vertex of the coarse mesh. With Keeps::Shape, the appearance is always 0.
  struct VertexKey {
    uint32_t cell;
    uint64_t appearance;
    bool operator==(const VertexKey&) const = default;
  };
  struct VertexKeyHash {
    size_t operator()(const VertexKey& key) const { return size_t(key.appearance ^ key.cell * 0x9E3779B97F4A7C15); }
  };

  // Even thin glowing faces are visible from afar, so they use a finer grid. They also move outwards, since the simplified surfaces
  // around them could cover them. If the grid is coarser than maxLampGridSize, the mesh is so far away that glowing faces would be
  // smaller than a pixel.
  static constexpr float maxLampGridSize = .4f;  // m
  static constexpr float lampGridScale = .25f;   // size of the finer grid, as a share of gridSize
  bool IsKeptLamp(const Vertex& v) const { return keepsLamps && v.surface == float(Surface::Glow); }

  glm::ivec3 GridPosition(const Vertex& v) const {
    constexpr glm::ivec3 lampCellOffset(1 << 20, 0, 0);  // keeps the cells of lamps apart from those of other faces
    if (IsKeptLamp(v)) return glm::ivec3(glm::round(v.position / (gridSize * lampGridScale))) + lampCellOffset;
    return glm::ivec3(glm::round(v.position / gridSize));
  }

  void AddVertex(const Vertex& v) {
    const uint32_t cell = cellByPosition.try_emplace(GridPosition(v), uint32_t(cells.size())).first->second;
    if (cell == cells.size()) cells.emplace_back();
    cells[cell].sum += v.position;
    cells[cell].count += 1;
    const VertexKey key{cell, keepsAppearance ? AppearanceHash(v) : 0};
    const auto [entry, isNew] = coarseVertexByKey.try_emplace(key, uint32_t(cellByCoarseVertex.size()));
    if (isNew) {
      coarse->vertices.push_back(v);
      cellByCoarseVertex.push_back(cell);
    } else coarse->vertices[entry->second].normal += v.normal;
    coarseVertexBySource.push_back(entry->second);
  }

  void MoveVertices() {
    for (size_t i = 0; i < cellByCoarseVertex.size(); ++i) {
      Vertex& v = coarse->vertices[i];
      v.position = cells[cellByCoarseVertex[i]].sum / cells[cellByCoarseVertex[i]].count;
      v.normal = Normalized(v.normal);
      // A source with a grid size is a level of detail, whose lamps were already moved outwards by its own grid size.
      if (IsKeptLamp(v)) v.position += v.normal * ((gridSize - source.gridSize) * lampGridScale);
    }
  }

  void AddTriangles() {
    const std::vector<uint32_t>& triangles = source.triangles;
    const size_t submeshCount = keepsAppearance ? source.submeshStarts.size() : 0;
    std::set<std::array<uint32_t, 3>> faces;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
      // If submeshes of the source begin with this triangle, those of the coarse mesh begin here, too.
      std::vector<uint32_t>& starts = coarse->submeshStarts;
      while (starts.size() < submeshCount && source.submeshStarts[starts.size()] <= i)
        starts.push_back(uint32_t(coarse->triangles.size()));
      std::array<uint32_t, 3> face{
          coarseVertexBySource[triangles[i]], coarseVertexBySource[triangles[i + 1]], coarseVertexBySource[triangles[i + 2]]};
      const uint32_t cellsOfFace[] = {cellByCoarseVertex[face[0]], cellByCoarseVertex[face[1]], cellByCoarseVertex[face[2]]};
      const bool hasCollapsed =
          cellsOfFace[0] == cellsOfFace[1] || cellsOfFace[1] == cellsOfFace[2] || cellsOfFace[2] == cellsOfFace[0];
      if (hasCollapsed) continue;
      // The lowest index comes first, so that duplicate faces are equal.
      std::rotate(face.begin(), std::min_element(face.begin(), face.end()), face.end());
      if (faces.insert(face).second) coarse->triangles.insert(coarse->triangles.end(), face.begin(), face.end());
    }
    // The remaining submeshes have no triangles.
    coarse->submeshStarts.resize(submeshCount, uint32_t(coarse->triangles.size()));
  }

  const Mesh& source;
  const float gridSize;  // m
  const bool keepsAppearance;
  const bool keepsLamps;
  std::unordered_map<glm::ivec3, uint32_t, CellHash> cellByPosition;         // index in `cells`, by position in the grid
  std::unordered_map<VertexKey, uint32_t, VertexKeyHash> coarseVertexByKey;  // index in coarse->vertices
  std::vector<Cell> cells;
  std::vector<uint32_t> cellByCoarseVertex;    // the cell of each coarse vertex
  std::vector<uint32_t> coarseVertexBySource;  // the coarse vertex for each vertex of the source
  Owned<Mesh> coarse;
};

}  // namespace

Owned<Mesh> Mesh::SimplifiedShape(float size) const { return Simplifier(*this, size, Simplifier::Keeps::Shape).Run(); }

// Skips levels of detail that save too few triangles to be worth their memory.
void Mesh::AddLods(std::initializer_list<float> gridSizes) {
  constexpr float maxRatio = .6f;  // of the previous level's triangles
  Mesh* last = this;
  for (float size : gridSizes) {
    Owned<Mesh> next = Simplifier(*last, size, Simplifier::Keeps::Appearance).Run();
    if (float(next->triangles.size()) > float(last->triangles.size()) * maxRatio) continue;
    last->nextLod = std::move(next);
    last = last->nextLod.get();
  }
}

}  // namespace engine
