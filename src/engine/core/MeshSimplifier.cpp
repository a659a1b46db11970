// Makes coarser copies of meshes: levels of detail (AddLods), and simple shapes for shadows (SimplifiedShape).
#include <algorithm>
#include <array>
#include <set>
#include <unordered_map>
#include "engine/core/Mesh.h"

namespace engine {

static constexpr uint64_t hashFactor = 0x9E3779B97F4A7C15;  // 2^64 / golden ratio: spreads similar numbers over all bits

// Returns a hash of the vertex's colour, surface, approximate normal and the first three values of its detail. Vertices in one cell
// of the grid only become a single vertex if their hashes are equal.
static uint64_t AppearanceHash(const Vertex& v) {
  const Vector3 normal = glm::round(v.normal * 1.4f);          // each axis becomes -1 (below -0.36), 0 or 1
  const Vector3 detail = glm::round(Vector3(v.detail) * 8.f);  // in eighths
  uint64_t hash = v.color;
  for (float value : {v.surface, normal.x, normal.y, normal.z, detail.x, detail.y, detail.z})
    hash = hash * hashFactor + uint64_t(int64_t(value));
  return hash;
}

static void RemoveUnusedVertices(Mesh& mesh) {
  std::vector<bool> isUsed(mesh.vertices.size());
  for (const uint32_t index : mesh.triangles) isUsed[index] = true;

  std::vector<uint32_t> newIndices(mesh.vertices.size());  // only valid for used vertices
  uint32_t count = 0;
  for (size_t i = 0; i < mesh.vertices.size(); ++i) {
    if (!isUsed[i]) continue;
    mesh.vertices[count] = mesh.vertices[i];
    newIndices[i] = count++;
  }
  for (uint32_t& index : mesh.triangles) index = newIndices[index];

  mesh.vertices.resize(count);
  mesh.vertices.shrink_to_fit();
  mesh.triangles.shrink_to_fit();
}

namespace {

// Vertex clustering: all vertices in one cell of a grid move to their mean position, so that no gaps open. Triangles with several
// corners in the same cell are removed.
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
    RemoveUnusedVertices(*coarse);  // vertices of vanished triangles
    coarse->Changed();
    return std::move(coarse);
  }

 private:
  using Face = std::array<uint32_t, 3>;  // a triangle's coarse vertices

  // ---- steps
  void AddVertex(const Vertex& v) {
    const auto [cellEntry, isNewCell] = cellByPosition.try_emplace(GridPosition(v), uint32_t(cells.size()));
    const uint32_t cell = cellEntry->second;
    if (isNewCell) cells.emplace_back();
    cells[cell].sum += v.position;
    cells[cell].count += 1;

    const VertexKey key{cell, keepsAppearance ? AppearanceHash(v) : 0};
    const auto [entry, isNew] = coarseVertexByKey.try_emplace(key, uint32_t(coarse->vertices.size()));
    const uint32_t coarseVertex = entry->second;
    if (isNew) {
      coarse->vertices.push_back(v);
      cellByCoarseVertex.push_back(cell);
    } else {
      coarse->vertices[coarseVertex].normal += v.normal;
    }
    coarseVertexBySource.push_back(coarseVertex);
  }

  void MoveVertices() {
    for (size_t i = 0; i < coarse->vertices.size(); ++i) {
      Vertex& v = coarse->vertices[i];
      const Cell& cell = cells[cellByCoarseVertex[i]];
      v.position = cell.sum / cell.count;
      v.normal = Normalized(v.normal);
      // If the source is a level of detail itself, its lamps were already moved outwards according to its own grid size.
      if (IsKeptLamp(v)) v.position += v.normal * ((gridSize - source.gridSize) * lampGridScale);
    }
  }

  void AddTriangles() {
    std::set<Face> faces;
    for (size_t i = 0; i + 2 < source.triangles.size(); i += 3) {
      BeginSubmeshes(i);
      const uint32_t* corners = &source.triangles[i];
      Face face{coarseVertexBySource[corners[0]], coarseVertexBySource[corners[1]], coarseVertexBySource[corners[2]]};
      if (HasVanished(face)) continue;
      // The lowest index comes first, so that duplicate faces are equal.
      std::rotate(face.begin(), std::min_element(face.begin(), face.end()), face.end());
      if (faces.insert(face).second) coarse->triangles.insert(coarse->triangles.end(), face.begin(), face.end());
    }
    BeginSubmeshes(source.triangles.size());  // the remaining submeshes, which have no triangles
  }

  // Begins all submeshes of the coarse mesh that start at `sourceOffset` or earlier in the source.
  void BeginSubmeshes(size_t sourceOffset) {
    if (!keepsAppearance) return;
    std::vector<uint32_t>& starts = coarse->submeshStarts;
    while (starts.size() < source.submeshStarts.size() && source.submeshStarts[starts.size()] <= sourceOffset)
      starts.push_back(uint32_t(coarse->triangles.size()));
  }

  bool HasVanished(const Face& face) const {
    const uint32_t a = cellByCoarseVertex[face[0]];
    const uint32_t b = cellByCoarseVertex[face[1]];
    const uint32_t c = cellByCoarseVertex[face[2]];
    return a == b || b == c || c == a;
  }

  // ---- lamps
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

  // ---- data
  // A cell of the grid, with the vertices in it
  struct Cell {
    Vector3 sum{0};   // of their positions
    float count = 0;  // number of vertices; a float, since the sum is divided by it
  };
  struct GridPositionHash {
    size_t operator()(const glm::ivec3& p) const {  // multiplies by large primes, as is usual for grids
      return size_t(uint32_t(p.x) * 73856093u ^ uint32_t(p.y) * 19349663u ^ uint32_t(p.z) * 83492791u);
    }
  };
  // Identifies a vertex of the coarse mesh. With Keeps::Shape, the appearance is always 0.
  struct VertexKey {
    uint32_t cell;
    uint64_t appearance;
    bool operator==(const VertexKey&) const = default;
  };
  struct VertexKeyHash {
    size_t operator()(const VertexKey& key) const { return size_t(key.appearance ^ (key.cell * hashFactor)); }
  };

  const Mesh& source;
  const float gridSize;  // m
  const bool keepsAppearance;
  const bool keepsLamps;
  Owned<Mesh> coarse;
  std::vector<Cell> cells;
  std::unordered_map<glm::ivec3, uint32_t, GridPositionHash> cellByPosition;  // index in `cells`, by position in the grid
  std::unordered_map<VertexKey, uint32_t, VertexKeyHash> coarseVertexByKey;   // index in coarse->vertices
  std::vector<uint32_t> cellByCoarseVertex;                                   // the cell of each coarse vertex
  std::vector<uint32_t> coarseVertexBySource;                                 // the coarse vertex for each vertex of the source
};

}  // namespace

Owned<Mesh> Mesh::SimplifiedShape(float gridSize) const { return Simplifier(*this, gridSize, Simplifier::Keeps::Shape).Run(); }

// Skips levels of detail that save too few triangles to be worth their memory.
void Mesh::AddLods(std::initializer_list<float> gridSizes) {
  constexpr float maxRatio = .6f;  // of the previous level's triangles
  Mesh* previous = this;
  for (float gridSize : gridSizes) {
    Owned<Mesh> next = Simplifier(*previous, gridSize, Simplifier::Keeps::Appearance).Run();
    if (float(next->triangles.size()) > float(previous->triangles.size()) * maxRatio) continue;
    previous->nextLod = std::move(next);
    previous = previous->nextLod.get();
  }
}

}  // namespace engine
