#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "content/tracks/PieceModel.h"
#include "tests/race/TrackPlace.h"

// The scenery beside the roads has no colliders, so tests use its visible faces to find out what hides a car from the camera. Land
// and road count as scenery, too.

// Where a path between two points first hits the scenery.
struct SceneryHit {
  float fraction = engine::Infinity;  // 0: at the start of the path, 1: at its end; above 1 if there is no hit
  bool isFront = true;                // false if the face is seen from behind, and so is invisible
};

// The visible faces of one track piece, in its own space: the road leads along z, and y points up.
class PieceScenery {
 public:
  explicit PieceScenery(const content::Piece& piece) : exitZ(piece.exit.z) {
    for (size_t i = 0; i + 2 < piece.scenery->triangles.size(); i += 3)
      if (!ThinsOut(piece.scenery->vertices[piece.scenery->triangles[i]])) AddFace(*piece.scenery, i);
    AddFaces(*piece.land);
    AddFaces(*piece.road);
  }

  SceneryHit FirstHit(engine::Vector3 start, engine::Vector3 end) const {
    constexpr float margin = 30;  // scenery extends at most this many m beyond either end of its track piece
    const auto [minZ, maxZ] = std::minmax({start.z, end.z});
    SceneryHit nearest;
    if (maxZ < -margin || minZ > exitZ + margin) return nearest;
    for (int row = CellAt(minZ); row <= CellAt(maxZ); ++row) {
      const auto [minX, maxX] = CrossedX(start, end - start, row);
      for (int column = CellAt(minX); column <= CellAt(maxX); ++column) {
        const auto cell = faces.find({column, row});
        if (cell == faces.end()) continue;
        for (const Face& face : cell->second) {
          const SceneryHit hit = HitOn(face, start, end - start);
          if (hit.fraction < nearest.fraction) nearest = hit;
        }
      }
    }
    return nearest;
  }

 private:
  using Face = std::array<engine::Vector3, 3>;

  // ---- The faces are sorted into the cells of a grid, so that only those near the path are examined. Columns count along x, rows
  // along z.
  using Cell = std::pair<int, int>;     // column and row
  static constexpr float cellSize = 8;  // m
  static int CellAt(float coordinate) { return int(std::floor(coordinate / cellSize)); }

  // Returns the lowest and highest x of the path within a row that it crosses.
  static std::pair<float, float> CrossedX(engine::Vector3 start, engine::Vector3 path, int row) {
    const bool staysInRow = std::abs(path.z) < .001f;
    if (staysInRow) return std::minmax({start.x, start.x + path.x});
    const auto xAt = [&](float z) { return start.x + path.x * engine::Clamp01((z - start.z) / path.z); };
    return std::minmax({xAt(float(row) * cellSize), xAt(float(row + 1) * cellSize)});
  }

  void AddFaces(const engine::Mesh& mesh) {
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) AddFace(mesh, i);
  }
  // Adds a triangle to all cells that it may touch. firstIndex: that of its first corner in mesh.triangles
  void AddFace(const engine::Mesh& mesh, size_t firstIndex) {
    const auto corner = [&](size_t i) { return mesh.vertices[mesh.triangles[firstIndex + i]].position; };
    const Face face{corner(0), corner(1), corner(2)};
    const auto [minX, maxX] = std::minmax({face[0].x, face[1].x, face[2].x});
    const auto [minZ, maxZ] = std::minmax({face[0].z, face[1].z, face[2].z});
    for (int column = CellAt(minX); column <= CellAt(maxX); ++column)
      for (int row = CellAt(minZ); row <= CellAt(maxZ); ++row) faces[{column, row}].push_back(face);
  }
  // Returns whether the game narrows a face near the camera, as it does with posts and trunks, so that the face hides nothing.
  // surface.vert uses the same limit.
  static bool ThinsOut(const engine::Vertex& vertex) {
    constexpr float thinLimit = -.5f;
    return vertex.detail.w < thinLimit;
  }

  // Uses the Möller–Trumbore algorithm: x and y are the coordinates of the hit within the triangle, along its edges u and v.
  static SceneryHit HitOn(const Face& face, engine::Vector3 start, engine::Vector3 path) {
    const engine::Vector3 u = face[1] - face[0], v = face[2] - face[0];
    const engine::Vector3 p = engine::Cross(path, v);
    const float determinant = engine::Dot(u, p);
    const bool isParallel = std::abs(determinant) < 1e-7f;
    if (isParallel) return {};

    const engine::Vector3 offset = start - face[0];
    const engine::Vector3 q = engine::Cross(offset, u);
    const float x = engine::Dot(offset, p) / determinant;
    const float y = engine::Dot(path, q) / determinant;
    const float fraction = engine::Dot(v, q) / determinant;
    const bool isWithinFace = x >= 0 && y >= 0 && x + y <= 1;
    if (!isWithinFace || fraction <= 0) return {};
    return {.fraction = fraction, .isFront = determinant > 0};
  }

  const float exitZ;  // where the piece ends
  std::map<Cell, std::vector<Face>> faces;
};

// Returns the scenery of a track piece. Makes the piece again, since the game keeps the meshes of its own pieces only on the
// graphics card.
inline const PieceScenery& SceneryOf(const std::string& pieceName) {
  static std::map<std::string, PieceScenery> sceneries;
  const auto found = sceneries.find(pieceName);
  if (found != sceneries.end()) return found->second;
  return sceneries.emplace(pieceName, content::MakePieceNamed(pieceName)).first->second;
}

// Returns where the path between two points in the world first hits the scenery of the road.
inline SceneryHit FirstSceneryHit(engine::Vector3 from, engine::Vector3 to) {
  SceneryHit nearest;
  for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) {
    const engine::Transform& transform = *piece->object->Transform();
    const SceneryHit hit =
        SceneryOf(ModelNameOf(*piece)).FirstHit(transform.InverseTransformPoint(from), transform.InverseTransformPoint(to));
    if (hit.fraction < nearest.fraction) nearest = hit;
  }
  return nearest;
}
