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
  kept.shrink_to_fit();
  triangles.shrink_to_fit();
  vertices = std::move(kept);
  Changed();
}

static void DropUnused(Mesh& mesh) {
  constexpr uint32_t unused = UINT32_MAX;
  std::vector<uint32_t> places(mesh.vertices.size(), unused);
  for (const uint32_t corner : mesh.triangles) places[corner] = 0;
  uint32_t count = 0;
  for (size_t i = 0; i < places.size(); ++i)
    if (places[i] != unused) {
      mesh.vertices[count] = mesh.vertices[i];
      places[i] = count++;
    }
  for (uint32_t& corner : mesh.triangles) corner = places[corner];
  mesh.vertices.resize(count);
  mesh.vertices.shrink_to_fit();
  mesh.triangles.shrink_to_fit();
}

// Hash of a vertex's appearance: colour, surface, detail and approximate normal. Vertices in one place only merge if it is equal.
static uint64_t AppearanceHash(const Vertex& v) {
  const Vector3 way = glm::round(v.normal * 1.4f) + 2.f, made = glm::round(Vector3(v.detail) * 8.f);
  uint64_t look = v.colour;
  for (float part : {v.surface, way.x, way.y, way.z, made.x, made.y, made.z})
    look = look * 0x9E3779B97F4A7C15 + uint64_t(int64_t(part));
  return look;
}

// Vertex clustering: all vertices in one cell of a grid move to their mean position, so that no gaps open.
Owned<Mesh> Mesh::Simplified(float size, bool keepsAppearance) const {
  struct Cell {
    Vector3 sum{0};
    float count = 0;
  };
  struct Corner {
    uint32_t cell;
    uint64_t look;
    bool operator==(const Corner&) const = default;
  };
  auto hashCell = [](const glm::ivec3& c) {
    return size_t(uint32_t(c.x) * 73856093u ^ uint32_t(c.y) * 19349663u ^ uint32_t(c.z) * 83492791u);
  };
  auto hashCorner = [](const Corner& c) { return size_t(c.look ^ c.cell * 0x9E3779B97F4A7C15); };
  std::unordered_map<glm::ivec3, uint32_t, decltype(hashCell)> numbers(vertices.size(), hashCell);
  std::unordered_map<Corner, uint32_t, decltype(hashCorner)> corners(vertices.size(), hashCorner);
  std::vector<Cell> cells;
  std::vector<uint32_t> cellOf, to;  // by vertex of the coarse mesh; by vertex of this one
  Owned<Mesh> coarse(new Mesh);
  coarse->name = name;
  coarse->step = size;
  // Glowing faces are visible from afar, however thin. So they use a finer grid, and move outwards, since coarse surfaces may have
  // grown over them. In the coarsest copy they would be smaller than a pixel.
  const bool keepsLamps = keepsAppearance && size < .4f;
  constexpr float lampGridScale = .25f;
  constexpr glm::ivec3 lampCellOffset(1 << 20, 0, 0);
  for (const Vertex& v : vertices) {
    const bool shines = keepsLamps && v.surface == float(Surface::Glow);
    const glm::ivec3 place = shines ? glm::ivec3(glm::round(v.position / (size * lampGridScale))) + lampCellOffset
                                    : glm::ivec3(glm::round(v.position / size));
    const uint32_t cell = numbers.try_emplace(place, uint32_t(cells.size())).first->second;
    if (cell == cells.size()) cells.emplace_back();
    cells[cell].sum += v.position;
    cells[cell].count += 1;
    const auto [at, fresh] = corners.try_emplace({cell, keepsAppearance ? AppearanceHash(v) : 0}, uint32_t(cellOf.size()));
    if (fresh) {
      coarse->vertices.push_back(v);
      cellOf.push_back(cell);
    } else coarse->vertices[at->second].normal += v.normal;
    to.push_back(at->second);
  }
  for (size_t i = 0; i < cellOf.size(); ++i) {
    Vertex& v = coarse->vertices[i];
    v.position = cells[cellOf[i]].sum / cells[cellOf[i]].count;
    v.normal = Normalized(v.normal);
    if (keepsLamps && v.surface == float(Surface::Glow)) v.position += v.normal * ((size - step) * .25f);
  }

  std::set<std::array<uint32_t, 3>> known;
  size_t part = 0;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    for (; keepsAppearance && part < parts.size() && parts[part] <= i; ++part)
      coarse->parts.push_back(uint32_t(coarse->triangles.size()));
    std::array<uint32_t, 3> face{to[triangles[i]], to[triangles[i + 1]], to[triangles[i + 2]]};
    if (cellOf[face[0]] == cellOf[face[1]] || cellOf[face[1]] == cellOf[face[2]] || cellOf[face[2]] == cellOf[face[0]]) continue;
    std::rotate(face.begin(), std::min_element(face.begin(), face.end()), face.end());
    if (known.insert(face).second) coarse->triangles.insert(coarse->triangles.end(), face.begin(), face.end());
  }
  for (; keepsAppearance && part < parts.size(); ++part) coarse->parts.push_back(uint32_t(coarse->triangles.size()));
  DropUnused(*coarse);  // vertices of collapsed faces
  coarse->Changed();
  return coarse;
}

Owned<Mesh> Mesh::Coarser(float size) const { return Simplified(size, false); }

// Skips a copy that saves too few triangles to be worth its memory.
void Mesh::AddFarCopies(std::initializer_list<float> steps) {
  constexpr float maxShare = .6f;
  Mesh* last = this;
  for (float size : steps) {
    Owned<Mesh> next = last->Simplified(size, true);
    if (float(next->triangles.size()) > float(last->triangles.size()) * maxShare) continue;
    last->farCopy = std::move(next);
    last = last->farCopy.get();
  }
}

}  // namespace engine
