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

// Everything that is drawn of the track pieces: scenery, land and road. The scenery has no colliders, so neither cars nor cameras
// detect it.
class Scenery {
 public:
  struct Hit {
    float fraction = engine::Infinity;  // where the path hits the scenery: 0 at its start, 1 at its end; above 1 if there is no hit
    bool isFront = true;                // false if the face is seen from behind, and so is invisible
  };
  // Returns the first hit on the path between two points.
  static Hit FirstHit(engine::Vector3 from, engine::Vector3 to) {
    constexpr float margin = 30;  // scenery extends at most this many m beyond either end of its track piece
    Hit nearest;
    for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) {
      const engine::Transform& transform = *piece->object->Transform();
      const engine::Vector3 start = transform.InverseTransformPoint(from), end = transform.InverseTransformPoint(to);
      const Model& model = ModelOf(ModelNameOf(*piece));
      const bool endsBeforePiece = std::max(start.z, end.z) < -margin;
      const bool startsBeyondPiece = std::min(start.z, end.z) > model.piece.exit.z + margin;
      if (!endsBeforePiece && !startsBeyondPiece) model.FindHit(start, end - start, nearest);
    }
    return nearest;
  }
  static float HitFraction(engine::Vector3 from, engine::Vector3 to) { return FirstHit(from, to).fraction; }

 private:
  struct Model {
    using Face = std::array<engine::Vector3, 3>;
    using Cell = std::pair<int, int>;     // x and z in the ground plan
    static constexpr float cellSize = 8;  // m
    content::Piece piece;
    std::map<Cell, std::vector<Face>> faces;  // faces of the scenery, by the cells that they touch

    static int CellAt(float coordinate) { return int(std::floor(coordinate / cellSize)); }
    // True for posts and trunks, which become thin near the camera, so they hide nothing. surface.vert uses the same limit.
    static bool ThinsOut(const engine::Vertex& vertex) {
      constexpr float thinLimit = -.5f;
      return vertex.detail.w < thinLimit;
    }

    explicit Model(content::Piece newPiece) : piece(std::move(newPiece)) {
      for (const engine::Mesh* mesh : {piece.scenery.get(), piece.land.get(), piece.road.get()})
        for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
          const auto corner = [&](size_t n) { return mesh->vertices[mesh->triangles[i + n]]; };
          const bool isScenery = mesh == piece.scenery.get();
          if (isScenery && ThinsOut(corner(0))) continue;
          AddFace({corner(0).position, corner(1).position, corner(2).position});
        }
    }

    void AddFace(const Face& face) {
      const auto [minX, maxX] = std::minmax({face[0].x, face[1].x, face[2].x});
      const auto [minZ, maxZ] = std::minmax({face[0].z, face[1].z, face[2].z});
      for (int x = CellAt(minX); x <= CellAt(maxX); ++x)
        for (int z = CellAt(minZ); z <= CellAt(maxZ); ++z) faces[{x, z}].push_back(face);
    }

    // Updates the nearest hit if the path hits a face before it.
    void FindHit(engine::Vector3 start, engine::Vector3 path, Hit& nearest) const {
      const auto [minZ, maxZ] = std::minmax({start.z, start.z + path.z});
      const bool isParallelToX = std::abs(path.z) < .001f;
      // Returns x where the path reaches this z, or the x of its nearest end if it doesn't reach that far.
      const auto xAt = [&](float z) { return start.x + path.x * engine::Clamp01((z - start.z) / path.z); };

      for (int z = CellAt(minZ); z <= CellAt(maxZ); ++z) {  // each row of cells that the path crosses
        const float startX = isParallelToX ? start.x : xAt(float(z) * cellSize);
        const float endX = isParallelToX ? start.x + path.x : xAt(float(z + 1) * cellSize);
        for (int x = CellAt(std::min(startX, endX)); x <= CellAt(std::max(startX, endX)); ++x) {
          const auto cell = faces.find({x, z});
          if (cell == faces.end()) continue;
          for (const Face& face : cell->second) FindHitOnFace(face, start, path, nearest);
        }
      }
    }

    // Updates the nearest hit if the path hits this face before it. Uses the Möller–Trumbore algorithm: x and y are the coordinates
    // of the hit within the triangle, along its edges u and v.
    static void FindHitOnFace(const Face& face, engine::Vector3 start, engine::Vector3 path, Hit& nearest) {
      const engine::Vector3 u = face[1] - face[0], v = face[2] - face[0];
      const engine::Vector3 p = engine::Cross(path, v);
      const float determinant = engine::Dot(u, p);
      const bool isParallel = std::abs(determinant) < 1e-7f;
      if (isParallel) return;

      const engine::Vector3 offset = start - face[0];
      const engine::Vector3 q = engine::Cross(offset, u);
      const float x = engine::Dot(offset, p) / determinant;
      const float y = engine::Dot(path, q) / determinant;
      const float fraction = engine::Dot(v, q) / determinant;  // where the path hits the face: 0 at its start, 1 at its end
      const bool isWithinFace = x >= 0 && y >= 0 && x + y <= 1;
      if (isWithinFace && fraction > 0 && fraction < nearest.fraction) nearest = {fraction, determinant > 0};
    }
  };

  // Creates the models again, since the game keeps the meshes of its own models only on the graphics card.
  static const Model& ModelOf(const std::string& name) {
    static std::map<std::string, Model> models;
    const auto found = models.find(name);
    return found != models.end() ? found->second : models.emplace(name, content::MakePieceNamed(name)).first->second;
  }
};
